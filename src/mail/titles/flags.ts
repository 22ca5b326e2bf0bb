/*
 * Reads and changes a mail's flags, kept in `tag` as comma-separated text, where null means none;
 * `setFlag` alters the title it is given.
 */
import type { MailTitle } from '../mail.types'

export type Flag = 'Seen' | 'Answered' | 'star'

const flagsOf = ({ tag }: Pick<MailTitle, 'tag'>) => (tag ?? '').split(',').filter(Boolean)

export const hasFlag = (title: Pick<MailTitle, 'tag'>, flag: Flag) => flagsOf(title).includes(flag)

/** True when this changes anything. */
export function setFlag(title: Pick<MailTitle, 'tag'>, flag: Flag, add: boolean): boolean {
  if (hasFlag(title, flag) === add) return false
  // "Unseen" contradicts "Seen" and goes with it: adding "Seen" to "Unseen,star" gives
  // "star,Seen".
  const others = flagsOf(title).filter((other) => other !== flag && !(flag === 'Seen' && other === 'Unseen'))
  title.tag = [...others, ...(add ? [flag] : [])].join(',')
  return true
}
