import { shallowRef } from 'vue'
import { getOptions } from '@/foundation/kit'
import { knownContacts } from '../address'
import { getContactEmails, getSupplierEmails } from '../mail.api'

/** Whose the addresses in mails are. Until the lists are there, or without them, everybody is a stranger. */
export function useKnownContacts() {
  const known = shallowRef(knownContacts())
  const read = () =>
    Promise.all([getOptions(getContactEmails), getOptions(getSupplierEmails)]).then(
      ([customers, suppliers]) => (known.value = knownContacts(customers, suppliers)),
      () => {},
    )
  void read()
  return { known, read }
}
