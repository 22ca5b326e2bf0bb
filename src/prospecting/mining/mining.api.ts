import { $http, queryText } from '@/foundation'
import type { CompanyMatches } from '../prospecting.types'

export interface MiningRecord {
  id: number
  domain: string
  /** JSON of a `MinedCompany`. */
  response: string
}

export const mineSite = (domain: string) =>
  $http.get<CompanyMatches & { domainsearchData: MiningRecord }>(
    'CustomerDevelop/getDomainSearch' + queryText({ domain }),
  )

/** Starts a task that checks the addresses of a mined site. */
export const checkAddresses = ({ id: target, domain }: MiningRecord) =>
  $http.do('CustomerDevelop/addValidTask' + queryText({ target, domain }))

/** `emails` are joined by ",". */
export const deleteAddresses = (id: number, emails: string[]) =>
  $http.post('CustomerDevelop/delDomainEmail', { id, emails: emails.join() })

/** Starts a task for each site. */
export const mineSites = (data: string[]) => $http.post('CustomerDevelop/createDomainsearchTask', { data })
