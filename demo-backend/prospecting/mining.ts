/*
 * Collects the contacts found on companies' websites and turns them into leads. Searches by hand
 * and queued tasks both go through `mine`, which keeps one record for each user and domain. The
 * record holds the company with its contacts as JSON: `contentOf` reads it, and `saveContacts`
 * writes it back after contacts were checked or deleted. Lists add the matching customers and
 * leads at each request. Saving as leads picks contacts by the user's settings and leaves the
 * record itself unchanged.
 */
import type { MinedCompany } from '../../src/prospecting/prospecting.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { companyMatcher, domainOf } from '../customers/companyMatch'
import { leads } from '../customers/records'
import { validity } from '../customers/validity'
import { heedRefusal } from '../devletters/refusals'
import { holds, within } from '../lists'
import { ownRecord } from '../people'
import { collection, idList, pageOf, type Row } from '../records'
import { users, type User } from '../seed/organisation'
import { now } from '../time'
import { taskKind } from './queue'
import { runSearch } from './searches'
import { readSite, siteOf } from './sites'

/**
 * The company and contacts that a user has found on a website. Mining it again doesn't bring back contacts that he has
 * deleted.
 */
export interface StoredMining extends Row {
  user_id: number
  /**
   * In the form that `domainOf` returns, since records are looked up by exactly this value.
   */
  domain: string
  /** JSON of a `MinedCompany`. */
  response: string
  /** Unix seconds. */
  createTime: number
}

export const minings = collection<StoredMining>('minedSites')

/**
 * The same domain can have records of several users, so the domain alone doesn't identify one.
 */
const miningOf = (userId: number, domain: string) =>
  minings.by('domain', domain).find((mining) => mining.user_id === userId)
export const contentOf = ({ response }: StoredMining): MinedCompany => JSON.parse(response)

/** null if the user hasn't mined the site. */
export function minedCount(userId: number, domain: string): number | null {
  // A result of 0 differs from null: the site was mined, but no contacts are left or none were
  // found.
  const mining = miningOf(userId, domain)
  return mining ? contentOf(mining).emails.length : null
}

export function mine(user_id: number, address: string): StoredMining {
  const domain = domainOf(address)
  // The site is read only if this user has no record of the domain yet; otherwise the stored
  // content is taken over as it is.
  const response = miningOf(user_id, domain)?.response ?? JSON.stringify(readSite(domain, users.get(user_id)!))
  // Set anew each time, so a site that is mined again moves to the top of the user's list.
  const createTime = Math.floor(Date.now() / 1000)
  // Passing the existing id updates that record and so keeps one for each user and domain. The
  // first time the id is undefined and a new record is made.
  return minings.save({ id: miningOf(user_id, domain)?.id, user_id, domain, response, createTime })
}

/**
 * Replaces the contacts and keeps the company's other data.
 */
function saveContacts(mining: StoredMining, emails: MinedCompany['emails']) {
  minings.save({ id: mining.id, response: JSON.stringify({ ...contentOf(mining), emails }) })
}

export function mineForTask({ id }: User, address: string) {
  // The refusal comes after `mine` has saved its record, so a site without contacts still appears
  // in the user's list.
  if (!contentOf(mine(id, address)).emails.length) refuse('没有找到联系人')
}
/**
 * The function that `taskKind` returns is called with the user first and the data second, while
 * the handler receives them the other way round.
 */
const mineSite = taskKind('批量域名挖掘客户', ({ domain }, user) => mineForTask(user, String(domain)))
/** Finds a company's website by its name and mines it: `companyName`, `country` (its code). */
export const mineCompany = taskKind('行业搜挖掘客户', ({ companyName, country }, user) =>
  mineForTask(user, siteOf(String(companyName), String(country ?? ''))),
)
const checkAddresses = taskKind('联系人挖掘邮箱验证', ({ id }) => {
  // The task carries only the id along for this lookup, because the user may have deleted the
  // record before the task runs.
  const mining = minings.get(id) ?? refuse('挖掘记录不存在或已被删除')
  // Only contacts without a result or with "未验证" are checked; earlier results stay.
  const checked = contentOf(mining).emails.map((contact) => ({
    ...contact,
    effect: !contact.effect || contact.effect === '未验证' ? validity(contact.email).status : contact.effect,
  }))
  saveContacts(mining, checked)
})

/** The customers and leads that match by the company's name, and by its website (`…2`). */
function matchesOf(
  findCompany: ReturnType<typeof companyMatcher>,
  { domain }: StoredMining,
  { companyName }: MinedCompany,
) {
  // Two separate lookups, because the name and the website may lead to different customers.
  const [named, sited] = [findCompany({ name: companyName }), findCompany({ site: domain })]
  return {
    company: named.company,
    unfamiliar: named.unfamiliar,
    company2: sited.company,
    unfamiliar2: sited.unfamiliar,
  }
}

/**
 * Used both when saving leads and in the answer of `setting/getDefaultUserset`, so the user sees
 * the values that apply. Level 0 sets no real lower limit.
 */
