import { writeClipboard } from './clipboard'
import * as dates from './dates'
import { numAddArr, numDiv, numMul, type Numeric } from './decimals'
import { arrayRemoveItems, groupBy, tree2List, tree2Node } from './lists'
import { holdsMarkup } from './markup'
import { deepClone, getPropertyInsensitive, isEmptyObj, queryText } from './objects'
import * as texts from './texts'
import { debounce, sleep } from './timing'

export const utils = {
  numMul,
  numDiv,
  numAdd: (a: Numeric, b: Numeric) => numAddArr([a, b]),
  numAddArr,

  isWebsite: texts.isWebsite,
  isEmail: texts.isEmail,
  isEmptyObj,
  isUndefinedOrNull: texts.isUndefinedOrNull,
  isInputEmpty: texts.isInputEmpty,
  isValidNumber: texts.isValidNumber,
  isPositiveNumber: texts.isPositiveNumber,
  isSafari: () => /^(?!.*chrome).*safari/i.test(navigator.userAgent),
  isHtml: holdsMarkup,
  stringCompare: texts.stringCompare,

  groupBy,
  deepClone,
  arrayRemoveItems,
  tree2List,
  tree2Node,
  getPropertyInsensitive,
  obj2Query: queryText,

  seconds2Size: dates.seconds2Size,
  getTimeStartByType: dates.getTimeStartByType,
  getTimeEndByType: dates.getTimeEndByType,
  timeAddDay: dates.timeAddDay,
  timeAddMonth: dates.timeAddMonth,
  str2Time: dates.parseDate,
  sleep,
  debounce,

  formatFileSize: texts.formatFileSize,
  copyText: writeClipboard,
}
