import { watch } from 'vue'
import { allows, type Act } from './codes'
import { session } from './session'

/** Shown in place of figures that the user may not see: the first in records, the second in price cells and totals. */
export const hiddenFigure = '***'
export const hiddenPrice = '******'

/** Whether the user may do or see something: `may('buy')`. */
export const may = (...acts: Act[]) => allows(session.user?.auths ?? [], ...acts)

/** Calls `handle` when the service has changed the user's rights. */
export const onRenewedRights = (handle: () => void) =>
  watch(() => [session.user?.auths, session.user?.roles].join('|'), handle)

/** The user's rights at the time of the call. If they change, screens that are already open keep the former ones. */
export const useRights = () => ({
  isAdmin: may('administer'),
  isSale: may('sell'),
  isSaleManger: may('manageSales'),
  isFinance: may('account'),
  isPurchase: may('buy'),
  isMerchandiser: may('followOrders'),
  isSensitive: may('seeProfits'),
  isxiaoshou: may('sell'),
  isgendan: may('followOrders'),
  iscaiwu: may('account'),
  iscaigou: may('buy'),
  ischanpin: may('manageProducts'),
  isgongyingshangguanli: may('manageSuppliers'),
})
