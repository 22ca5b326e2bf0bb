/**
 * The kinds of messages → their codes, which the service sends as `sourceType`. `sourceid` is the record that the message is
 * about.
 */
export const messageCodes = {
  customerMoved: 1,
  /** A customer's payment waits to be claimed for an order. Has no link: leave `keyword` empty. */
  moneyWaits: 2,
  /** A payment for an order. */
  paid: 3,
  orderDue: 4,
  /** A quotation, PI or order was approved or refused. */
  offerDecided: 5,
  /** A customer drops into the public pool, or will soon. */
  customerFalls: 6,
  /** Opens the approvals of quotations, PIs or orders, if the title names one: "Quotation", "PI" or "Sales Order". */
  offerWaits: 8,
  customerShared: 9,
  shipmentPaymentDue: 10,
  schedule: 11,
  purchasePaymentDue: 12,
  purchaseDue: 13,
  plan: 14,
  shipmentDue: 15,
  notice: 16,
  paymentDecided: 17,
  /** The goods of an order were bought. */
  orderBought: 18,
  moneyClaimed: 19,
  orderChanged: 20,
  /** `sourceid`: the customer whose contact has a festival. */
  festival: 21,
  purchaseWaits: 22,
  purchaseDecided: 23,
  paymentWaits: 24,
  supplierPrice: 26,
  inquiryWaits: 28,
  inquiryAnswered: 29,
  inquiryNoted: 30,
  customsRecords: 31,
  projectInvitation: 32,
  projectProgress: 33,
  inspection: 34,
  /** The merchandiser has confirmed the costs of an order. */
  costsConfirmed: 35,
  goodsToBuy: 37,
  commission: 44,
  mailFailed: 45,
  lowStock: 46,
  mailingPaused: 47,
  /** Messages of the website's visitors were allotted to the reader. */
  websiteMessages: 48,
}
export type MessageKind = keyof typeof messageCodes

export const kindOf = ({ sourceType }: { sourceType: number }) =>
  (Object.keys(messageCodes) as MessageKind[]).find((kind) => messageCodes[kind] === sourceType)
