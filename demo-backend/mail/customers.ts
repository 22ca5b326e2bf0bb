import { actions, data, done, mailActions, type Call } from '../actions'
import { editableCompany, visibleCompany } from '../customers/access'
import { contactsOf, summaries } from '../customers/records'
import { isAt } from '../customers/validity'
import { customerAt, followUp, sourceOf } from './delivery'
import { accounts, emailOf, isDraft, letters, titles, type StoredTitle } from './records'
import { peersOf } from './titles'

/**
 * The mails with a customer, each with the addresses of the people there. `isTold` is true if the customer has a follow-up of
 * the mail: this finds it also if an address has changed since.
 */
function exchanged(companyId: number, among: readonly StoredTitle[] = titles.rows) {
  const sources = new Set(summaries.by('companyid', companyId).map(({ uniqueValue }) => uniqueValue))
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
  const isSource = (title: StoredTitle, peer: string) => {
    const source = sourceOf(peer, title)
    // Those of earlier versions don't name the letter.
    return sources.has(source) || sources.has(source.replace(/&letter=.*/, ''))
  }
  return among
    .filter((title) => !isDraft(title))
    .map((title) => {
      const peers = peersOf(title)
      return {
        title,
        addresses: peers.filter((peer) => isWithCustomer(title, peer)),
        isTold: peers.some((peer) => isSource(title, peer)),
      }
    })
    .filter(({ addresses, isTold }) => addresses.length || isTold)
}

/** Makes follow-ups of the salesperson's mails with the customer that have none yet; gives their number. */
function summarise(call: Call, companyId: unknown) {
  const { id, user_id } = editableCompany(call, companyId)
  const before = summaries.rows.length
  for (const account of accounts.by('user_id', user_id || call.user.id)) {
    for (const { title, addresses, isTold } of exchanged(id, titles.by('account_id', account.id)))
      if (!isTold) followUp(account, emailOf(title.from) === addresses[0] ? 1 : 2, addresses, title)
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
