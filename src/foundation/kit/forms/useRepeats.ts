import { toRaw } from 'vue'
import { isZh, t } from '../../i18n'
import { confirmed } from './useSubmit'

interface Options<Line> {
  /** What must not be stored twice unseen, always in this order. */
  amounts: (line: Line) => unknown[]
  /** What the question calls a line. */
  name: (line: Line) => string
}

/**
 * Lines that stay for the next record may say again what was meant for the last one: call `meant()` when that is done
 * with, and `if (!(await confirmRepeat())) return` before the next one is stored.
 */
export function useRepeats<Line extends object>(lines: () => readonly Line[], { amounts, name }: Options<Line>) {
  let former = new Map<object, unknown[]>()
  return {
    meant: () => void (former = new Map(lines().map((line) => [toRaw(line), amounts(line)]))),
    async confirmRepeat(): Promise<boolean> {
      const texts = lines().flatMap((line) => {
        const before = former.get(toRaw(line))
        const repeated = amounts(line).filter((amount, index) => amount && amount === before?.[index])
        return repeated.length ? `${name(line)} ${repeated.join(' + ')}` : []
      })
      const list = texts.join(isZh ? '、' : ', ')
      return !list || confirmed(t('下列金额是为上一笔输入的，尚未改动：{}。确定仍要提交吗？', list))
    },
  }
}
