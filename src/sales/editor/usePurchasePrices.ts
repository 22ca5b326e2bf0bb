import type { useLines } from '@/foundation/kit'
import { nameWithCode } from '@/foundation/util'
import { getProducts, type PickedProduct } from '@/products'
import type { EditorLine } from './newLine'

/** Remembers the purchase prices with which products were added to the offer, to find changes before it is submitted. */
export function usePurchasePrices(lines: ReturnType<typeof useLines<EditorLine>>) {
  const known = new WeakMap<object, Pick<PickedProduct, 'purchase' | 'purchaseCurrency'>>()

  return {
    remember: (line: EditorLine, product: PickedProduct) => void known.set(line, product),

    /** Updates the prices that have changed, except for edited ones, and lists them. */
    async update(): Promise<string[]> {
      const added = lines.rows.filter((line) => !line.id && line.purchaseVisible && known.has(line))
      const ids = [...new Set(added.map(({ product_id }) => product_id))]
      const { data } = ids.length ? await getProducts({ ids: ids.join(','), size: ids.length }) : {}
      const updated = added.filter((line) => {
        const before = known.get(line)!
        const now = data?.list.find(({ id }) => id === line.product_id)
        if (!now || (now.purchase === before.purchase && now.purchaseCurrency === before.purchaseCurrency)) return false
        known.set(line, now)
        const isEdited = line.purchase !== before.purchase
        if (!isEdited) Object.assign(line, { purchase: now.purchase, purchaseCurrency: now.purchaseCurrency })
        return !isEdited
      })
      return updated.map((line) => [nameWithCode(line), line.purchaseCurrency, line.purchase].join(' '))
    },
  }
}
