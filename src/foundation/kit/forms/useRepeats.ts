import { toRaw } from 'vue'
import { isZh, t } from '../../i18n'
import { confirmed } from './useSubmit'

interface Options<Line> {
  /** The amounts of a line that must not be stored twice by mistake, always in the same order. */
  amounts: (line: Line) => unknown[]
  /** The line's name in the question. */
  name: (line: Line) => string
}

/**
 * If a form keeps its lines for the next record, amounts may still be those of the last one. Call `meant()` when a record was stored,
 * and `if (!(await confirmRepeat())) return` before the next one is: it asks about unchanged amounts.
 */
export function useRepeats<Line extends object>(lines: () => readonly Line[], { amounts, name }: Options<Line>) {
  let lastAmounts = new Map<object, unknown[]>()
  return {
    meant: () => void (lastAmounts = new Map(lines().map((line) => [toRaw(line), amounts(line)]))),
    async confirmRepeat(): Promise<boolean> {
      const texts = lines().flatMap((line) => {
        const before = lastAmounts.get(toRaw(line))
        const repeated = amounts(line).filter((amount, index) => amount && amount === before?.[index])
        return repeated.length ? `${name(line)} ${repeated.join(' + ')}` : []
      })
      const list = texts.join(isZh ? '、' : ', ')
      return !list || confirmed(t('下列金额是为上一笔输入的，尚未改动：{}。确定仍要提交吗？', list))
    },
  }
}
