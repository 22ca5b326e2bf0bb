import { t } from '../../i18n'
import type { Answer } from '../../server/reply'
import { $tmMessage } from '../../util/toast'

interface Options<Line, Waiting> {
  /** Puts into a line what is known now; one that waits no longer isn't among these. */
  update: (line: Line, waiting: Waiting[]) => void
  /** What a line says is left; with its unit, if that can change too. */
  left: (line: Line) => number | string | undefined
}

/**
 * Nobody buys, ships or delivers unseen what a colleague has taken since: before such lines are stored, `answers` say what
 * still waits. True: less or more is left than they said, and the user has been told.
 */
export async function takenMeanwhile<Line extends { productCname?: string }, Waiting>(
  lines: Line[],
  answers: Promise<Answer<Waiting[]>>[],
  { update, left }: Options<Line, Waiting>,
): Promise<boolean> {
  const replies = await Promise.all(answers)
  if (replies.some(({ ok }) => !ok)) return false
  const waiting = replies.flatMap(({ data }) => data ?? [])
  const changed = lines.filter((line) => {
    const before = left(line)
    update(line, waiting)
    return left(line) !== before
  })
  const rest = changed.map((line) => `${line.productCname} × ${left(line)}`).join(', ')
  if (rest) $tmMessage(t('剩余数量刚有变化：{}。请核对数量后再次提交', rest), 'warning', 6000)
  return !!rest
}
