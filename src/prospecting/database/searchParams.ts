/*
 * Holds the options for the coded conditions of a company search and turns a stored search back
 * into lines that people can read. `conditionsOf` takes the stored codes, looks up a text for each
 * in the option lists, the countries or the industry names, and leaves out the conditions that
 * weren't set. Status, revenue, staff size and industry codes without a known text are shown as
 * they are, so a search stored with other codes stays readable. The country list is passed in by
 * the caller; the other lists are fixed when the module is loaded.
 */
import { t } from '@/foundation'
import { choices, type Country } from '@/foundation/kit'
import type { DatabaseQuery } from '../prospecting.types'
import { industryName } from './industries'

/**
 * Each pair is a label and the code that stands for it in a search. Stored searches contain the
 * codes, so a label can be reworded, but a changed code would no longer match them.
 */
export const statuses = choices(['Active', '1'], ['Status unknown', '6'])
/** In thousands of US dollars. */
export const revenues = choices(
  ['0-1000', '1'],
  ['1000-5000', '2'],
  ['5000-10000', '3'],
  ['10000-50000', '4'],
  ['50000-*', '5'],
  ['others', '6'],
)
/**
 * Codes are strings here too. A stored '3' is shown as '11-50', a '9' is in no pair and is shown
 * as '9'.
 */
export const staffSizes = choices(
  ['0-5', '1'],
  ['6-10', '2'],
  ['11-50', '3'],
  ['51-100', '4'],
  ['101-500', '5'],
  ['501-1000', '6'],
  ['1001-*', '7'],
  ['others', '8'],
)

/**
 * Compares as strings, so a code stored as the number 6 also finds '6'. A missing code would give
 * the text 'undefined', but `conditionsOf` drops such a line before it is shown.
 */
const labelIn = (options: { label: string; value: string }[], code: unknown) =>
  options.find(({ value }) => value === String(code))?.label ?? String(code)

/**
 * Only the given code is put into capitals, so the codes in `countries` must have them already:
 * 'de' finds 'DE'. The default lets callers pass a code that may be missing.
 */
export const countryByCode = (countries: Country[], code = '') =>
  countries.find((country) => country.code === code.toUpperCase())

/** A search's conditions, one for each line; the keyword has no label. */
export function conditionsOf(param: Partial<DatabaseQuery>, countries: Country[]): [label: string, value: string][] {
  const { keyword, country, status, sic_code, current, revenue, employee } = param
  // Label, stored value and, where the value is a code, the text to show for it. The texts are
  // worked out even for conditions that weren't set, so the lookups must accept a missing value.
  // The order here is the order on the screen.
  const lines: [string, unknown, string?][] = [
    ['', keyword],
    ['国家地区', country, countryByCode(countries, country)?.allName ?? ''],
    ['经营状态', status, labelIn(statuses, status)],
    ['行业', sic_code, industryName(sic_code ?? '')],
    ['页数', current],
    ['营收范围', revenue, labelIn(revenues, revenue)],
    ['员工人数范围', employee, labelIn(staffSizes, employee)],
  ]
  // The default for `text` applies only when it is undefined: page 2 has no text and gives '2',
  // and industry '9999' has no name and gives '9999'. An empty or missing value gives no line. The
  // double brackets are needed because `flatMap` removes one level, which would otherwise tear
  // label and value apart. An empty label stays empty and gets no colon.
  return lines.flatMap(([label, value, text = String(value)]) => (value ? [[label && t(label) + ':', text]] : []))
}
