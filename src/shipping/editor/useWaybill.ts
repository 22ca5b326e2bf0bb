import { computed, ref, shallowRef } from 'vue'
import { $mMessage, $tmMessage, t } from '@/foundation'
import { refreshRemaining, useAutofill, useLines, type Country } from '@/foundation/kit'
import { fieldNames, formatNumber, nameWithCode, packed, utils, type Numeric } from '@/foundation/util'
import type { WaybillDetail, WaybillLine } from '../shipping.types'
import { getWaitingProducts, type WaitingProduct, type WaybillForm, type WaybillStart } from './editor.api'
import { openCosts, useCostShares } from './useCostShares'

type TypedNumbers = 'count' | 'vatrate' | 'rebaterate'
/** A line in the editor. */
export type EditorLine = Omit<WaybillLine, 'waybillid' | TypedNumbers> &
  Record<TypedNumbers, Numeric> &
  Pick<WaitingProduct, 'offer_number' | 'amount' | 'waybillCount'> & {
    /** The order's costs that no shipment had charged when the line was added. */
    weifenpeifeiyong?: number
    /** For a stored line: the quantity of the order line that is on other shipments. */
    elsewhere?: number
  }

const blank = (): WaybillForm => ({ currencyEname: '', exchangeRate: 0, freight: 0, sysLabel: '' })
const lineTotal = ({ price, count }: EditorLine) => utils.numMul([price, count])
const notShipped = ({ amount, waybillCount }: Pick<WaitingProduct, 'amount' | 'waybillCount'>) =>
  utils.numAddArr([amount, -waybillCount])
/** Names a line if the shipments now have more of the product than was ordered. */
function overplanned(line: EditorLine): string[] {
  const { id, offer_number, amount, waybillCount, elsewhere } = line
  const planned = utils.numAddArr([id ? elsewhere : waybillCount, line.count])
  return planned - Math.max(amount, waybillCount) > 0.001
    ? [t('{} {}：订购{}，共安排出运{}', offer_number, nameWithCode(line), formatNumber(amount), formatNumber(planned))]
    : []
}
const isEmpty = (value: unknown) => (value ?? '') === '' || value === 0

