export { Util } from './util'
export { cloneWithNulls } from './objects'
export { utils } from './utils'
export {
  covered,
  formatMoney,
  formatNumber,
  formatTotal,
  fromStandardUnits,
  isRoundedPart,
  isSameQuantity,
  leftOf,
  moneyText,
  payable,
  percent,
  round,
  roundPrice,
  takeInOrder,
  toStandardUnits,
  type Numeric,
} from './decimals'
export * from './units'
export { nameWithCode } from './nameWithCode'
export { requestedSums, largestSum, type PaymentSums } from './paymentSums'
export { containers, packed, packedTotals, type Packing } from './packing'
export * from './formatters'
export { thisYear, today } from './today'
export { fieldNames } from './fieldNames'
export { monthNames } from './monthNames'
export { bareAddress, isAddress, isWebsite, listOf } from './texts'
export { readableName } from './files'
export { openWebsite } from './openWebsite'
export { openWhatsappChat } from './openWhatsappChat'
export { abstractHtmlText, abstractImgSrc, isHtml, isHtmlImgTag, newlineToBr, parseImageLabel } from './markup'
export { Observer, Subject } from './observers'
export { KeyboardSubject } from './keyboard'
export { useKeyboard } from './useKeyboard'
export * from './states'
export * from './stateCodes'
export { kindOf, type MessageKind } from './messageKinds'
export * from './trade'
export { isSensitiveWord } from './sensitive'
export { insertAtCaret } from './insertAtCaret'
export { readJson } from '../server/readAnswer'
