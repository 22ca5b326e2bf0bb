import { $tmMessage, currentUser, t } from '@/foundation'
import { abstractHtmlText } from '@/foundation/util'
import { addLeads } from '@/customers'
import type { FoundCompany } from '../customs.types'

/** Removes the marks of the searched words. */
export const plainText = (marked?: string) => abstractHtmlText(marked ?? '')

/** Translates the text and keeps its marks. */
export function translated(marked = '') {
  const plain = plainText(marked)
  return marked.replace(plain, () => t(plain))
}

export const nameOf = ({ SHIPPER_KEYWORD, CONSIGNEE_KEYWORD }: FoundCompany) =>
  plainText(SHIPPER_KEYWORD || CONSIGNEE_KEYWORD)

/**
 * Adds companies as leads; true if that succeeded. The number in the message leaves out those that were leads already.
 */
export async function addFound(companies: { company_name: string; country?: string }[]): Promise<boolean> {
  const found = companies.map(({ company_name, country }) => ({
    company_name,
    country: plainText(country),
    engine: '海关数据',
  }))
  const { data: count } = await addLeads(found)
  if (count === undefined) return false
  $tmMessage(t('成功添加 {} 条陌生客户', count))
  return true
}

/** Saves rows as leads, except those that are leads already or are being saved. */
export async function saveRows<Row extends FoundCompany>(rows: Row[], countryOf: (row: Row) => string | undefined) {
  const chosen = rows.filter((row) => nameOf(row) && !row.unfamiliar && !row.savingUnfamiliar)
  if (!chosen.length) return
  for (const row of chosen) row.savingUnfamiliar = true
  try {
    const added = await addFound(chosen.map((row) => ({ company_name: nameOf(row), country: countryOf(row) })))
    // A colleague's customer isn't marked as a lead.
    const isOwn = ({ company }: Row) => !company || company.user_id === currentUser().id
    if (added) for (const row of chosen.filter(isOwn)) row.unfamiliar = {}
  } finally {
    for (const row of chosen) row.savingUnfamiliar = false
  }
}
