import { t } from '../../i18n'
import { nameWithCode } from '../../util/nameWithCode'
import { $tmMessage } from '../../util/toast'

/**
 * Before a form is sent, data from other records is read again. `changes` name what has changed since the user saw it: he is told, and
 * only his next click sends the form: `if (warnOfChanges('订单刚有修改：{}。…', await readAgain())) return`.
 */
export function warnOfChanges(text: string, changes: string[]): boolean {
  if (changes.length) $tmMessage(t(text, changes.join(', ')), 'warning', 6000)
  return changes.length > 0
}

/** Refreshes lines of goods that others take from, too, and names those whose remaining quantity (`left`) has changed. */
export function refreshRemaining<Line extends { productCname?: string; materialCode?: string }>(
  lines: Line[],
  left: (line: Line) => number | string | undefined,
  refresh: (line: Line) => void,
): string[] {
  return lines.flatMap((line) => {
    const before = left(line)
    refresh(line)
    return left(line) === before ? [] : [`${nameWithCode(line)} × ${left(line)}`]
  })
}
