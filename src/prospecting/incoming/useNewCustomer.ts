import { ref, shallowRef } from 'vue'
import { getCountries, getOptions, useSubmit, type Country } from '@/foundation/kit'
import type { NewCustomer } from '@/customers'

/**
 * The state of a `NewCustomerDialog` that is filled from a received record. Closed and opened again for the same record,
 * it still has the typed texts, or the customer that was saved. `sourceOf` is the record that a customer was made from.
 */
export function useNewCustomer<Found extends object>(startOf: (found: Found, countries: Country[]) => NewCustomer) {
  const start = shallowRef<NewCustomer>()
  const sources = new WeakMap<NewCustomer, Found>()
  const sourceOf = (newCustomer: NewCustomer) => sources.get(newCustomer)
  const open = ref(false)
  const { submit: begin } = useSubmit(async (found: Found) => {
    if (!start.value || sourceOf(start.value) !== found) {
      const newCustomer = startOf(found, await getOptions(getCountries))
      sources.set(newCustomer, found)
      start.value = newCustomer
    }
    open.value = true
  })
  return { sourceOf, start, open, begin }
}
