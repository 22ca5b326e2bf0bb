import { ref, shallowRef } from 'vue'
import { getCountries, getOptions, useSubmit, type Country } from '@/foundation/kit'
import type { NewCustomer } from '@/customers'

/**
 * For a `NewCustomerDialog` that begins with what came in (`from`). Whoever closes it and comes back to the same record
 * finds what he has typed, or the customer that he has saved. `of` tells what a stored customer came from.
 */
export function useNewCustomer<Found extends object>(startOf: (found: Found, countries: Country[]) => NewCustomer) {
  const start = shallowRef<NewCustomer>()
  const founds = new WeakMap<NewCustomer, Found>()
  const of = (begun: NewCustomer) => founds.get(begun)
  const open = ref(false)
  const { submit: begin } = useSubmit(async (found: Found) => {
    if (!start.value || of(start.value) !== found) {
      const begun = startOf(found, await getOptions(getCountries))
      founds.set(begun, found)
      start.value = begun
    }
    open.value = true
  })
  return { of, start, open, begin }
}