/** The shipment in the editor, shared by the editor's components. */
export function useWaybill() {
  const waybill = ref(blank())
  const lines = useLines<EditorLine>()
  const shares = useCostShares(waybill)
  const { fees, setFee } = shares
  const start = shallowRef<WaybillStart>()
  /** Ids of orders that had a share in the stored costs. The service doesn't send how much. */
  let charged: number[] = []
  const countries = shallowRef<Pick<Country, 'id' | 'countryCname' | 'allName'>[]>([])

  const missing = (fields: WaybillForm) =>
    Object.fromEntries(
      Object.entries(fields).filter(
        ([name, value]) => isEmpty(waybill.value[name as keyof WaybillForm]) && !isEmpty(value),
      ),
    )

  const rateOf = (currency?: string) => start.value!.currencylist.find(({ ename }) => ename === currency)?.exchangeRate
  const takeRate = () => void (waybill.value.exchangeRate = rateOf(waybill.value.currencyEname))

  function paymentOf(name?: string) {
    const payment = start.value!.paymentList.find(({ cname }) => cname === name)
    if (!payment) return
    const { cname: paymentCname, ename: paymentEname, desc: paymentDetail, payday } = payment
    return { paymentCname, paymentEname, paymentDetail, payday }
  }

  /** The days and the text that were agreed for the order; those of its payment method only where it has none. */
  function termsOf({ paymentCname, payday, paymentDetail }: WaitingProduct) {
    const payment = paymentOf(paymentCname)
    return {
      ...payment,
      payday: payday ?? payment?.payday,
      paymentDetail: paymentDetail || payment?.paymentDetail,
    }
  }

  const total = computed(() => utils.numAddArr([...lines.rows.map(lineTotal), waybill.value.freight]))
  const linesOf = (offer: number) => lines.rows.filter(({ offer_id }) => offer_id === offer)
  const nameOrders = () => {
    waybill.value.offerCodes = [...new Set(lines.rows.map(({ offer_number }) => offer_number))].join(',')
  }

  /** Order lines that were added in the editor. */
  let joined: WaitingProduct[] = []
  const { autofill, fallBackTo } = useAutofill()

  /**
   * Fields of the head that the added orders fill in. Places and marks come from the first order that has them, the other
   * fields from the last order. A stored shipment keeps its own.
   */
  function headOfOrders(): WaybillForm {
    const last = joined.at(-1)
    if (!last) return {} as WaybillForm
    const stored = !!waybill.value.id
    const places = joined.map(({ countryid, startPlace, endPlace, paymentDetail, deliveryAddress, ...line }) => {
      const { priceTerm, market, mark } = line
      return missing({ countryid, startPlace, endPlace, paymentDetail, deliveryAddress, priceTerm, market, mark })
    })
    const { companyid, companyName, currencyEname, offerUserid, market } = last
    const rate = rateOf(currencyEname)
    const rest: WaybillForm = {
      companyid,
      companyName,
      currencyEname,
      offerUserid,
      ...(rate && { exchangeRate: rate }),
      tradeTerms: last.priceTerm,
      transport: last.transportWay,
      waybillCode2: last.offerCode2,
      remark: last.offerRemark,
      needDeclaration: market === '出口' ? '是' : '否',
    }
    const payment = stored && waybill.value.paymentCname ? undefined : termsOf(last)
    return Object.assign({}, ...places.reverse(), stored ? missing(rest) : rest, payment)
  }

  function takeHead(product: WaitingProduct) {
    joined.push(product)
    autofill(waybill.value, headOfOrders)
    const { countryid: id, countryCname } = product
    if (countries.value.some((country) => country.id === id)) return
    countries.value = [...countries.value, { id, countryCname, allName: countryCname }]
    if (!waybill.value.id) waybill.value.countryid = id
  }

  /** Fills the head in again from the current orders, except fields that the user has changed. Returns what has changed. */
  function takeHeadAnew(waiting: WaitingProduct[]): string[] {
    const before: Record<string, unknown> = { ...waybill.value }
    joined = joined.map((one) => waiting.find(({ offerProductid }) => offerProductid === one.offerProductid) ?? one)
    fallBackTo(waybill.value, headOfOrders)
    return Object.entries(waybill.value).flatMap(([field, value]) => {
      const name = fieldNames[field]
      if (!name || value === before[field]) return []
      return field === 'countryid' ? t(name) : `${t(name)} ${value}`
    })
  }

  /** Empties a shipment without products, so that nothing of its customer stays for the next one. */
  function clear() {
    waybill.value = blank()
    fees.value = []
    charged = []
    joined = []
  }

  return {
    waybill,
    lines,
    fees,
    start,
    countries,
    total,
    /** Fills in what an added order has agreed with this method, else what is usual for it. */
    choosePayment(name?: string) {
      const order = joined.findLast(({ paymentCname }) => paymentCname === name)
      Object.assign(waybill.value, order ? termsOf(order) : paymentOf(name))
    },
    setFee,
    takeRate,
    leaveRate: () => Number(waybill.value.exchangeRate) || takeRate(),

    put({ waybill: stored, productlist }: WaybillDetail) {
      waybill.value = stored
      joined = []
      lines.takeStored(productlist)
      fees.value = fees.value.filter((fee) => linesOf(fee.offer_id).some(({ id }) => !id))
      charged = productlist.flatMap(({ id, offer_id }) => (id ? [offer_id] : []))
    },

    /** Adds an order line; false if it can't be on this shipment. */
    add(product: WaitingProduct): boolean {
      const { companyid, currencyEname } = waybill.value
      const { offer_id, offerProductid } = product
      const refused =
        companyid && companyid !== product.companyid
          ? '一个出运单必须是同一个订单客户'
          : currencyEname && currencyEname !== product.currencyEname
            ? '一个出运单必须是同一个币种'
            : lines.rows.some((line) => line.offerProductid === offerProductid)
              ? '已添加同一个订单产品'
              : ''
      if (refused) {
        $mMessage(refused, 'error')
        return false
      }
      takeHead(product)
      const isKnown = linesOf(offer_id).length > 0
      lines.add({ ...product, weifenpeifeiyong: openCosts(product), count: notShipped(product) })
      if (!isKnown) nameOrders()
      shares.join(product)
      $mMessage('成功添加一个产品到出运单')
      return true
    },

    remove(line: EditorLine) {
      lines.remove(line)
      if (!lines.rows.length) return clear()
      const { offer_id, offer_number } = line
      const rest = linesOf(offer_id)
      if (rest.every(({ id }) => id)) shares.leave(offer_id)
      if (rest.length) return
      joined = joined.filter((product) => product.offer_id !== offer_id)
      fallBackTo(waybill.value, headOfOrders)
      nameOrders()
      if (charged.includes(offer_id) && Number(waybill.value.freight))
        $tmMessage(t('订单{}已移出，请核对费用：其中可能还有它分摊的部分', offer_number), 'warning', 6000)
    },

    /** Reads the orders of new lines again, as their prices count. Returns what has changed. */
    async renewFromOrders(): Promise<string[]> {
      const added = lines.rows.filter(({ id }) => !id)
      const orders = [...new Set(added.map(({ offer_number }) => offer_number))]
      const answers = await Promise.all(orders.map((offer_number) => getWaitingProducts({ offer_number })))
      if (answers.some(({ ok }) => !ok)) return []
      const waiting = answers.flatMap(({ data }) => data ?? [])
      const prices: string[] = []
      const left = refreshRemaining(added, notShipped, (line) => {
        const now = waiting.find(({ offerProductid }) => offerProductid === line.offerProductid)
        if (!now) return void (line.waybillCount = line.amount)
        const { amount, waybillCount, price, unitCname, unitEname, beishu } = now
        if (price !== line.price) prices.push(`${nameWithCode(line)} ${t('单价')} ${price}`)
        Object.assign(line, { amount, waybillCount, price, unitCname, unitEname, beishu })
      })
      const costs = shares.renew(joined, waiting)
      return [...left.map((one) => `${t('剩余')} ${one}`), ...prices, ...costs, ...takeHeadAnew(waiting)]
    },

    /** Products of which the shipments have more than was ordered. */
    overplanned: () => lines.rows.flatMap(overplanned),

    /** The head and the lines as the service stores them. */
    sent() {
      const country = countries.value.find(({ id }) => id === waybill.value.countryid)
      const form = {
        ...waybill.value,
        ...(country && { countryName: country.countryCname }),
        freight: waybill.value.freight || 0,
        totalPrice: total.value,
      }
      const list = lines.rows.map((line) => ({
        ...line,
        fenxiangzongjia: lineTotal(line),
        fenxiangtiji: packed(line, line.count).volume,
      }))
      return [form, list] as const
    },

    /** Empties the editor for the next shipment. */
    reset() {
      lines.rows = []
      clear()
    },
  }
}
export type WaybillDraft = ReturnType<typeof useWaybill>
