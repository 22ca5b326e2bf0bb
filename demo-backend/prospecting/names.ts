/*
 * Looks for a company's website by its name and keeps each search as a record of the user. A
 * request goes through `runSearch` to `searchName`, which stores the query as a parameter string
 * and the candidates as JSON. The candidate that the user confirms later is saved in `digest`, and
 * the list reads the domain from there to look up the mined addresses. Reports of sites are kept
 * apart from the searches and have no user, so one report changes the results of everybody's next
 * search.
 */
import type { Candidate, CompanyNameSearch } from '../../src/prospecting/prospecting.types'
import { readParams } from '../../src/prospecting/shared/readParams'
import { actions, data, done, refuse } from '../actions'
import { plainName } from '../customers/companyMatch'
import { holds, within } from '../lists'
import { ownRecord } from '../people'
import { collection, pageOf, type Row } from '../records'
import { trimmed } from '../texts'
import { minedCount } from './mining'
import { runSearch } from './searches'
import { siteAt, siteOf } from './sites'

export interface StoredNameSearch extends CompanyNameSearch, Row {
  user_id: number
  /** Unix seconds. */
  createTime: number
}

/** A site that a user has reported: 1 invalid, 2 yellow pages. Reports count in all users' later searches. */
interface Report extends Row {
  domain: string
  type: number
}

export const nameSearches = collection<StoredNameSearch>('companyNameSearches')
const reports = collection<Report>('reportedSites')
/**
 * The types are compared strictly, so a report has to be stored with a number. One domain can have
 * reports of both types.
 */
const isReported = (domain: string, type: number) => reports.by('domain', domain).some((report) => report.type === type)
/** Invalid sites are left out of searches by name and by goods. */
export const isInvalid = (domain: string) => isReported(domain, 1)

/** The company's own website, a shop with a similar name, and a directory that lists the company. */
function candidates(name: string, country: string): Candidate[] {
  // A name of which `plainName` leaves fewer than three characters finds nothing. The search is
  // still stored, with an empty list.
  if (plainName(name).length < 3) return []
  const companySite = siteOf(name, country)
  // Only the first dot is replaced: `acme.example` becomes `acme-shop.example`.
  const shop = companySite.replace('.', '-shop.')
  // Stores the shop under its own name now. Otherwise `siteAt` would make up a name from the
  // domain when the shop is read later.
  siteAt(shop, `${name} Shop`, country)
  const found: Candidate[] = [
    {
      domain: companySite,
      url: `https://www.${companySite}/`,
      title: `${name} – official website`,
      description: `<em>${name}</em> is an importer and distributor with its own warehouse. Contact our purchasing team.`,
    },
    {
      domain: shop,
      url: `https://${shop}/about-us`,
      title: `${name} Online Shop`,
      description: `Tools, lamps and furniture at <em>${name}</em>: delivery within three days.`,
    },
    {
      domain: 'trade-register.example',
      url: `https://trade-register.example/companies/${companySite.split('.')[0]}`,
      title: '',
      description: `Address, telephone and balance sheet of <em>${name}</em> and 2,400,000 other companies.`,
      type: '黄页',
    },
  ]
  // Reports take effect here, before the candidates are stored as JSON, so a later report doesn't
  // change old searches. A report as yellow pages takes precedence over the candidate's own type.
  return found
    .filter(({ domain }) => !isInvalid(domain))
    .map((one) => ({ ...one, type: isReported(one.domain, 2) ? '黄页' : (one.type ?? '可能的官网') }))
}

export function searchName(user_id: number, name: string, country: string) {
  // Without a country, `gl` is left out: "Acme" alone gives `q=Acme`, with "de" it gives
  // `q=Acme&gl=de`.
  return nameSearches.add({
    user_id,
    keyword: `q=${name}${country && `&gl=${country}`}`,
    filterdata: JSON.stringify({ companyName: name, items: candidates(name, country), socialLinks: [] }),
    digest: '',
    createTime: Math.floor(Date.now() / 1000),
  })
}

/** Adds the number of addresses that were mined on the confirmed site. */
function searchRow(search: StoredNameSearch) {
  // `digest` holds JSON only after a candidate was confirmed, so it must not be parsed before
  // that.
  const { domain = '' } = search.digest ? (JSON.parse(search.digest) as Candidate) : {}
  const emailcount = minedCount(search.user_id, domain)
  return { ...search, searched: emailcount !== null, emailcount: emailcount ?? 0 }
}

actions({
  async 'CustomerDevelop/getCompanyNameSearch'(call) {
    const [name, country] = [call.args.q, call.args.gl].map(trimmed)
    if (!name) refuse('请输入公司名称')
    return data(await runSearch(call, 'gongsiming', () => searchName(call.user.id, name, country), 'companySearch'))
  },

  'CustomerDevelop/add'(call) {
    ownRecord(call, nameSearches, call.id)
    const { domain, type } = call.args
    if (!domain || !['1', '2'].includes(String(type))) refuse('参数错误')
    // A repeated report adds no second row but is answered in the same way.
    if (!isReported(domain, Number(type))) reports.add({ domain, type: Number(type) })
    return done()
  },

  'CustomerDevelop/setCompanynameSearchDefault'(call) {
    const { id } = ownRecord(call, nameSearches, call.id)
    nameSearches.save({ id, digest: String(call.args.digest ?? '') })
    return done()
  },

  'CustomerDevelop/getCompanyNameSearchList'({ user, args }) {
    // The keyword is parsed first so that the filter looks at the company's name only, not at the
    // country or the parameter names.
    const found = nameSearches
      .by('user_id', user.id)
      .filter(
        ({ keyword, createTime }) =>
          holds(args.keyword, readParams(keyword).q) && within(args.timestart, args.timeend, createTime),
      )
    const { list, total } = pageOf(found.toReversed(), args)
    // Rows are completed after paging, so `digest` is parsed and addresses are counted just for
    // the page shown.
    return data({ list: list.map(searchRow), total })
  },

  'CustomerDevelop/delCompanyNameSearchRecord'(call) {
    nameSearches.remove(ownRecord(call, nameSearches, call.id).id)
    return done()
  },
})
