import type { CustomsSearch, Party } from '../customs.types'

/**
 * The search for one company's trades within a search: its name must match exactly, and a condition for the other party
 * must match, too.
 */
export function tradesOf<Search extends Partial<CustomsSearch>>(search: Search, party: Party, name: string): Search {
  const exactGoods = (search.isInputPreciseList ?? '').split(',').includes('1')
  const exact = [exactGoods && '1', party === 'CONSIGNEE' ? '2' : '3'].filter(Boolean)
  return { ...search, [party]: name, csRelationFlag: 1, isInputPreciseList: exact.join() }
}

/** The search for the buyers, or the suppliers, in a country; their partners may be in any country. */
export const companiesIn = (search: CustomsSearch, party: Party, country: string): CustomsSearch => ({
  ...search,
  DEST_COUNTRY_TC: party === 'CONSIGNEE' ? country : '',
  ORIGIN_COUNTRY_TC: party === 'SHIPPER' ? country : '',
})
