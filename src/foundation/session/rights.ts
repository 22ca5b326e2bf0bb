import { watch } from 'vue'
import { session } from './session'

/** What stands in for figures that a user may not see: in records, and in price cells and totals. */
export const hiddenFigure = '***'
export const hiddenPrice = '******'

/** What rights allow, each by one of its codes; a figure that another screen hides by others has a name of its own. */
const acts = {
  administer: [116],
  sell: [305],
  changeFollowUps: [338],
  exportCustomers: [339],
  allotInquiries: [340],
  followOrders: [406],
  manageProducts: [501],
  manageProductFiles: [502],
  seeProfits: [504],
  seePurchaseGuide: [504, 505],
  seeSalesGuide: [504, 506],
  seePurchasePrices: [504, 505, 604],
  seeStockPrices: [505, 604],
  seeMovementPrices: [505],
  account: [604],
  buy: [801],
  manageSuppliers: [804],
  openPurchases: [801, 604],
  addDispatches: [806],
  appointInspectors: [809],
  manageSales: [1001, 1002],
  approvePurchases: [1003],
  approvePayments: [1004, 1005],
}
export type Act = keyof typeof acts

/** Whether the user may do or see something: `may('buy')`. */
export const may = (...wanted: Act[]) =>
  wanted.some((act) => acts[act].some((code) => session.user?.auths?.includes(code)))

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
