import { actions, data, done, mailActions, type Call } from '../actions'
import { editableCompany, visibleCompany } from '../customers/access'
import { contactsOf, summaries } from '../customers/records'
import { isAt } from '../customers/validity'
import { customerAt, followUp, sourceOf } from './delivery'
import { accounts, emailOf, isDraft, letters, titles, type StoredTitle } from './records'
import { peerOf } from './titles'

const toldOf = (companyId: number) =>
  new Set(summaries.by('companyid', companyId).map(({ uniqueValue }) => uniqueValue))

/**
 * The mails with a customer, each with the address of the person there (`peer`). Where an address has changed since, its
 * mails are found through the customer's follow-ups.
 */
function exchanged(companyId: number, among: readonly StoredTitle[] = titles.rows) {
  const told = toldOf(companyId)
  const people = contactsOf(companyId)
  /** By mailbox and address. */
  const answers = new Map<string, boolean>()
  function isWithCustomer({ account_id }: StoredTitle, peer: string) {
    const key = `${account_id} ${peer}`
    // `customerAt` searches all contacts: most addresses needn't go there, as they aren't at this customer's domains.
    if (!answers.has(key))
      answers.set(
        key,
        people.some(isAt(peer)) && customerAt(accounts.get(account_id)!, peer).customer?.id === companyId,
      )
    return answers.get(key)
  }
  return among
    .filter((title) => !isDraft(title))
    .map((title) => ({ title, peer: peerOf(title) }))
    .map((mail) => ({ ...mail, source: sourceOf(mail.peer, mail.title) }))
    .filter(({ title, peer, source }) => told.has(source) || isWithCustomer(title, peer))
}

/** Makes follow-ups of the salesperson's mails with the customer that have none yet; gives their number. */
function summarise(call: Call, companyId: unknown) {
  const { id, user_id } = editableCompany(call, companyId)
  const told = toldOf(id)
  const before = summaries.rows.length
  for (const account of accounts.by('user_id', user_id || call.user.id)) {
    for (const { title, peer, source } of exchanged(id, titles.by('account_id', account.id))) {
      const came = emailOf(title.from) === peer
      // The follow-up of a mail to several people may name another one than the first.
      const addressees = came ? [] : [...title.tolist, ...title.cclist].map(emailOf)
      if ([peer, ...addressees].some((address) => told.has(sourceOf(address, title)))) continue
      told.add(source)
      followUp(account, came ? 1 : 2, [peer], title)
    }
  }
  return summaries.rows.length - before
}

actions({
  'email/getCompanyAtth'(call) {
    const mails = exchanged(visibleCompany(call, call.id).id)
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
