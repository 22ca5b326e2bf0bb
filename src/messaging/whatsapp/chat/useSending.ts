import { computed } from 'vue'
import { $mMessage, $tmMessage, isDesktop, t } from '@/foundation'
import { confirmed } from '@/foundation/kit'
import { Util, utils } from '@/foundation/util'
import { fillFor } from '@/devletters'
import type { WhatsappChat, WhatsappContent, WhatsappMedia, WhatsappMessage } from '@/host/channels'
import { WAClientManager } from '../WAClientManager'
import { useWhatsapp } from '../useWhatsapp'
import type { WAMessage } from '../whatsapp.types'
import { NoAnswer, withTimeout } from '../withTimeout'
import type { ChatPartner } from './partner'

export async function mediaOf(file: Blob, filename?: string): Promise<WhatsappMedia> {
  const address = await Util.file2Base64(file)
  return { mimetype: file.type || 'application/octet-stream', data: address.slice(address.indexOf(',') + 1), filename }
}

/** undefined if it can't be loaded; then the user has been told. */
type Content = WhatsappContent | undefined | void

const timeLimitFor = ({ media }: WhatsappContent) => (media ? 300_000 : 30_000)

const contentText = ({ text, media, caption }: WhatsappContent) =>
  text ?? [media?.filename, caption].filter(Boolean).join('\n')

/**
 * Sends messages through the logged-in account and stores them under the partner to whom they went. `partner`: the one
 * whose chat is shown, perhaps another one by then.
 */
export function useSending(partner: () => ChatPartner | undefined, stored: (message: WAMessage) => void) {
  const manager = WAClientManager.getInstance()
  const store = useWhatsapp()
  const busy = computed(() => !!store.sendingStateOf(partner())?.busy)

  async function connected() {
    if (!isDesktop) return void $mMessage('仅支持在客户端上发送消息', 'error')
    const { client, numbers, sync } = manager
    if (!client || !numbers || !sync) return void $mMessage('没有处于登陆状态的WhatsApp账号', 'error')
    try {
      if ((await withTimeout(client.call('state'))) === 'CONNECTED') return { client, numbers }
      $mMessage('WhatsApp已离线，请重新登陆', 'error')
    } catch (failure) {
      console.warn(failure)
      $mMessage('获取WhatsApp登陆状态错误，请重新登陆', 'error')
    }
  }

  /** Shows a message that couldn't be stored until the synchronisation brings it, or the user would write it again. */
  function showSent(to: ChatPartner, { id, timestamp }: WhatsappMessage, content: WhatsappContent) {
    const { sent } = store.ensureSendingState(to)
    const rest = { type: 'chat', fromMe: 1, hasQuotedMsg: 0, contactid: 0 } as const
    sent.push({ ...rest, id: -1 - sent.length, messageid: id, timestamp, body: contentText(content) })
  }

  /**
   * Stores a sent message. If the partner's chat belongs to another account, it goes to the chat of the account that
   * has sent it.
   */
  async function storeSent(to: ChatPartner, chat: WhatsappChat, sent: WhatsappMessage, content: WhatsappContent) {
    const { sync } = manager
    try {
      const isOwn = to.waContact?.waid === store.wauser?.id
      const contact = to.waContact && isOwn ? to.waContact : await sync?.partnerIn(chat)
      to.waContact ??= contact
      store.ensureSendingState(to).contact = contact
      const message = contact && (await sync?.store(sent, contact.id))
      if (!message) throw new Error('not stored')
      if (message.contactid === to.waContact?.id) return stored(message)
    } catch (failure) {
      console.warn(failure)
      $mMessage('消息已发送，但未能保存到聊天记录', 'warning')
    }
    showSent(to, sent, content)
  }

  /**
   * Fills the text's variables from the partner's record. undefined: some have no value, and the user doesn't want to
   * send them as they are.
   */
  async function fillVariables({ variables = {} }: ChatPartner, written: string) {
    const { text, open } = await fillFor(variables, written)
    const question = t('{}没有内容可以替换，收件人会原样看到。仍要发送吗？', open.join(' '))
    return !open.length || (await confirmed(question)) ? text : undefined
  }

  /**
   * Asks before a message is sent from another account than the chat's, whose number the partner may not know, or
   * perhaps for the second time.
   */
  async function confirmSender(to: ChatPartner) {
    const state = store.ensureSendingState(to)
    const { wauser } = store
    const other = to.waContact && wauser && to.waContact.waid !== wauser.id && state.from !== wauser.id
    if (other && !(await confirmed(t('此聊天属于另一个WhatsApp账号，消息将从{}发出。是否继续？', wauser.meid))))
      return false
    if (other) state.from = wauser.id
    const question = '上次发送没有得到回应，消息可能已经发出。再次发送可能会重复，是否继续？'
    if (state.doubtful && !(await confirmed(t(question)))) return false
    state.doubtful = false
    return true
  }

  /**
   * Sends the items one after the other and returns those that weren't sent. undefined: nothing could be sent at all, and
   * the user has been told why. `written` is the text or caption; `begin`, which panels give, is called before the first
   * item is sent.
   */
  async function send<Item>(
    to: ChatPartner,
    items: Item[],
    written: string,
    contentOf: (item: Item, index: number, text: string) => Content | Promise<Content>,
    begin?: () => void,
  ): Promise<Item[] | undefined> {
    const state = store.ensureSendingState(to)
    // While another message is being sent, files stay in their panel; texts wait.
    while (state.busy) {
      if (begin) return
      await utils.sleep(100)
    }
    state.busy = true
    try {
      const connection = await connected()
      if (!connection) return
      if (!items.length) return void $mMessage('请输入发送内容', 'error')
      const { client, numbers } = connection
      const { number } = to
      if (await withTimeout(numbers.isSelfNumber(number)))
        return void $mMessage('当前号码是登录账号本身，不能发送会话', 'error')
      const chat = await withTimeout(numbers.getChatByNumber(number))
      if (!chat) return void $tmMessage(t('您的WhatsApp中没有号码为{}的联系人', number), 'error', 3000)
      const text = await fillVariables(to, written)
      if (text === undefined || !(await confirmSender(to))) return
      begin?.()
      for (const [index, item] of items.entries()) {
        try {
          const content = await contentOf(item, index, text)
          if (!content) return items.slice(index)
          const leaving = client.call('send', chat.id, content)
          // The message may be sent after the time limit: store it then, too.
          leaving.then(
            (sent) => sent && void storeSent(to, chat, sent, content),
            () => undefined,
          )
          if (!(await withTimeout(leaving, timeLimitFor(content)))) throw new Error('not sent')
        } catch (failure) {
          console.warn(failure)
          state.doubtful = failure instanceof NoAnswer
          $mMessage(state.doubtful ? 'WhatsApp没有回应，消息可能已经发出，请先核对' : '发送失败', 'error')
          return items.slice(index)
        }
      }
      return []
    } catch (failure) {
      // Nothing has been sent yet.
      console.warn(failure)
      $mMessage('发送失败', 'error')
    } finally {
      state.busy = false
    }
  }

  return { busy, send }
}
