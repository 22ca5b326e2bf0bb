import { t } from '@/foundation'
import { nameWithCode } from '@/foundation/util'
import { copyOffer } from './editor.api'

type Content = NonNullable<Awaited<ReturnType<typeof copyOffer>>['data']>

/** The quantities and prices of an offer's lines and costs, by the name of the product or cost. */
function figuresOf({ offer: { currencyEname }, productlist, costlist }: Content) {
  const entries = [
    ...productlist.map((line) => [
      nameWithCode(line),
      [line.amount, t(line.unitCname), '×', currencyEname, line.price].join(' '),
    ]),
    ...costlist.map(({ cname, salemoney }) => [t(cname), [currencyEname, salemoney].join(' ')]),
  ]
  const figures = new Map<string, string[]>()
  for (const [name, text] of entries) figures.set(name, [...(figures.get(name) ?? []), text].sort())
  return figures
}

/** Remembers the offer that the new one was copied from, to find changes in it: the customer may know the new prices. */
export function useCopiedOffer() {
  let copied: { id: number; figures: ReturnType<typeof figuresOf> } | undefined

  return {
    remember: (id: number, content: Content) => void (copied = { id, figures: figuresOf(content) }),
    forget: () => void (copied = undefined),

    /** Lists what has changed since this was last asked. */
    async changes(): Promise<string[]> {
      if (!copied) return []
      const { id, figures: before } = copied
      const { data } = await copyOffer(id)
      // Without data, the offer was deleted; the service has told the user.
      const now = data ? figuresOf(data) : new Map<string, string[]>()
      copied = data && { id, figures: now }
      return [...new Set([...before.keys(), ...now.keys()])].flatMap((name) => {
        const [former, changed] = [before, now].map((figures) => figures.get(name)?.join(' + ') ?? '—')
        return former === changed ? [] : [`${name} ${former} → ${changed}`]
      })
    },
  }
}
