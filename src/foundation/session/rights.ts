import { watch } from 'vue'
import { allows, type Act } from './codes'
import { session } from './session'

/** What stands in for figures that a user may not see: in records, and in price cells and totals. */
export const hiddenFigure = '***'
export const hiddenPrice = '******'

/** Whether the user may do or see something: `may('buy')`. */
export const may = (...acts: Act[]) => allows(session.user?.auths ?? [], ...acts)

/** Runs when the service has given the user other rights. */
export const onRenewedRights = (handle: () => void) =>
  watch(() => [session.user?.auths, session.user?.roles].join('|'), handle)

/** The user's rights as a screen finds them when it is created; a later renewal counts for later screens. */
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
