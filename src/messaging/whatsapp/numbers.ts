import type { WhatsappChat, WhatsappContact, WhatsappMessage } from '@/host/channels'
import type { WhatsappClient } from './client'

/** The form in which the service knows numbers: +12 345, 0044 12 and 0123 become 12345, 4412 and 123. */
export const normalizeWaNumber = (number?: string | number | null) =>
  String(number ?? '')
    .replace(/[+ ]/g, '')
    .replace(/^00/, '')
    .replace(/^0/, '')

/** An id is the number with "@c.us", or a "lid" that hides the number. */
const numberInId = (id = '') => (id.endsWith('@c.us') ? normalizeWaNumber(id.slice(0, -5)) : '')

export interface NumberInfo {
  /** Empty: WhatsApp hides it. */
  number: string
  contact?: WhatsappContact
}

/** For lookups that are tried in turn: a failure counts as no result. */
const attempt = <Result>(step: Promise<Result>) =>
  step.catch((failure: unknown) => {
    console.warn(failure)
    return undefined
  })

/** Finds numbers behind ids and chats behind numbers. */
export class ChatNumbers {
  readonly #client: WhatsappClient
  /** The ids of numbers that were looked up before. */
  readonly #ids = new Map<string, string>()

  constructor(client: WhatsappClient) {
    this.#client = client
  }

  rememberContactId({ id }: WhatsappContact) {
    const number = numberInId(id)
    if (number) this.#ids.set(number, id)
  }

  async #idsOf(id: string) {
    const [ids] = await this.#client.call('ids', [id])
    return ids
  }

  async getLoginNumber() {
    const id = this.#client.account?.id
    if (!id) throw new Error('当前登录WhatsApp账号信息不存在')
    const number = numberInId(id) || numberInId((await this.#idsOf(id))?.pn)
    if (!number) throw new Error('当前登录WhatsApp账号手机号解析失败')
    return number
  }

  async isSelfNumber(written: string) {
    const ownId = this.#client.account?.id
    const number = normalizeWaNumber(written)
    if (!ownId || !number) return false
    if (numberInId(ownId) === number) return true
    const lid = (await attempt(this.#idsOf(`${number}@c.us`)))?.lid
    if (lid) this.#ids.set(number, lid)
    if (lid === ownId) return true
    for (const id of [lid, `${number}@c.us`]) {
      if (id && (await attempt(this.#client.call('contact', id)))?.isMe) return true
    }
    return false
  }

  async getNumberInfoByChat({ id }: Pick<WhatsappChat, 'id'>): Promise<NumberInfo> {
    const contact = await attempt(this.#client.call('contact', id))
    const number = numberInId(id) || numberInId((await attempt(this.#idsOf(id)))?.pn)
    if (number) this.#ids.set(number, id)
    return { number, contact }
  }

  getNumberInfoByMsg = ({ chatId }: WhatsappMessage) => this.getNumberInfoByChat({ id: chatId })

  async getChatByNumber(written: string): Promise<WhatsappChat | undefined> {
    const number = normalizeWaNumber(written)
    if (!number) return
    const phoneId = `${number}@c.us`
    const knownId = this.#ids.get(number) ?? (await attempt(this.#idsOf(phoneId)))?.lid
    const chat = knownId && (await attempt(this.#client.call('chat', knownId)))
    return chat || (await this.#searchChats(number)) || (await attempt(this.#client.call('chat', phoneId)))
  }

  async #searchChats(number: string) {
    for (const chat of (await attempt(this.#client.call('chats'))) ?? []) {
      if (isPersonal(chat) && (await this.getNumberInfoByChat(chat)).number === number) return chat
    }
  }
}

export const isPersonal = ({ id, isGroup }: WhatsappChat) => !isGroup && !!id && id !== 'status@broadcast'