const defaultMiningSettings = { defaultSaveEmailCount: 50, defaultSaveEmailLevel: 0 }

/**
 * Saves the best contacts as leads, as many as the user's settings allow, except addresses that are his leads already.
 */
function saveAsLeads({ user, args }: Call, mining: StoredMining): number {
  // The user's own settings come last and so override the defaults.
  const { defaultSaveEmailCount: maxCount, defaultSaveEmailLevel: minLevel } = {
    ...defaultMiningSettings,
    ...(user.settings as Partial<typeof defaultMiningSettings>),
  }
  const { emails, companyName, countryCode, description } = contentOf(mining)
  // Addresses are compared in lower case. Only the user's own leads count, so an address may also
  // be a lead of somebody else.
  const knownAddresses = new Set(leads.by('user_id', user.id).map(({ email }) => email?.toLowerCase()))
  // Known addresses are dropped before the cut, so they don't use up the limit. With a limit of 2
  // and levels 3, 5 and 4, the contacts with 5 and 4 are saved.
  const chosen = emails
    .filter(({ email, level }) => Number(level) >= minLevel && !knownAddresses.has(email.toLowerCase()))
    .sort((one, other) => Number(other.level) - Number(one.level))
    .slice(0, maxCount)
  for (const { email, name, position, phone, effect, level } of chosen) {
    // An unchecked address gets an empty `effect` instead of the text "未验证". The country is stored
    // by its Chinese name, or left empty if its code is unknown.
    leads.add(
      heedRefusal({
        email,
        contact_person: name,
        position,
        phone,
        star: level,
        user_id: user.id,
        gmt_create: now(),
        effect: effect === '未验证' ? '' : effect,
        company_name: companyName,
        web: mining.domain,
        country: countries.find(({ code }) => code === countryCode.toUpperCase())?.countryCname ?? '',
        remark: description,
        engine: args.engine || '沃岚德智搜',
        product: args.product ?? '',
        label: args.label ?? '',
        last_sendmail: '',
      }),
    )
  }
  return chosen.length
}

actions({
  async 'CustomerDevelop/getDomainSearch'(call) {
    const address = String(call.args.domain ?? '')
    // Refused before a search is started for an address that has no domain.
    if (!domainOf(address)) refuse('参数错误')
    const mining = await runSearch(call, 'yuming', () => mine(call.user.id, address), 'contactSearch')
    return data({ domainsearchData: mining, ...matchesOf(companyMatcher(call), mining, contentOf(mining)) })
  },

  'CustomerDevelop/addValidTask'(call) {
    const { id, domain } = ownRecord(call, minings, call.args.target)
    checkAddresses(call.user, { id, domain })
    return done()
  },

  'CustomerDevelop/delDomainEmail'(call) {
    const mining = ownRecord(call, minings, call.id)
    // The addresses arrive as one text separated by commas and have to match the stored spelling
    // exactly.
    const deleted = String(call.args.emails ?? '').split(',')
    saveContacts(
      mining,
      contentOf(mining).emails.filter(({ email }) => !deleted.includes(email)),
    )
    return done()
  },

  'CustomerDevelop/getDomainSearchList'(call) {
    const { keyword, timestart, timeend } = call.args
    // Times are in whole seconds, so sites mined by tasks may share one; the higher id then comes
    // first.
    const found = minings
      .by('user_id', call.user.id)
      .filter(({ domain, createTime }) => holds(keyword, domain) && within(timestart, timeend, createTime))
      .toSorted((one, other) => other.createTime - one.createTime || other.id - one.id)
    // Paging comes before matching, so contents are parsed and compared only for the rows that are
    // shown, while `total` counts all that were found.
    const { list, total } = pageOf(found, call.args)
    const findCompany = companyMatcher(call)
    const rows = list.map((mining) => {
      const content = contentOf(mining)
      const { id, domain, createTime } = mining
      return { id, domain, createTime, data: content, ...matchesOf(findCompany, mining, content) }
    })
    return data({ list: rows, total })
  },

  'CustomerDevelop/delDomainSearchRecord'(call) {
    minings.remove(ownRecord(call, minings, call.id).id)
    return done()
  },

  'CustomerDevelop/save2uUnfam'(call) {
    // All ids are checked before the first lead is saved, so one id of another user stops the
    // whole request without leaving some leads behind.
    const chosen = idList(call.args.ids).map((id) => ownRecord(call, minings, id))
    // The sites are handled one after another, and each reads the user's leads anew. An address
    // found on two sites is therefore saved only with the first.
    return data(chosen.reduce((sum, mining) => sum + saveAsLeads(call, mining), 0))
  },

  'CustomerDevelop/createDomainsearchTask'({ args, user }) {
    // Each domain gets its own task, so one without contacts doesn't affect the others.
    for (const domain of args.data ?? []) mineSite(user, { domain })
    return done()
  },

  'setting/getDefaultUserset': ({ user }) => data({ wasync: 0, ...defaultMiningSettings, ...user.settings }),
})
