/** What the service pushes, by the codes of its messages. */
export const pushCodes = {
  alive: 1,
  companySearch: 11,
  contactSearch: 12,
  letters: 13,
  goodsSearch: 14,
  customerImport: 15,
  /** Of goods that came in, and of notes on customers. */
  otherImport: 16,
  newMail: 17,
  supplierImport: 18,
  productImport: 19,
  receiptImport: 20,
  notice: 21,
  leadImport: 22,
  phoneInvoice: 31,
  phoneFile: 32,
  facebookLogin: 42,
  facebookMessage: 44,
  renewedRights: 51,
  pictureImport: 71,
}
export type PushKind = keyof typeof pushCodes
