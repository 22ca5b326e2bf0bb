/*
 * Stores example searches of the company database for three users and turns two of the companies
 * found last into leads.
 */
import { leads } from '../customers/records'
import { storeSearch } from '../prospecting/database'
import { daysAgo } from '../time'

/**
 * Ids of users, which must match the order in which the users are seeded.
 */
const [admin, sales, sales2] = [1, 3, 4]

export function seedCompanyDatabase() {
  storeSearch(sales2, 2, { sic_code: '525', country: 'FR', current: 1 })
  storeSearch(sales, 1, { keyword: 'Oakmere', country: 'GB', current: 1 })
  storeSearch(sales, 2, { sic_code: '999', country: 'AQ', current: 4 })
  storeSearch(sales, 3, { keyword: 'garden lantern', country: 'GB', current: 1 })
  storeSearch(sales, 2, { sic_code: '526', country: 'GB', status: '1', employee: '3', current: 1 })
  storeSearch(admin, 1, { keyword: 'Oakmere', country: 'GB', current: 1 })
  storeSearch(admin, 3, { keyword: 'garden lantern', country: 'GB', current: 1 })
  storeSearch(admin, 2, { sic_code: '526', country: 'GB', status: '1', employee: '3', current: 1 })
  storeSearch(admin, 2, { sic_code: '502', country: 'DE', revenue: '2', current: 1 })
  // This search has to find at least four companies: the leads are made from the first and the
  // fourth, and a missing one would throw when its name is read.
  const { datas } = storeSearch(sales, 2, { sic_code: '502', country: 'DE', revenue: '2', current: 1 })
  // Two of the companies found are leads by now.
  for (const { company_name } of [datas[0], datas[3]]) {
    leads.add({ company_name, country: '德国', engine: '沃岚德智搜', user_id: sales, gmt_create: daysAgo(3) })
  }
}
