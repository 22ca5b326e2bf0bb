import { computed, reactive, ref } from 'vue'
import type { CompanyContact } from '../customers.types'

/** A contact in the form, with the state of his card. */
export interface ContactCard {
  key: number
  contact: CompanyContact
  hidden: boolean
  selected: boolean
  /** Just added: drawn at once, not when it comes into view. */
  added?: boolean
}

let keys = 0

/** The contacts of a form, in their order; the first one is the customer's primary contact. */
export function useContactCards() {
  const cards = ref<ContactCard[]>([])
  const keyword = ref('')
  const cardOf = (contact: CompanyContact) =>
    reactive({ key: ++keys, contact: { ...contact }, hidden: false, selected: false })

  return reactive({
    cards,
    keyword,
    selected: computed(() => cards.value.filter((card) => card.selected)),
    contacts: () => cards.value.map((card) => card.contact),

    set(contacts: CompanyContact[]) {
      cards.value = contacts.map(cardOf)
      keyword.value = ''
    },
    /** Shows colleagues' changes. The cards stay the same, so that the focus isn't lost. */
    takeStored(contacts: CompanyContact[]) {
      const former = [...cards.value]
      cards.value = contacts.map((contact) => {
        // New contacts have no id: they are found by their order.
        const index = former.findIndex((card) => card.contact.id === contact.id)
        return index < 0 ? cardOf(contact) : Object.assign(former.splice(index, 1)[0], { contact: { ...contact } })
      })
    },
    add: () => cards.value.unshift({ ...cardOf({}), added: true }),
    remove(gone: ContactCard[]) {
      cards.value = cards.value.filter((card) => !gone.includes(card))
    },
    /** When the service has answered, the contact may be in another card or removed. */
    toTop({ key, contact: { id } }: ContactCard) {
      const card = cards.value.find((other) => other.key === key || (id && other.contact.id === id))
      if (card) cards.value = [card, ...cards.value.filter((other) => other !== card)]
    },
    select(on: boolean) {
      for (const card of cards.value) if (!card.hidden) card.selected = on
    },
    /** Shows only contacts with the keyword, and unticks all. `isLate`: shown contacts that are ticked stay ticked. */
    search(isLate = false) {
      const wanted = keyword.value.toLowerCase()
      for (const card of cards.value) {
        const { name, email, position, effect } = card.contact
        card.hidden = ![name, email, position, effect].some((text) => (text ?? '').toLowerCase().includes(wanted))
        card.selected &&= isLate && !card.hidden
      }
    },
  })
}

export type ContactCards = ReturnType<typeof useContactCards>
