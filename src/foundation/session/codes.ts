/** The codes in a user's `auths`: his rights. */
export const rightCodes = {
  administer: 116,
  sell: 305,
  /** Deletes any note on a customer, not only his own new ones. */
  changeFollowUps: 338,
  exportCustomers: 339,
  /** Inquiries that came through the website. */
  allotInquiries: 340,
  /** A merchandiser's work. */
  followOrders: 406,
  manageProducts: 501,
  manageProductFiles: 502,
  /**
   * Costs, profits and rebates, and the purchase prices in quotations and orders. Also the guide prices of products, which
   * the next two rights show.
   */
  seeProfits: 504,
  /** Purchase prices of products, of bought and dispatched goods, and of stock; not those in quotations and orders. */
  seeCosts: 505,
  /** The guide prices of products for sales. */
  seeGuidePrices: 506,
  /** Finance. */
  account: 604,
  buy: 801,
  manageSuppliers: 804,
  addDispatches: 806,
  /** Chooses who inspects goods. */
  manageQuality: 809,
  superviseSales: 1001,
  headSales: 1002,
  approvePurchases: 1003,
  preapprovePayments: 1004,
  reapprovePayments: 1005,
}
export type Right = keyof typeof rightCodes

/** The codes in a user's `roles`: his jobs. */
export const roleCodes = {
  mainAccount: 1,
  sales: 2,
  merchandiser: 3,
  documents: 5,
  buyer: 7,
  staff: 8,
  /** Logs into the main account with a password of its own. */
  shadow: 9,
  inspector: 10,
}
export type Role = keyof typeof roleCodes

/**
 * Acts that each of several rights allows. Screens may hide the same figure by different rights: each has an act here.
 */
const sharedActs = {
  seePurchaseGuide: ['seeProfits', 'seeCosts'],
  seeSalesGuide: ['seeProfits', 'seeGuidePrices'],
  seePurchasePrices: ['seeProfits', 'seeCosts', 'account'],
  seeStockPrices: ['seeCosts', 'account'],
  openPurchases: ['buy', 'account'],
  manageSales: ['superviseSales', 'headSales'],
  approvePayments: ['preapprovePayments', 'reapprovePayments'],
} satisfies Record<string, Right[]>
export type Act = Right | keyof typeof sharedActs

const rightsTo = (act: Act): Right[] =>
  act in sharedActs ? sharedActs[act as keyof typeof sharedActs] : [act as Right]

/** Whether a user with these rights may do or see one of `acts`. */
export const allows = (auths: readonly number[], ...acts: Act[]) =>
  acts.flatMap(rightsTo).some((right) => auths.includes(rightCodes[right]))
