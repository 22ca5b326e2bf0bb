/*
 * Fetches price ranges for the lines of an offer and writes prices into them: one end of a range,
 * or an earlier deal's price after conversion. Ranges are kept under the values they were asked
 * for, so a change to one of these hides the range. A price that was taken is remembered with the
 * function that produced it, and a change of unit runs this function again. An answer that arrives
 * late is dropped if the line's price has changed in the meantime.
 */
import { reactive, type Ref } from 'vue'
import { $mMessage } from '@/foundation'
import { toastOnError, useReadsBeforeSubmit, type useLines } from '@/foundation/kit'
import type { OfferKind } from '@/foundation/util'
import {
  getRecommendedPrice,
  getRecommendedPrices,
  type EarlierSale,
  type OfferForm,
  type OfferStart,
  type PriceRange,
} from './editor.api'
import type { EditorLine } from './newLine'
import { earlierPrice } from './offerLine'

/** Gives a price for the line's unit, in the offer's currency. */
type Source = (line: EditorLine) => number | undefined | Promise<number | undefined>

/** Recommended and earlier prices, which the user takes into the lines of an offer by a click. */
export function useLinePrices(
  type: OfferKind,
  offer: Ref<OfferForm>,
  lines: ReturnType<typeof useLines<EditorLine>>,
  start: Ref<OfferStart | undefined>,
) {
  // ---- Recommended prices
  /** By the values that they depend on: a line with other values has no recommended price. */
  const ranges = reactive(new Map<string, PriceRange>())
  // Number makes a typed "100" and a stored 100 give the same key.
  const basis = ({ product_id, amount, beishu }: EditorLine) => {
    const { currencyEname, exchange_rate, market } = offer.value
    return [product_id, Number(amount), beishu, currencyEname, Number(exchange_rate), market].join()
  }
  const rangeFor = (line: EditorLine) => ranges.get(basis(line))
  const priceQuery = () => ({
    offerExchangeRate: offer.value.exchange_rate,
    offerType: type,
    offerCurrencyEname: offer.value.currencyEname,
    market: offer.value.market,
  })

  async function ask(line: EditorLine) {
    const { product_id, amount, beishu } = line
    // Built before the request: the line may change while it runs, and the answer belongs to the
    // values that were sent.
    const key = basis(line)
    if (!amount) return
    const { data } = await getRecommendedPrice({ ...priceQuery(), productid: product_id!, amount, beishu })
    if (data) ranges.set(key, data)
    return data
  }

  // ---- Taking prices
  /** Where prices were taken from, by product, unit and price: if the line's unit changes, the price follows. */
  const sources = new Map<string, Source>()
  // Holds no line id, so lines that get new ids when stored still find their source. An edited
  // price finds none, as "3,1,1.67" becomes "3,1,1.8".
  const sourceKey = ({ product_id, beishu, price }: EditorLine) => [product_id, beishu, Number(price)].join()
  const readBeforeSubmit = useReadsBeforeSubmit()

  async function take(line: EditorLine, source: Source): Promise<void> {
    const { price: before, beishu } = line
    const price = await toastOnError(readBeforeSubmit(line, source(line)))
    // Without a result, or if the price was edited during the wait, the line keeps what it has.
    if (!price || line.price !== before) return
    // Another unit was chosen meanwhile.
    if (line.beishu !== beishu) return take(line, source)
    line.price = price
    // Must follow the assignment above, as the new price is part of the key.
    sources.set(sourceKey(line), source)
  }

  function takeDeal(line: EditorLine, deal: EditorLine) {
    if (!Number(offer.value.exchange_rate)) return $mMessage('请先选择币种', 'warning')
    // Only beishu is read from the line when the source runs; the deal's own unit and currency
    // stay fixed.
    void take(line, ({ beishu }) => earlierPrice({ ...deal, beishu }, offer.value))
  }

  return {
    /** The range of a line's recommended prices, such as "12.5-14"; empty if they weren't asked for. */
    recommended(line: EditorLine) {
      const range = rangeFor(line)
      return range ? `${range.price_low}-${range.price_high}` : ''
    },

    async askPrice(line: EditorLine) {
      if (!line.amount) return $mMessage('请输入数量', 'warning')
      if (!Number(offer.value.exchange_rate)) return $mMessage('请先选择币种', 'warning')
      await toastOnError(ask(line))
    },

    async askPrices() {
      // Has an entry for every row, even those without an amount, because the index sent below
      // counts rows.
      const keys = lines.rows.map(basis)
      const productlist = lines.rows.flatMap(({ amount, product_id, beishu }, index) =>
        amount ? [{ amount, product_id, beishu, index }] : [],
      )
      if (!productlist.length) return $mMessage('请选择产品或者输入产品数量', 'warning')
      const { data = [] } = await getRecommendedPrices({ ...priceQuery(), productlist })
      for (const { index, ...range } of data) if (keys[index]) ranges.set(keys[index], range)
    },

    takeRecommended(end: keyof PriceRange) {
      const known = lines.rows.filter(rangeFor)
      if (!known.length) return $mMessage('请先获取推荐价格', 'warning')
      // At the click the range is known. When the source runs again for another unit, it may have
      // to be asked for first.
      for (const line of known) void take(line, async (line) => (rangeFor(line) ?? (await ask(line)))?.[end])
    },

    // The copy keeps this deal as the source, even if the line's last deal is read again later.
    takeLast: (line: EditorLine) => takeDeal(line, { ...line }),

    takeEarlier(line: EditorLine, { price, currency, unitCname }: EarlierSale) {
      const rate = start.value!.currencylist.find(({ ename }) => ename === currency)?.exchangeRate
      const unit = unitCname === line.unitCname ? line : line.unitlist?.find(({ cname }) => cname === unitCname)
      // A sale in the offer's own currency needs no rate, since earlierPrice then converts only
      // the unit.
      if (!unit || (!rate && currency !== offer.value.currencyEname))
        return $mMessage('此价格的单位或币种已停用，无法换算', 'warning')
      takeDeal(line, {
        lastDealPrice: price,
        lastDealCurrency: currency,
        lastDealExchange: rate,
        lastDealBeishu: unit.beishu,
      })
    },

    changeUnit(line: EditorLine, name: string) {
      // Looked up before the unit changes, as the key contains the old beishu.
      const source = sources.get(sourceKey(line))
      const { ename, beishu } = line.unitlist!.find(({ cname }) => cname === name)!
      Object.assign(line, { unitCname: name, unitEname: ename, beishu })
      if (!source) return
      // The old price doesn't hold for the new unit. If another unit is chosen while this is
      // empty, no source is found, and the take() that is already waiting asks again for the
      // latest unit.
      line.price = undefined
      void take(line, source)
    },
  }
}
