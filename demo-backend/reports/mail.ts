import dayjs from 'dayjs'
import type { MailCounts } from '../../src/reports/mail/mail.api'
import { actions, data } from '../actions'
import { peopleInReports } from '../flow/lists/conditions'
import { accounts, emailOf, isDraft, titles, type StoredAccount, type StoredTitle } from '../mail/records'
import type { User } from '../seed/organisation'

/** A mail counts as sent if this mailbox is its sender, also if it was moved to another folder. Drafts don't count. */
function countsOf(account: StoredAccount) {
  const mails = titles.by('account_id', account.id).filter((title) => !isDraft(title))
  const isSent = ({ from }: StoredTitle) => emailOf(from) === account.account.toLowerCase()
  // The last days include today.
  const counts = [1, 2, 7, 30].flatMap((days) => {
    const since = dayjs()
      .startOf('day')
      .subtract(days - 1, 'day')
      .unix()
    const recent = mails.filter(({ mail_date }) => mail_date >= since)
    const sent = recent.filter(isSent).length
    return [[`d${days}r`, recent.length - sent], [`d${days}s`, sent]] // prettier-ignore
  })
  return Object.fromEntries(counts)
}

export const mailCounts = (user: User): MailCounts[] =>
  peopleInReports(user).flatMap(({ id, cname }) =>
    accounts
      .filter(({ user_id }) => user_id === id)
      .map((account) => ({ user_id: id, cname, account: account.account, ...countsOf(account) })),
  )

actions({ 'email/getRSNum': ({ user }) => data(mailCounts(user)) })
