import * as dates from './dates'
import { Operation } from './decimals'
import { base642File, compressImg, downloadFile, file2Base64, getBase64ByImgUrl } from './files'
import { ArrayRemoveItem, findLastIndex, groupby, tree2List, treeleaf2List } from './lists'
import { getMinetype } from './mime'
import { GetRequestQuery, cloneWithNulls, isEmptyObj, query2Obj, queryText } from './objects'
import { Byte2Size, PatternRule, getRandom, guid, null2str, stringIncludes } from './texts'
import { debounce } from './timing'

export const Util = {
  Operation,
  PatternRule,
  Array: {
    GetMaxinPuredigitsArray: (list: readonly number[]) => list.reduce((a, b) => Math.max(a, b), -Infinity),
    GetMininPuredigitsArray: (list: readonly number[]) => list.reduce((a, b) => Math.min(a, b), Infinity),
    findLastIndex,
    ArrayRemoveItem,
    groupby,
  },
  Object: {
    obj2param: queryText,
    deepClone: cloneWithNulls,
    isEmptyObj: (object?: object | null) => isEmptyObj(object),
    query2Obj,
  },
  deepClone: <T>(value: T) => cloneWithNulls(value),
  Byte2Size,
  Query2Obj: query2Obj,
  Obj2Query: queryText,
  GetRequestQuery,
  getRandom,
  downloadFile,
  debounce,
  throttle: debounce,
  compressImg,
  getBase64ByImgUrl,
  file2Base64,
  base642File,
  getMinetype,
  dateFormat: dates.dateFormat,
  dateGetWeekStart: dates.dateGetWeekStart,
  dateGetWeekIndexinYear: dates.dateGetWeekIndexinYear,
  dateAddSecond: dates.dateAddSecond,
  dateAddMintue: dates.dateAddMintue,
  dateAddHour: dates.dateAddHour,
  dateAddDay: dates.dateAddDay,
  MyDate: dates.MyDate,
  tree2List,
  treeleaf2List,
  null2str,
  guid,
  stringIncludes,
}
