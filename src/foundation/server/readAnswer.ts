import { dateFormat } from '../util/dates'

/** Longer ones are those of other makers' services, and texts. */
const number = /^(0|[1-9]\d{0,8})$/
const time = /^(\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d)?)(?:\.\d+)?(Z|[+-]\d\d:?\d\d)?$/

/** As "yyyy-MM-dd HH:mm:ss" by the user's clock; a day alone was its midnight. */
const local = (_text: string, date: string, zone = '') => dateFormat(new Date(date + zone)).replace(' 00:00:00', '')

/** Lists whose names don't end so. */
const lists = new Set(
  `AllExportCols ExportCols ProductAllExportCols ProductExportCols allMoneyDetail appDesc areaCascader areas
  attachments atthlist2 auths batches boxs bumen child children cl1 cl2 cl3 companyAllColshows
  companyAllColsorts companyColshows contactfials countries customfields datas emails fahuomiaoshu groupTree
  hangye item1 item2 item3 item4 item5 items labels list2 m_Item1 me months offercost organizationtree
  paydigests phones productGroupTree purchaseAllExportCols purchaseExportCols purchaseProductAllExportCols
  purchaseProductExportCols quyu result results roles sources subs unfamilier v2 waybillDigest`.split(/\s+/),
)

/** Empty fields: they take the default values of whoever reads them, and still stand where a record goes over its former state. */
function withoutNulls(record: Record<string, unknown>) {
  for (const name in record) record[name] ??= undefined
  return record
}

function mend(name: string, value: unknown) {
  if (value === null && (/list$/i.test(name) || lists.has(name))) return []
  if (value && typeof value === 'object' && !Array.isArray(value)) return withoutNulls(value as Record<string, unknown>)
  if (typeof value !== 'string') return value
  // Companies found on the web have a `pid`, which goes back as it came.
  return /id$/i.test(name) && name !== 'pid' && number.test(value) ? Number(value) : value.replace(time, local)
}

/**
 * Reads what the company's own service answers or pushes. Such services differ in small things: a list without entries
 * may come as null, a record's id as text, a date in the form of another standard.
 */
export const readAnswer = (text: string): unknown => JSON.parse(text, mend)

/** What a record keeps as text, in the same way; nothing where it is empty or can't be read. */
export function readJson<T>(text?: string | null): T | undefined {
  try {
    return ((text && readAnswer(text)) || undefined) as T | undefined
  } catch {
    return undefined
  }
}
