import { t } from '../../i18n'
import { $tmMessage } from '../../util/toast'

/**
 * What a form takes from other records is read again before it is sent. `changes` name what differs since the user saw it;
 * if there are any, he is told, and his next click sends: `if (warnOfChanges('订单刚有修改：{}。…', await renew())) return`.
 */
export function warnOfChanges(text: string, changes: string[]): boolean {
  if (changes.length) $tmMessage(t(text, changes.join(', ')), 'warning', 6000)
  return changes.length > 0
}

/** Renews lines whose goods others take from, too, and names those of which something else is `left` since. */
export function refreshRemaining<Line extends { productCname?: string }>(
  lines: Line[],
  left: (line: Line) => number | string | undefined,
  renew: (line: Line) => void,
): string[] {
  return lines.flatMap((line) => {
    const before = left(line)
    renew(line)
    return left(line) === before ? [] : [`${line.productCname} × ${left(line)}`]
  })
}
