import { dateFormat } from '../util/dates'

const empty = /("\w*list":)\s*null\b/gi
/** Longer ones are those of other makers' services, and texts. */
const id = /("\w*id":\s*)"(0|[1-9]\d{0,8})"/gi
const time = /"(\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d)?)(?:\.\d+)?(Z|[+-]\d\d:?\d\d)?"/g

/** As "yyyy-MM-dd HH:mm:ss" by the user's clock; a day alone was its midnight. */
const local = (_text: string, date: string, zone = '') =>
  `"${dateFormat(new Date(date + zone)).replace(' 00:00:00', '')}"`

/**
 * Reads what the company's own service answers or pushes. Such services differ in small things: a list without entries
 * may come as null, a record's id as text, a date in the form of another standard.
 */
export function readAnswer(text: string): unknown {
  return JSON.parse(text.replace(empty, '$1[]').replace(id, '$1$2').replace(time, local))
}
