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
    add: () => cards.value.unshift({ ...cardOf({}), added: true }),
    remove(gone: ContactCard[]) {
      cards.value = cards.value.filter((card) => !gone.includes(card))
    },
    toTop(card: ContactCard) {
      cards.value = [card, ...cards.value.filter((other) => other !== card)]
    },
    select(on: boolean) {
      for (const card of cards.value) if (!card.hidden) card.selected = on
    },
    search() {
      const wanted = keyword.value.toLowerCase()
      for (const card of cards.value) {
        const { name, email, position, effect } = card.contact
        card.hidden = ![name, email, position, effect].some((text) => (text ?? '').toLowerCase().includes(wanted))
        card.selected = false
      }
    },
  })
}

export type ContactCards = ReturnType<typeof useContactCards>
