import dayjs from 'dayjs'
import { actions, data, done, mailActions, type Call } from '../actions'
import { ownCompany, seenCompany } from '../customers/access'
import { contactsOf, summaries } from '../customers/records'
import { followUp, sourceOf } from './delivery'
import { accounts, letters, titles, type StoredTitle } from './records'
import { peerOf } from './titles'

/** What was exchanged with a customer's contacts, with the address of each. */
function exchanged(companyId: number, among: readonly StoredTitle[] = titles.rows) {
  const known = new Set(contactsOf(companyId).map(({ email }) => email?.toLowerCase()))
  return among.map((title) => ({ title, peer: peerOf(title) })).filter(({ peer }) => known.has(peer))
}

/** Makes follow-ups of the caller's mails that have none yet, and counts them. */
function summarise(call: Call, companyId: unknown) {
  const { id } = ownCompany(call, companyId)
  const there = new Set(summaries.by('companyid', id).map(({ uniqueValue }) => uniqueValue))
  const before = summaries.rows.length
  for (const account of accounts.by('user_id', call.user.id)) {
    for (const { title, peer } of exchanged(id, titles.by('account_id', account.id))) {
      const source = sourceOf(peer, dayjs.unix(title.mail_date).format('YYYY-MM-DD'))
      if (there.has(source)) continue
      there.add(source)
      followUp(account, title.from.includes(account.account) ? 2 : 1, peer, title)
    }
  }
  return summaries.rows.length - before
}

actions({
  'email/getCompanyAtth'(call) {
    const mails = exchanged(seenCompany(call, call.id).id)
    const files = mails.flatMap(({ title }) => letters.get(title.letter)!.files)
    return data(
      [...new Map(files.map((file) => [file.url, file])).values()].map((file, id) => ({ id: id + 1, ...file })),
    )
  },
})

mailActions({
  get_first_mail_summary(call) {
    summarise(call, call.id)
    return done()
  },
  get_company_related_email: (call) => data(summarise(call, call.args.company_id)),
})
