/*
 * Collects the people to whom a user can write: contacts of customers, contacts of suppliers, and
 * colleagues. `seenContacts` does the access checks for customers and pairs each contact with its
 * company; the row makers and filters after it work on these pairs and don't check again. The
 * contact page narrows them to customers outside the public pool, then makes rows, sorts them and
 * cuts out the page, in this order.
 */
import { hasId } from '../../src/customers/ids'
import type { ContactPageQuery, ContactPageRow, ContactRow, SupplierContactRow } from '../../src/mail/mail.types'
import { Refusal, actions, data, type Call } from '../actions'
import { countries } from '../countries'
import { maySeeCompany, maySeeContacts, visibleCompany } from '../customers/access'
import { buysProduct } from '../customers/list'
import { companies, contacts } from '../customers/records'
import { firstDeal, lastContact } from '../customers/times'
import { marksMatch } from '../devletters/refusals'
import { supplierContacts, suppliers } from '../flow/records'
import { holds } from '../lists'
import { isActiveUser, staffOf, userName } from '../people'
import { idList, pageOf } from '../records'
import { companyLevels, users } from '../seed/organisation'
import { textIn } from '../texts'
import { accounts, signatures } from './records'

/** Contacts of customers that the caller may see; a pool customer's are everybody's, unless the organisation hides them. */
export function seenContacts({ user }: Pick<Call, 'user'>) {
  // Determined once for the caller and passed to each check, instead of anew for every contact.
  const staff = staffOf(user)
  return contacts.rows.flatMap((contact) => {
    const company = companies.get(contact.company_id)
    // The row makers rely on this: they read `email` and the company without testing them.
    if (!company || !contact.email) return []
    const seen = maySeeCompany(user, company, staff) && maySeeContacts({ user }, company)
    return seen ? [{ contact, company }] : []
  })
}

const contactRow = ({ contact, company }: ReturnType<typeof seenContacts>[number]): ContactRow => ({
  id: contact.id,
  email: contact.email!,
  name: contact.name ?? '',
  companyName: company.name,
  company_id: company.id,
  is_open: company.isOpen,
  userName: userName(company.user_id),
})

/**
 * A contact without an address, or whose supplier no longer exists, is left out.
 */
const supplierContactRows = () =>
  supplierContacts.rows.flatMap(({ id, name, email, supplierid }): SupplierContactRow[] => {
    const supplier = suppliers.get(supplierid)
    return email && supplier
      ? [{ id, name, email, companyName: supplier.companyName, supplierCompanyid: supplierid }]
      : []
  })

/**
 * Absent texts become empty, as `contactPage` sorts by these rows with `String`, which would turn
 * a missing value into the word "undefined".
 */
export const pageRow = ({ contact, company }: ReturnType<typeof seenContacts>[number]): ContactPageRow => ({
  id: contact.id,
  name: contact.name ?? '',
  email: contact.email!,
  position: contact.position ?? '',
  company_id: company.id,
  company_name: company.name,
  levelName: companyLevels.get(company.levelid)?.name ?? '',
  country_cname: countries.find(({ id }) => id === company.country_id)?.countryCname ?? '',
  userName: userName(company.user_id),
  jinzhan: company.jinzhan ?? '',
  last_contact: lastContact(company.id),
  effect: contact.effect ?? '',
  unsubscribe: contact.unsubscribe ?? '',
  bounce: contact.bounce ?? '',
  last_sendmail: contact.last_sendmail ?? '',
})

/** The contacts with these ids, without those of customers in the public pool. */
export const ownedContacts = (call: Pick<Call, 'user'>, ids: number[]) =>
  seenContacts(call).filter(({ contact, company }) => !company.isOpen && ids.includes(contact.id))

