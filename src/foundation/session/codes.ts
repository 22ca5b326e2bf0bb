/** The codes of rights and roles, for page and service. */
export const rightCodes = {
  administer: 116,
  sell: 305,
  changeFollowUps: 338,
  exportCustomers: 339,
  allotInquiries: 340,
  followOrders: 406,
  manageProducts: 501,
  manageProductFiles: 502,
  seeProfits: 504,
  seeCosts: 505,
  seeGuidePrices: 506,
  account: 604,
  buy: 801,
  manageSuppliers: 804,
  addDispatches: 806,
  manageQuality: 809,
  superviseSales: 1001,
  headSales: 1002,
  approvePurchases: 1003,
  preapprovePayments: 1004,
  reapprovePayments: 1005,
}
export type Right = keyof typeof rightCodes

export const roleCodes = {
  mainAccount: 1,
  sales: 2,
  merchandiser: 3,
  documents: 5,
  buyer: 7,
  staff: 8,
  shadow: 9,
  inspector: 10,
}
export type Role = keyof typeof roleCodes

/** What any of several rights allows; a figure that another screen hides by others has a name of its own. */
const joint = {
  seePurchaseGuide: ['seeProfits', 'seeCosts'],
  seeSalesGuide: ['seeProfits', 'seeGuidePrices'],
  seePurchasePrices: ['seeProfits', 'seeCosts', 'account'],
  seeStockPrices: ['seeCosts', 'account'],
  openPurchases: ['buy', 'account'],
  manageSales: ['superviseSales', 'headSales'],
  approvePayments: ['preapprovePayments', 'reapprovePayments'],
} satisfies Record<string, Right[]>
export type Act = Right | keyof typeof joint

const rightsTo = (act: Act): Right[] => (act in joint ? joint[act as keyof typeof joint] : [act as Right])

/** Whether somebody with these rights may do or see something. */
export const allows = (auths: readonly number[], ...acts: Act[]) =>
  acts.flatMap(rightsTo).some((right) => auths.includes(rightCodes[right]))
