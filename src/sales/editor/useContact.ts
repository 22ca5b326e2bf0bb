import { ref, shallowRef, type Ref } from 'vue'
import { toastOnError, useAutofill, useReadsBeforeSubmit } from '@/foundation/kit'
import { getContacts, type OfferContact, type OfferForm } from './editor.api'

/** The contacts of an offer's customer. The chosen one fills three fields of the offer, which the user may edit. */
export function useContact(offer: Ref<OfferForm>) {
  const contacts = shallowRef<OfferContact[]>([])
  /** The id of the chosen contact. */
  const contact = ref<number>()
  const readBeforeSubmit = useReadsBeforeSubmit()
  const { autofill } = useAutofill()

  function fillContact({ contactName, contactPhone, contactEmail }: OfferForm) {
    // If another customer is chosen, `autofill` takes the fields back to their state before: empty.
    Object.assign(offer.value, { contactName: '', contactPhone: '', contactEmail: '' })
    autofill(offer.value, { contactName, contactPhone, contactEmail })
  }

  function chooseContact(person?: OfferContact) {
    if (!person) return
    contact.value = person.id
    fillContact({ contactName: person.name, contactPhone: person.phone, contactEmail: person.email })
  }

  async function readContacts() {
    contacts.value = []
    contact.value = undefined
    const { company_id } = offer.value
    const reply = await toastOnError(readBeforeSubmit('contacts', company_id ? getContacts(company_id) : undefined))
    return (contacts.value = reply?.data ?? [])
  }

  return {
    contacts,
    contact,
    fillContact,
    chooseContact,

    /** Empties the contact's fields, except for edited ones. */
    clearContact: () => autofill(offer.value, {}),

    /** Reads the contacts, and selects the one who is named in the stored offer. */
    async selectStoredContact() {
      const { contactName } = offer.value
      const people = await readContacts()
      contact.value = people.find(({ name }) => name === contactName)?.id
    },

    async chooseFirstContact() {
      const typedContact = () => [offer.value.contactName, offer.value.contactPhone, offer.value.contactEmail].join()
      const before = typedContact()
      const [first] = await readContacts()
      // Keep a contact that was typed while the answer was on its way.
      if (typedContact() === before) chooseContact(first)
    },
  }
}
