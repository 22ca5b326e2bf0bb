import { dateFormat } from '../util/dates'

/** Longer ids belong to foreign services, such as Facebook, and stay texts. */
const recordId = /^(0|-?[1-9]\d{0,8})$/
const isoTime = /^(\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d)?)(?:\.\d+)?(Z|[+-]\d\d:?\d\d)?$/

/**
 * "yyyy-MM-dd HH:mm:ss" in the user's time zone. Services send a date without a time as midnight in their own zone: it becomes
 * "yyyy-MM-dd", whatever the user's zone is. If they write it in UTC, it can't be told from a time.
 */
function toLocal(_text: string, date: string, zone = '') {
  const isDay = /T00:00(:00)?$/.test(date) && !/^(Z|[+-]00:?00)$/.test(zone)
  return isDay ? date.slice(0, 10) : dateFormat(new Date(date + zone)).replace(' 00:00:00', '')
}

/**
 * Fields that are lists although their names don't end in "list". `contact` and `other` are missing, as some records have texts in
 * them: read such lists with `?.`.
 */
const listFields = new Set(
  `AllExportCols ExportCols ProductAllExportCols ProductExportCols allMoneyDetail appDesc areaCascader areas
  attachments atthlist2 auths batches boxs bumen child children cl1 cl2 cl3 companyAllColshows
  companyAllColsorts companyColshows contactfials countries customfields datas emails fahuomiaoshu groupTree
  hangye item1 item2 item3 item4 item5 items labels list2 m_Item1 me months offercost organizationtree
  paydigests phones productGroupTree purchaseAllExportCols purchaseExportCols purchaseProductAllExportCols
  purchaseProductExportCols quyu result results roles sources subs unfamilier v2 waybillDigest`.split(/\s+/),
)

/**
 * Turns null into undefined, so that default values apply (`const { code = '-' } = row`). The field isn't removed: when the record is
 * spread over its former state, it still has to empty the field there.
 */
function withoutNulls(record: Record<string, unknown>) {
  for (const name in record) record[name] ??= undefined
  return record
}

function normalize(name: string, value: unknown) {
  if (value === null && (/list$/i.test(name) || listFields.has(name))) return []
  if (value && typeof value === 'object' && !Array.isArray(value)) return withoutNulls(value as Record<string, unknown>)
  if (typeof value !== 'string') return value
  // The `pid` of companies found on the web is sent back to the service unchanged.
  return /id$/i.test(name) && name !== 'pid' && recordId.test(value) ? Number(value) : value.replace(isoTime, toLocal)
}

/**
 * Parses an answer or pushed message of the company's own service. Such services differ in details: an empty list may come as
 * null, a record's id as a text, a date in ISO form.
 */
export const readAnswer = (text: string): unknown => JSON.parse(text, normalize)

/** Parses a field that contains JSON, in the same way. Undefined if the field is empty or can't be parsed. */
export function readJson<T>(text?: string | null): T | undefined {
  try {
    return ((text && readAnswer(text)) || undefined) as T | undefined
  } catch {
    return undefined
  }
}
