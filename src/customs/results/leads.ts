import { $tmMessage, t } from '@/foundation'
import { abstractHtmlText } from '@/foundation/util'
import { addLeads } from '@/customers'
import type { FoundCompany } from '../customs.types'

/** Without the marks of what was searched for. */
export const plainText = (marked?: string) => abstractHtmlText(marked ?? '')

export const nameOf = ({ SHIPPER_KEYWORD, CONSIGNEE_KEYWORD }: FoundCompany) =>
  plainText(SHIPPER_KEYWORD || CONSIGNEE_KEYWORD)

/** True once they are leads: those that were some already aren't counted. */
export async function addFound(companies: { company_name: string; country?: string }[]): Promise<boolean> {
  const { data: count } = await addLeads(companies.map((company) => ({ ...company, engine: '海关数据' })))
  if (count === undefined) return false
  $tmMessage(t('成功添加 {} 条陌生客户', count))
  return true
}

/** Saves the rows as leads that aren't leads yet, each of them once. */
export async function saveRows<Row extends FoundCompany>(rows: Row[], countryOf: (row: Row) => string | undefined) {
  const chosen = rows.filter((row) => nameOf(row) && !row.unfamiliar && !row.savingUnfamiliar)
  if (!chosen.length) return
  for (const row of chosen) row.savingUnfamiliar = true
  try {
    const added = await addFound(chosen.map((row) => ({ company_name: nameOf(row), country: countryOf(row) })))
    // Nobody hides his own lead.
    if (added) for (const row of chosen) Object.assign(row, { unfamiliar: {}, notInBlackList: true })
  } finally {
    for (const row of chosen) row.savingUnfamiliar = false
  }
}
