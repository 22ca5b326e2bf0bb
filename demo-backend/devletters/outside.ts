/*
 * Shows delivered letters the way their recipients outside the service see them. A list of the
 * newest ones links by message id to a page that builds the full letter from the same records.
 */
import { pages, refuse } from '../actions'
import { withFileAddresses } from '../files'
import { accounts } from '../mail/records'
import { html, letterPage, outside } from '../outside'
import { textIn } from '../texts'
import { devlogs, tasks } from './records'
import { letterOf, outgoingHtml } from './sending'

const shownLetters = 12

/** The newest letters to addresses without a mailbox in the demo service, for `/outside`. */
outside('信箱', ({ language }) => {
  const ownAddresses = new Set(accounts.rows.map(({ account }) => account))
  const arrived = devlogs.filter(({ sent_status, to }) => sent_status === '发送成功' && !ownAddresses.has(to))
  // Letters without a time of claiming count as 0 and come last.
  const newest = arrived.toSorted((one, other) => (other.claimed ?? 0) - (one.claimed ?? 0)).slice(0, shownLetters)
  return newest.length
    ? html`${newest.map(
        ({ message_id, to, subject, gmt_send }) =>
          html`<p>
            <a href="/outside/letter?letter=${message_id}" target="_blank">${subject}</a><br />
            <small>${to} · ${gmt_send}</small>
          </p>`,
      )}`
    : html`<p>${textIn(language, '还没有邮件')}</p>`
})

pages({
  'outside/letter'({ args, origin }) {
    const letter = letterOf(args.letter) ?? refuse('记录不存在或已被删除')
    // The task is sure to exist, because deleting a task removes its letters first.
    const content = withFileAddresses(outgoingHtml(letter, tasks.get(letter.task_id)!), origin)
    return letterPage(letter.subject, letter.from, [letter.to], content)
  },
})
