import type { WhatsappChat, WhatsappMessage } from '@/host/channels'
import type { WhatsappClient } from './client'
import { handleMessage } from './convert'
import { isPersonal, type ChatNumbers, type NumberInfo } from './numbers'
import { addMessage, addPartner, comparePartners, getMessages, messageOf } from './whatsapp.api'
import type { WAMessage, WaContact } from './whatsapp.types'
import { withTimeout } from './withTimeout'

interface Entry extends NumberInfo {
  chat: WhatsappChat
  name: string
}

const systemTypes = ['e2e_notification', 'notification_template']

/** Keeps the service's copy of an account's chats up to date. */
export class Synchronisation {
  readonly #client: WhatsappClient
  readonly #numbers: ChatNumbers
  readonly #accountId: number
  #partners: WaContact[] = []
  #flight?: Promise<void>
  /** By message id: the chat and the synchronisation may both store a message, but it is converted and sent once. */
  readonly #stored = new Map<string, Promise<WAMessage | undefined>>()
  /**
   * Messages of the same second are listed in the order in which they were stored, so each waits for the one before.
   */
  #second?: { of: string; stored: Promise<unknown> }

  constructor(client: WhatsappClient, numbers: ChatNumbers, accountId: number) {
    this.#client = client
    this.#numbers = numbers
    this.#accountId = accountId
  }

  /** A call during a synchronisation waits for that one. */
  getAllRecord(): Promise<void> {
    return (this.#flight ??= this.#getAllRecord2()
      .catch((failure: unknown) => console.warn(failure))
      .finally(() => (this.#flight = undefined)))
  }

  async #getAllRecord2() {
    const ownNumber = await this.#numbers.getLoginNumber()
    const entries: Entry[] = []
    for (const chat of (await this.#client.call('chats')).filter(isPersonal)) {
      const info = await this.#numbers.getNumberInfoByChat(chat)
      if (info.number) entries.push({ ...info, chat, name: info.contact?.name || chat.name })
    }
    const compared = await comparePartners(
      entries.map(({ number, name }) => ({ number, name })),
      ownNumber,
    )
    // A refusal mustn't count as an empty list, or all partners would be created again.
    if (!compared.ok) return
    this.#partners = compared.data ?? []
    for (const entry of entries) {
      if (entry.contact) this.#numbers.rememberContactId(entry.contact)
      const partner = this.#partnerOf(entry.number) ?? (await this.createWaContact(entry))
      if (partner && !partner.isDel) await this.#storeChat(partner, entry.chat)
    }
  }

  readonly #partnerOf = (number: string) => this.#partners.find((partner) => partner.number === number)

  async createWaContact({ chat, number, name, contact }: Entry): Promise<WaContact | undefined> {
    const reply = await addPartner({
      waid: this.#accountId,
      number,
      name,
      isMe: !!contact?.isMe,
      isMyContact: !!contact?.isMyContact,
      isUser: contact ? contact.isUser : true,
      isDel: false,
      laststamp: chat.timestamp ?? 0,
    }).catch((failure: unknown) => void console.warn(failure))
    // From now on, messages of this partner are stored at once.
    if (reply?.data) this.#partners.push(reply.data)
    return reply?.data ?? undefined
  }

  /** The partner of a chat that the user writes into, known or new. */
  async partnerIn(chat: WhatsappChat) {
    const info = await this.#numbers.getNumberInfoByChat(chat)
    if (!info.number) return
    return this.#partnerOf(info.number) ?? this.createWaContact({ ...info, chat, name: info.contact?.name ?? '' })
  }

  /** Stores the messages that are newer than the newest stored one, and `created` in any case. */
  async #storeChat(partner: WaContact, chat: WhatsappChat, created?: WhatsappMessage): Promise<WAMessage[]> {
    const stored: WAMessage[] = []
    try {
      const [newest] = (await getMessages({ contactid: partner.id, index: 1, size: 1 })).data ?? []
      const isNewer = !newest || chat.timestamp > newest.timestamp
      const last = isNewer ? await this.#client.call('messages', chat.id, 500) : []
      const fresh = last.slice(last.findIndex(({ id }) => id === newest?.messageid) + 1)
      // If a later answer is stored already, `created` isn't among the newer messages.
      if (created && !fresh.some(({ id }) => id === created.id)) fresh.unshift(created)
      for (const message of fresh) {
        if (systemTypes.includes(message.type)) continue
        const record = await withTimeout(this.store(message, partner.id)).catch((failure) => console.warn(failure))
        if (record) stored.push(record)
      }
    } catch (failure) {
      console.warn(failure)
    }
    return stored
  }

  /** Stores a message and returns its record; undefined if it can't be converted. */
  store(message: WhatsappMessage, contactid: number): Promise<WAMessage | undefined> {
    const previous = this.#stored.get(message.id)
    if (previous) return previous
    const second = `${contactid} ${message.timestamp}`
    const before = this.#second?.of === second ? this.#second.stored : undefined
    const storing = (async () => {
      const record = await handleMessage(this.#client, message)
      await before
      const reply = record && (await addMessage({ ...record, contactid }))
      return reply?.data && messageOf(reply.data)
    })()
    this.#stored.set(message.id, storing)
    // A failed message may be tried again.
    const forget = () => this.#stored.delete(message.id)
    this.#second = { of: second, stored: storing.then((record) => record || forget(), forget) }
    return storing
  }

  /** Stores the new messages in the chat of a message that has just been created. */
  async getRecordByMsg(message: WhatsappMessage): Promise<WAMessage[]> {
    const chat = await this.#client.call('chat', message.chatId)
    const { number } = await this.#numbers.getNumberInfoByMsg(message)
    const partner = number && this.#partnerOf(number)
    return chat && partner ? this.#storeChat(partner, chat, message) : []
  }
}
