import { ref } from 'vue'
import { $mMessage, $tmMessage, isDesktop, t } from '@/foundation'
import { Util } from '@/foundation/util'
import type { WhatsappChat, WhatsappContent, WhatsappMedia } from '@/host/channels'
import { WAClientManager } from '../WAClientManager'
import { useWhatsapp } from '../useWhatsapp'
import type { WAMessage } from '../whatsapp.types'
import type { ChatPartner } from './partner'

export async function mediaOf(file: Blob, filename?: string): Promise<WhatsappMedia> {
  const address = await Util.file2Base64(file)
  return { mimetype: file.type || 'application/octet-stream', data: address.slice(address.indexOf(',') + 1), filename }
}

/** Sends through the logged-in account and stores what was sent, under the partner to whom it went. */
export function useSending(stored: (message: WAMessage) => void) {
  const manager = WAClientManager.getInstance()
  const busy = ref(false)

  async function connected() {
    if (!isDesktop) return void $mMessage('仅支持在客户端上发送消息', 'error')
    const { client, numbers, sync } = manager
    if (!client || !numbers || !sync) return void $mMessage('没有处于登陆状态的WhatsApp账号', 'error')
    try {
      if ((await client.call('state')) === 'CONNECTED') return { client, numbers, sync }
      $mMessage('WhatsApp已离线，请重新登陆', 'error')
    } catch (failure) {
      console.warn(failure)
      $mMessage('获取WhatsApp登陆状态错误，请重新登陆', 'error')
    }
  }

  async function store(
    partner: ChatPartner,
    chat: WhatsappChat,
    sent: Parameters<NonNullable<typeof manager.sync>['store']>[0],
  ) {
    const { sync } = manager
    if (!sync) return
    const isOwn = partner.waContact?.waid === useWhatsapp().wauser?.id
    if (!partner.waContact || !isOwn) partner.waContact = await sync.partnerIn(chat)
    const message = partner.waContact && (await sync.store(sent, partner.waContact.id))
    if (message) stored(message)
  }

  /**
   * Sends one after the other, and gives those that didn't leave. Undefined: nothing could be sent at all, and the user
   * knows why.
   */
  async function send<Item>(
    partner: ChatPartner,
    items: Item[],
    contentOf: (item: Item, index: number) => WhatsappContent | Promise<WhatsappContent>,
    begin?: () => void,
  ): Promise<Item[] | undefined> {
    if (busy.value) return
    busy.value = true
    try {
      const connection = await connected()
      if (!connection) return
      if (!items.length) return void $mMessage('请输入发送内容', 'error')
      const { client, numbers } = connection
      const { number } = partner
      if (await numbers.isSelfNumber(number)) return void $mMessage('当前号码是登录账号本身，不能发送会话', 'error')
      const chat = await numbers.getChatByNumber(number)
      if (!chat) return void $tmMessage(t('您的WhatsApp中没有号码为{}的联系人', number), 'error', 3000)
      begin?.()
      for (const [index, item] of items.entries()) {
        try {
          const sent = await client.call('send', chat.id, await contentOf(item, index))
          if (!sent) throw new Error('not sent')
          store(partner, chat, sent).catch((failure) => console.warn(failure))
        } catch (failure) {
          console.warn(failure)
          $mMessage('发送失败', 'error')
          return items.slice(index)
        }
      }
      return []
    } finally {
      busy.value = false
    }
  }

  return { busy, send }
}
