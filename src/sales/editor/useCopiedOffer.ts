import { t } from '@/foundation'
import { nameWithCode } from '@/foundation/util'
import { copyOffer } from './editor.api'

type Content = NonNullable<Awaited<ReturnType<typeof copyOffer>>['data']>

/** The lines and costs of an offer as texts. */
const textsOf = ({ offer: { currencyEname }, productlist, costlist }: Content) => [
  ...productlist.map((line) =>
    [nameWithCode(line), '×', line.amount, t(line.unitCname), currencyEname, line.price].join(' '),
  ),
  ...costlist.map(({ cname, salemoney }) => [t(cname), currencyEname, salemoney].join(' ')),
]

/** Remembers the offer that the new one was copied from, to find changes in it: the customer may know the new prices. */
export function useCopiedOffer() {
  let copied: { id: number; texts: string[] } | undefined

  return {
    remember: (id: number, content: Content) => void (copied = { id, texts: textsOf(content) }),
    forget: () => void (copied = undefined),

    /** Lists what has changed since this was last asked. */
    async changes(): Promise<string[]> {
      if (!copied) return []
      const { id, texts: before } = copied
      const { data } = await copyOffer(id)
      // Without data, the offer was deleted; the service has told the user.
      const now = data ? textsOf(data) : []
      copied = data && { id, texts: now }
      const only = (texts: string[], others: string[]) =>
        texts.filter((text) => !others.includes(text)).join(', ') || '—'
      const change = `${only(before, now)} → ${only(now, before)}`
      return change === '— → —' && now.length === before.length ? [] : [change]
    },
  }
}
