import { getOrgset } from '../server/orgset'
import { useRootStore } from './store'

/** Reads the company's base currency again: a colleague may have changed it, or the user in another window. */
export async function readBaseCurrency() {
  const reply = await getOrgset().catch(() => undefined)
  if (reply?.data?.basicCurrency) useRootStore().setBasicCurrency(reply.data.basicCurrency)
}
