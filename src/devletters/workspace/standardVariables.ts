import type { Variate } from '../devletters.types'
import { withoutCellLineBreak } from '../variables'

/** Variables that every letter can use, with sample values. Their names are stored in Chinese: untranslated. */
const standard: Record<string, string[]> = {
  我司: ['Nordlicht Garden Lamps Ltd'],
  公司地址: ['Ningbo, China'],
  网址: ['www.nordlicht-lamps.example'],
  本人姓名: ['Lily Lin'],
  公司产品: ['software', 'CRM', 'management system', 'management software', 'erp'],
  产品卖点1: ['High quality', 'We value high quality', 'Our products are of high quality'],
  产品卖点2: ['Top quality service', 'We offered quality services', 'Good service is part of our products'],
  认证: ['CE', 'FCC', 'RooS', 'ISO 9001', 'ISO 14001'],
  Facebook: [],
  Linkedin: [],
  Twitter: [],
  Instagram: [],
  Youtube: [],
}

/** A variable with a text box for each of its values. */
export interface WordingLine {
  name: string
  boxes: { value: string; placeholder: string }[]
}

/** A box for every value that the user has, and for each sample beyond them. */
export const linesOf = (variables: Variate[]): WordingLine[] =>
  Object.entries(standard).map(([name, samples]) => {
    const values = variables.find((variable) => variable.name === name)?.child ?? []
    const count = Math.max(values.length, samples.length)
    const boxes = Array.from({ length: count }, (_, at) => ({
      value: values[at]?.value ?? '',
      placeholder: samples[at] ?? '',
    }))
    return { name, boxes }
  })

/**
 * The typed values without repetitions. Variables without any are listed, too, so that their stored values are deleted.
 */
export const valuesOf = (lines: WordingLine[]) =>
  lines.map(({ name, boxes }) => ({
    name,
    valuelist: [...new Set(boxes.flatMap(({ value }) => withoutCellLineBreak(value) || []))],
  }))

type Values = ReturnType<typeof valuesOf>

/**
 * Merges the user's values (`mine`), changed since `before`, with those stored `now`: colleagues may have added or removed
 * some.
 */
export const joinValues = (mine: Values, before: Values, now: Values): Values =>
  mine.map(({ name, valuelist }) => {
    const [first, stored] = [before, now].map(
      (values) => values.find((variable) => variable.name === name)?.valuelist ?? [],
    )
    const mine = valuelist.filter((value) => !first.includes(value) || stored.includes(value))
    return { name, valuelist: [...new Set([...mine, ...stored.filter((value) => !first.includes(value))])] }
  })
