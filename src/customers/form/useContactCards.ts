import { computed, reactive, ref } from 'vue'
import type { CompanyContact } from '../customers.types'

/** A contact in the form, with what the form alone knows of it. */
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
    /** Shows what others have changed; the cards stay as they are, with the keyboard in them. */
    renew(contacts: CompanyContact[]) {
      const former = [...cards.value]
      cards.value = contacts.map((contact) => {
        // New ones, without an id, keep their order.
        const at = former.findIndex((card) => card.contact.id === contact.id)
        return at < 0 ? cardOf(contact) : Object.assign(former.splice(at, 1)[0], { contact: { ...contact } })
      })
    },
    add: () => cards.value.unshift({ ...cardOf({}), added: true }),
    remove(gone: ContactCard[]) {
      cards.value = cards.value.filter((card) => !gone.includes(card))
    },
    /** By the time of the service's answer the contact may stand in another card, or be gone. */
    toTop({ key, contact: { id } }: ContactCard) {
      const card = cards.value.find((one) => one.key === key || (id && one.contact.id === id))
      if (card) cards.value = [card, ...cards.value.filter((other) => other !== card)]
    },
    select(on: boolean) {
      for (const card of cards.value) if (!card.hidden) card.selected = on
    },
    /** Shows the contacts with the keyword, unticked; `late`: the user has gone on ticking, which holds for these. */
    search(late = false) {
      const wanted = keyword.value.toLowerCase()
      for (const card of cards.value) {
        const { name, email, position, effect } = card.contact
        card.hidden = ![name, email, position, effect].some((text) => (text ?? '').toLowerCase().includes(wanted))
        card.selected &&= late && !card.hidden
      }
    },
  })
}

export type ContactCards = ReturnType<typeof useContactCards>
