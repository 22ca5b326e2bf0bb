import { upload2oss } from '@/foundation/kit'
import { Util } from '@/foundation/util'
import type { WhatsappMedia, WhatsappMessage } from '@/host/channels'
import type { WhatsappClient } from './client'
import type { MessageExtra, NewMessage } from './whatsapp.types'

const withMedia = ['audio', 'ptt', 'image', 'video', 'document', 'sticker']

/** Name and number of each contact card; a card in another format ends the list. */
export function cardEntries(cards: string[]) {
  const entries: string[] = []
  for (const card of cards) {
    const [, , , name = '', phone = ''] = card.split(/\r?\n/)
    const number = phone.split('=')[1]?.split(':')[0]
    if (!name.startsWith('FN:') || !number) break
    entries.push(name.replace('FN:', '') + number)
  }
  return entries.join(',')
}

/**
 * Voice messages have no file name, so they get one by their type. Without a name, a file of an unknown type can't be
 * stored.
 */
function fileOf({ data, mimetype, filename }: WhatsappMedia) {
  const extension = Util.getMinetype().find(([, type]) => type === mimetype)?.[0]
  const name = filename || (extension && `${Util.guid()}.${extension}`)
  return name ? Util.base642File(data, mimetype, name) : undefined
}

async function uploadFile(media: WhatsappMedia): Promise<Partial<NewMessage>> {
  const file = fileOf(media)
  if (!file) return {}
  try {
    const [{ url, name, size }] = await upload2oss([file], undefined, 'whatsapp')
    return { filename: name, fileurl: url, filesize: size, mimetype: media.mimetype }
  } catch (failure) {
    // The message's text is stored even if its file isn't.
    console.warn(failure)
    return {}
  }
}

/** A message as it is sent to the service; undefined if its media can't be loaded. */
export async function handleMessage(client: WhatsappClient, message: WhatsappMessage): Promise<NewMessage | undefined> {
  const { type, timestamp, fromMe, body, hasQuotedMsg, quotedMsgid, links, title, description } = message
  const extra: MessageExtra = quotedMsgid ? { quotedMsgid } : {}
  const record = {
    type,
    timestamp,
    fromMe: fromMe ? 1 : 0,
    body,
    hasQuotedMsg: hasQuotedMsg ? 1 : 0,
    messageid: message.id,
  } as const
  const finished = (more: Partial<NewMessage> = {}): NewMessage => ({
    ...record,
    rawData: JSON.stringify(extra),
    ...more,
  })

  if (withMedia.includes(type)) {
    if (!message.hasMedia) return finished()
    const media = await client.call('media', message.id)
    return media ? finished({ body: message.caption || body, ...(await uploadFile(media)) }) : undefined
  }
  switch (type) {
    case 'chat': {
      if (!links.length) return finished()
      Object.assign(extra, { title, description, links })
      const picture = message.thumbnail && { mimetype: 'image/jpeg', data: message.thumbnail }
      return finished({ type: 'product2', ...(picture && (await uploadFile(picture))) })
    }
    case 'poll_creation':
      Object.assign(extra, { pollName: message.pollName, pollOptions: message.pollOptions })
      return finished()
    case 'vcard':
    case 'multi_vcard':
      return finished({ body: cardEntries(message.vCards) })
    case 'location':
      return finished({ body: message.location ?? '' })
    case 'revoked':
      // Stored in Chinese: untranslated.
      return finished({ body: '已撤回' })
    default:
      return finished({ body: '' })
  }
}
