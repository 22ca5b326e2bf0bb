import { getOrgset } from '../server/orgset'
import { useRootStore } from './store'

/** The currency that everything counts in: a colleague may have changed it, or the user in another window. */
export async function readBaseCurrency() {
  const reply = await getOrgset().catch(() => undefined)
  if (reply?.data?.basicCurrency) useRootStore().setBasicCurrency(reply.data.basicCurrency)
}
