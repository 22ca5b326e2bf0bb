import { computed, ref, watch } from 'vue'
import { useLoad } from '@/foundation/kit'
import { Util } from '@/foundation/util'
import { customerContact, friend, lead, type ChatPartner } from '../chat/partner'
import { useWhatsapp } from '../useWhatsapp'
import { getContactLists, type ContactLists } from '../whatsapp.api'
import type { WAMessage, WaContact, WaCustomerContact, WaUnfamiliarContact } from '../whatsapp.types'

/** A row of a list: the partner whose chat it opens, and the records with the same number in the other lists. */
export interface Listed {
  partner: ChatPartner
  title: string
  subtitle: string
  /** Seconds; 0: never. */
  lastChat: number
  friend?: WaContact
  customer?: WaCustomerContact
  lead?: WaUnfamiliarContact
  /** The texts in which the search looks. */
  texts: string[]
}

export type ListName = 'friends' | 'customers' | 'leads'
type Lists = Record<ListName, Listed[]>

/** The rows by their numbers, as they are written; of several rows with one number, the first counts. */
const byNumber = <Row>(rows: Row[], numberOf: (row: Row) => string) =>
  new Map([...rows].reverse().map((row) => [numberOf(row), row]))

const recordPartner = (customer?: WaCustomerContact, unfamiliar?: WaUnfamiliarContact) =>
  customer ? customerContact(customer) : unfamiliar && lead(unfamiliar)

function listsOf({ cl1, cl2, cl3 }: ContactLists): Lists {
  const { sendingStateOf } = useWhatsapp()
  const friends = byNumber(cl1, ({ number }) => number)
  const customers = byNumber(cl2, ({ whatsapp }) => whatsapp)
  const leads = byNumber(cl3, ({ whatsapp }) => whatsapp)
  const isOther = ({ whatsapp, companyid }: WaCustomerContact) => customers.get(whatsapp)!.companyid !== companyid
  /** Numbers that belong to contacts of several companies: texts to them fill in no company. */
  const shared = new Set(cl2.filter(isOther).map(({ whatsapp }) => whatsapp))
  const recordOf = (number: string) =>
    shared.has(number) ? undefined : recordPartner(customers.get(number), leads.get(number))
  /**
   * The chat with a number. If the number is written differently there, the chat is known from the first message sent.
   */
  function chatOf(number: string) {
    const startedChat = sendingStateOf({ number })?.contact
    return friends.get(number) ?? (startedChat && cl1.find(({ id }) => id === startedChat.id))
  }
  return {
    friends: cl1.map((contact) => ({
      partner: friend(contact, recordOf(contact.number)),
      title: contact.name || contact.number,
      subtitle: contact.name ? contact.number : '',
      lastChat: contact.laststamp ?? 0,
      friend: contact,
      customer: customers.get(contact.number),
      lead: leads.get(contact.number),
      texts: [contact.number, contact.name],
    })),
    customers: cl2.map((customer) => {
      const contact = chatOf(customer.whatsapp)
      return {
        partner: customerContact(customer, contact),
        title: customer.name,
        subtitle: customer.whatsapp,
        lastChat: contact?.laststamp ?? 0,
        friend: contact,
        customer,
        texts: [customer.whatsapp, customer.name, customer.companyName],
      }
    }),
    leads: cl3.map((unfamiliar) => {
      const contact = chatOf(unfamiliar.whatsapp)
      return {
        partner: lead(unfamiliar, contact),
        title: unfamiliar.contact_person,
        subtitle: unfamiliar.whatsapp,
        lastChat: contact?.laststamp ?? 0,
        friend: contact,
        lead: unfamiliar,
        texts: [unfamiliar.whatsapp, unfamiliar.contact_person, unfamiliar.company_name],
      }
    }),
  }
}

/** The three lists of an account, and the partner whose chat is shown. */
export function useContacts(accountId: () => number | undefined) {
  const tab = ref<ListName>('friends')
  const keyword = ref('')
  const lists = ref<Lists>({ friends: [], customers: [], leads: [] })
  const partner = ref<ChatPartner>()

  /**
   * The chosen partner stays, with his chat if he has got one meanwhile. Another account begins with its first partner.
   */
  function take(read: ContactLists) {
    lists.value = listsOf(read)
    const shown = Object.values(lists.value)
      .flat()
      .find((row) => row.partner.key === partner.value?.key)
    if (!shown) partner.value = partner.value ? undefined : lists.value.friends[0]?.partner
    else if (shown.partner.waContact?.id !== partner.value!.waContact?.id) partner.value = shown.partner
  }

  /** Moves the partners of new messages to the top. */
  function hear(records: WAMessage[]) {
    for (const { contactid, timestamp } of records)
      for (const item of Object.values(lists.value).flat())
        if (item.friend?.id === contactid) item.lastChat = Math.max(item.lastChat, timestamp)
    lists.value.friends.sort((one, other) => other.lastChat - one.lastChat)
  }

  const none: ContactLists = { cl1: [], cl2: [], cl3: [] }
  const load = useLoad(
    async () => {
      const id = accountId()
      return id ? getContactLists(id) : { ok: true, data: none }
    },
    { dependsOn: accountId, take },
  )
  watch(accountId, () => {
    partner.value = undefined
    lists.value = listsOf(none)
    keyword.value = ''
  })

  const shown = computed(() =>
    lists.value[tab.value].filter(
      ({ texts }) => !keyword.value || texts.some((text) => Util.stringIncludes(text, keyword.value)),
    ),
  )

  return { tab, keyword, lists, shown, partner, load, hear }
}
