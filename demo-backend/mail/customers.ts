import { actions, data, done, mailActions, type Call } from '../actions'
import { editableCompany, visibleCompany } from '../customers/access'
import { contactsOf, summaries } from '../customers/records'
import { isAt } from '../customers/validity'
import { customerAt, followUp, sourceOf } from './delivery'
import { accounts, emailOf, isDraft, letters, titles, type StoredTitle } from './records'
import { peersOf } from './titles'

/**
 * The mails with a customer, each with the addresses of the people there. A mail that has a follow-up is found even if the
 * address has changed since.
 */
function mailsWith(companyId: number, among: readonly StoredTitle[] = titles.rows) {
  const sources = new Set(summaries.by('companyid', companyId).map(({ uniqueValue }) => uniqueValue))
  const people = contactsOf(companyId)
  /** By mailbox and address. */
  const answers = new Map<string, boolean>()
  function isOfCustomer(address: string, { account_id }: StoredTitle) {
    const key = `${account_id} ${address}`
    // `customerAt` searches all contacts: it is only asked for addresses at this customer's domains.
    if (!answers.has(key))
      answers.set(
        key,
        people.some(isAt(address)) && customerAt(accounts.get(account_id)!, address).customer?.id === companyId,
      )
    return answers.get(key)
  }
  function isFollowedUp(address: string, title: StoredTitle) {
    const source = sourceOf(address, title)
    // Follow-ups of earlier versions don't name the letter.
    return sources.has(source) || sources.has(source.replace(/&letter=.*/, ''))
  }
  return among
    .filter((title) => !isDraft(title))
    .map((title) => {
      const peers = peersOf(title)
      return {
        title,
        addresses: peers.filter((peer) => isOfCustomer(peer, title)),
        hasFollowUp: peers.some((peer) => isFollowedUp(peer, title)),
      }
    })
    .filter(({ addresses, hasFollowUp }) => addresses.length || hasFollowUp)
}

/** Makes follow-ups of the salesperson's mails with the customer that have none yet; gives their number. */
function summarise(call: Call, companyId: unknown) {
  const { id, user_id } = editableCompany(call, companyId)
  const before = summaries.rows.length
  for (const account of accounts.by('user_id', user_id || call.user.id)) {
    for (const { title, addresses, hasFollowUp } of mailsWith(id, titles.by('account_id', account.id)))
      if (!hasFollowUp) followUp(account, emailOf(title.from) === addresses[0] ? 1 : 2, addresses, title)
  }
  return summaries.rows.length - before
}

actions({
  'email/getCompanyAtth'(call) {
    const mails = mailsWith(visibleCompany(call, call.id).id)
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