function contactPage(call: Call) {
  // With an id, the other filters don't apply. A contact that the caller can't see, or one of a
  // pool customer, gives an empty page, not a refusal.
  if (call.id) return data(pageOf(ownedContacts(call, [call.id]).map(pageRow), call.args))
  const query = call.args as ContactPageQuery
  // An empty set means no filter by level. With level 2 chosen, a company of level 2 passes and
  // one of level 3 doesn't; 排除级别 reverses both. A company without a level counts as 0, so it
  // passes when levels are excluded.
  const levels = new Set(idList(query.level))
  const exact = ['jinzhan', 'type', 'source', 'industry'] as const
  // All conditions must hold, and a filter left empty lets every contact pass. The two keywords
  // are separate: one searches the contact, the other the company or the products it buys.
  const found = seenContacts(call).filter(({ contact, company }) => {
    // An empty field counts as 未知, so it can be filtered for. 排除无效 keeps these contacts too, as it
    // drops only 无效.
    const effect = contact.effect || '未知'
    return (
      // Mailings don't go to customers in the public pool.
      !company.isOpen &&
      holds(query.keyword, contact.name, contact.email, contact.position, contact.phone) &&
      (holds(query.companyKeyword, company.name, company.industry, company.source_detail) ||
        buysProduct(company, query.companyKeyword)) &&
      (!query.uidlist?.length || query.uidlist.includes(company.user_id)) &&
      (!query.focus || (query.focus === 'yes') === hasId(company.fouceids, call.user.id)) &&
      (!query.labelid || idList(company.labelids).includes(Number(query.labelid))) &&
      (!query.isDeal || (query.isDeal === '1') === !!firstDeal(company.id)) &&
      marksMatch(contact.bounce, query.bounce) &&
      marksMatch(contact.unsubscribe, query.unsubscribe) &&
      // Without a mail there was nothing to answer: here an empty field isn't 否.
      (!query.reply || (contact.reply || '未知') === query.reply) &&
      (!query.effect || (query.effect === '排除无效' ? effect !== '无效' : effect === query.effect)) &&
      (!levels.size || levels.has(company.levelid ?? 0) === (query.levelInvert !== '排除级别')) &&
      exact.every((key) => !query[key] || company[key] === query[key]) &&
      (!query.countryid || company.country_id === Number(query.countryid))
    )
  })
  const rows = found.map(pageRow)
  // The key names a field of the finished row, such as `levelName`, not one of the stored contact
  // or company.
  const key = query.orderby as keyof ContactPageRow
  const way = query.ordertype === 'desc' ? -1 : 1
  // Sorts before paging, so the order runs through all pages. Values are compared as texts,
  // numbers too: 10 comes before 9. Without `ordertype`, the stored order stays.
  if (query.ordertype) rows.sort((one, other) => way * String(one[key]).localeCompare(String(other[key])))
  return data(pageOf(rows, query))
}

actions({
  'email/beforeWriteEmailInit'(call) {
    // Contacts of pool customers are included here, unlike on the contact page; `is_open` marks
    // them. Signatures and mailboxes are the caller's own, and the mailboxes lose `place` only
    // after it has put them in order.
    const { user } = call
    return data({
      item1: seenContacts(call).map((seen) => ({ ...contactRow(seen), user_id: seen.company.user_id })),
      item2: supplierContactRows().map(({ id, name, email }) => ({ id, name, email })),
      item3: users.filter(({ id }) => isActiveUser(id)).map(({ id, cname, email }) => ({ id, name: cname, email })),
      item4: signatures.by('user_id', user.id),
      item5: accounts
        .by('user_id', user.id)
        .toSorted((one, other) => one.place - other.place)
        .map(({ pwd: _, place: __, ...account }) => account),
    })
  },
  'company/getAllContactEmails': (call) => data(seenContacts(call).map(contactRow)),
  'supplier/getAllContactEmails': () => data(supplierContactRows()),
  'company/getContactPageList': contactPage,
  'company/canSee'(call) {
    // `visibleCompany` reports a denial by throwing. Here that is an ordinary answer: code 1 with
    // the reason in the caller's language, or code 2 if the customer may be seen.
    try {
      visibleCompany(call, call.id)
      return data({ code: 2, msg: '' })
    } catch (refusal) {
      // Other errors go on: otherwise a failure of the program would look like a denied access.
      if (!(refusal instanceof Refusal)) throw refusal
      return data({ code: 1, msg: textIn(call.language, refusal.message, ...refusal.values) })
    }
  },
})
