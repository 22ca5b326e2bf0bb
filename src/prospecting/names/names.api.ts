import { $http, queryText } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import type { Candidate, CompanyNameSearch } from '../prospecting.types'

/** `gl`: the country's code, or empty for all. */
export const searchCompanyName = (q: string, gl: string) =>
  $http.ask<CompanyNameSearch>('CustomerDevelop/getCompanyNameSearch', { q, gl })

/** `type` 1: an invalid site, which later searches leave out; 2: yellow pages, which they list as such. */
export const reportSite = (kind: 'invalid' | 'yellow pages', domain: string, id: number) =>
  $http.do('CustomerDevelop/add' + queryText({ type: kind === 'invalid' ? 1 : 2, domain, id }))

/** Makes a candidate the company's website. */
export const confirmSite = (search: CompanyNameSearch, site: Candidate) =>
  $http.post('CustomerDevelop/setCompanynameSearchDefault', {
    ...cloneWithNulls(search),
    digest: JSON.stringify(site),
  })
