/** The kinds of messages that the service pushes → their codes. */
export const pushCodes = {
  /** The answer to "hello service". */
  alive: 1,
  /** `data`: the number of the step that the search has reached; also for the codes 12, 14 and 71. */
  companySearch: 11,
  contactSearch: 12,
  /** `data`: development letters (`Devlog`) that the client's own window sends through the user's mailbox. */
  letters: 13,
  goodsSearch: 14,
  /** `data`: a line for the import's log, as a text or `{remark}`; also for the codes 16, 18, 19, 20 and 22. */
  customerImport: 15,
  /** The import of received goods, and of notes on customers. */
  otherImport: 16,
  /** `data`: the text of the notice. */
  newMail: 17,
  supplierImport: 18,
  productImport: 19,
  receiptImport: 20,
  /** `data`: an entry of the message centre (`{id title keyword sourceType sourceid}`). `msg`: "p2" shows it in the window, "p3" on the desktop. */
  notice: 21,
  leadImport: 22,
  /** `data`: `{pic:{url} data}`, a photographed invoice and its recognised text. `key`: the key in the QR code that the phone has read. */
  phoneInvoice: 31,
  /** `data`: `{url name size}`. `key`: the key in the QR code that the phone has read. */
  phoneFile: 32,
  /** `msg`: the authorisation. */
  facebookLogin: 42,
  /** `data`: `{userid messageId}`. */
  facebookMessage: 44,
  /** `data`: `{auths roles token}`, which replace those of the login. */
  renewedRights: 51,
  pictureImport: 71,
}
export type PushKind = keyof typeof pushCodes
