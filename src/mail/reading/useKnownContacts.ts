import { shallowRef } from 'vue'
import { getOptions } from '@/foundation/kit'
import { knownContacts } from '../address'
import { getContactEmails, getSupplierEmails } from '../mail.api'

/** The contacts of customers and suppliers, by which addresses in mails are recognised; empty until they are read. */
export function useKnownContacts() {
  const contacts = shallowRef(knownContacts())
  const read = () =>
    Promise.all([getOptions(getContactEmails), getOptions(getSupplierEmails)]).then(
      ([customers, suppliers]) => (contacts.value = knownContacts(customers, suppliers)),
      () => {},
    )
  void read()
  return { contacts, read }
}
