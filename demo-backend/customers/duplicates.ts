/*
 * Looks for customers that match a keyword by name, contact, site, code or phone. The requested
 * type picks one test from duplicateKinds, which then runs on each stored company paired with each
 * of its contacts. Matches become lines built from the redacted company, with contact details only
 * where maySeeContacts allows them.
 */
import { actions, data, refuse } from '../actions'
import { trimmed } from '../texts'
import { maySeeContacts, worksInSales } from './access'
import { matchesSearch, samePhone, siteOf } from './companyMatch'
import { compareNames } from './companyNames'
import { redactedCompany } from './list'
import { companies, contactsOf, type StoredCompany, type StoredContact } from './records'
import { shippedLastYear } from './times'

type Match = (company: StoredCompany, contact: Partial<StoredContact>, word: string) => boolean

/** The test for each kind of duplicate. The word is trimmed and in lower case. */
const duplicateKinds: Record<string, Match> = {
  公司名: ({ name, brand }, _, word) => matchesSearch(word, name, brand) || compareNames(name, word) === 'same',
  联系人邮箱: (_, { email }, word) => trimmed(email).toLowerCase() === word,
  联系人邮箱后缀: (_, { email }, word) =>
    trimmed(email)
      .toLowerCase()
      .endsWith('@' + word.replace(/^.*@/, '')),
  联系人手机: (_, { phone }, word) => samePhone(phone, word),
  // One url field may hold several addresses separated by semicolons; blank pieces are skipped.
  公司域名: ({ url }, _, word) =>
    trimmed(url)
      .split(';')
      .some((address) => !!address && siteOf(address) === siteOf(word)),
  公司编码: ({ companyCode }, _, word) => trimmed(companyCode).toLowerCase() === word,
  公司电话: ({ phone }, _, word) => samePhone(phone, word),
}

actions({
  /** Searches all customers, so that no two salespeople work on the same one. */
  'company/duplicateCustomer'({ args, user }) {
    if (!worksInSales(user)) refuse('您没有权限执行此操作')
    const matches = duplicateKinds[args.type] ?? refuse('参数错误')
    const word = trimmed(args.keyword).toLowerCase()
    if (!word) return data([])
    const shipped = shippedLastYear()
    const lines = companies.rows.flatMap((company) => {
      const people = contactsOf(company.id)
      // A company without contacts is tested once with an empty contact, so it can still be found
      // by its own fields.
      const matching = (people.length ? people : [undefined]).filter((contact) => matches(company, contact ?? {}, word))
      if (!matching.length) return []
      const row = redactedCompany({ user }, company, shipped)
      const open = maySeeContacts({ user }, company)
      // With three matching contacts, an open company gives three lines, a closed one a single
      // line with blank contact fields.
      return matching
        .slice(0, open ? undefined : 1)
        .map((contact) => (open ? contact : undefined))
        .map((contact) => ({
          company_name: row.name,
          companyCode: row.companyCode,
          country_cname: row.countryName,
          company_phone: row.phone,
          url: row.url,
          name: contact?.name ?? '',
          email: contact?.email ?? '',
          phone: contact?.phone ?? '',
          userName: row.userName,
          last_contact: row.last_contact,
          gmt_create: row.gmt_create,
        }))
    })
    return data(lines.slice(0, 200))
  },
})
