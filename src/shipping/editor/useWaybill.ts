import { computed, ref, shallowRef } from 'vue'
import { $mMessage, $tmMessage, t } from '@/foundation'
import { takenMeanwhile, useBrought, useLines, type Country } from '@/foundation/kit'
import { fieldNames, packed, utils, type Numeric } from '@/foundation/util'
import type { WaybillDetail, WaybillLine } from '../shipping.types'
import {
  getWaitingProducts,
  type FeeEntry,
  type WaitingProduct,
  type WaybillForm,
  type WaybillStart,
} from './editor.api'

type TypedNumbers = 'count' | 'vatrate' | 'rebaterate'
/** A line that is being written; one from the service has its figures too. */
export type EditorLine = Omit<WaybillLine, 'waybillid' | TypedNumbers> &
  Record<TypedNumbers, Numeric> &
  Pick<WaitingProduct, 'offer_number' | 'amount' | 'waybillCount'>

const blank = (): WaybillForm => ({ currencyEname: '', exchangeRate: 0, freight: 0, sysLabel: '' })
const lineTotal = ({ price, count }: EditorLine) => utils.numMul([price, count])
const notShipped = ({ amount, waybillCount }: Pick<WaitingProduct, 'amount' | 'waybillCount'>) =>
  utils.numAddArr([amount, -waybillCount])
/** What no shipment has taken of its order's costs yet. */
const openCosts = ({ saleTotalCost, useTotalCost }: WaitingProduct) =>
  Math.max(0, utils.numAddArr([saleTotalCost, -useTotalCost]))
const isEmpty = (value: unknown) => (value ?? '') === '' || value === 0

/** The shipment that the editor's parts write together. */
export function useWaybill() {
  const waybill = ref(blank())
  const lines = useLines<EditorLine>()
  /** What is taken of the costs of orders that came since the shipment was opened. */
  const fees = ref<FeeEntry[]>([])
  const start = shallowRef<WaybillStart>()
  /** Orders whose share in the costs was stored: nobody knows how much it is. */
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

  const total = computed(() => utils.numAddArr([...lines.rows.map(lineTotal), waybill.value.freight]))
  const linesOf = (offer: number) => lines.rows.filter(({ offer_id }) => offer_id === offer)
  const nameOrders = () => {
    waybill.value.offerCodes = [...new Set(lines.rows.map(({ offer_number }) => offer_number))].join(',')
  }

  /** Whatever else the shipment's costs hold stays. */
  function setFee(fee: FeeEntry, fright: Numeric) {
    waybill.value.freight = utils.numAddArr([waybill.value.freight, fright, -Number(fee.fright)])
    fee.fright = fright
  }

  /** The order lines that have joined since the shipment was opened. */
  let joined: WaitingProduct[] = []
  const { bring, giveWay } = useBrought()

  /**
   * What they say of the head: the first order that names a place or a mark, the last one for the rest. A stored shipment
   * keeps what it has.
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
    const payment = stored && waybill.value.paymentCname ? undefined : paymentOf(last.paymentCname)
    return Object.assign({}, ...places.reverse(), stored ? missing(rest) : rest, payment)
  }

  function takeHead(product: WaitingProduct) {
    joined.push(product)
    bring(waybill.value, headOfOrders)
    const { countryid: id, countryCname } = product
    if (countries.value.some((country) => country.id === id)) return
    countries.value = [...countries.value, { id, countryCname, allName: countryCname }]
    if (!waybill.value.id) waybill.value.countryid = id
  }

  /** What the orders say by now; what was typed since stays. Gives the names of what has changed. */
  function takeHeadAnew(waiting: WaitingProduct[]): string[] {
    const before: Record<string, unknown> = { ...waybill.value }
    joined = joined.map((one) => waiting.find(({ offerProductid }) => offerProductid === one.offerProductid) ?? one)
    giveWay(waybill.value, headOfOrders)
    return Object.entries(waybill.value).flatMap(([field, value]) => {
      const name = fieldNames[field]
      if (!name || value === before[field]) return []
      return field === 'countryid' ? t(name) : `${t(name)} ${value}`
    })
  }

  /** Without products it is a new shipment: what was stored for one customer never becomes another one's. */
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
    choosePayment: (name?: string) => void Object.assign(waybill.value, paymentOf(name)),
    setFee,
    takeRate,
    leaveRate: () => Number(waybill.value.exchangeRate) || takeRate(),

    put({ waybill: stored, productlist }: WaybillDetail) {
      waybill.value = stored
      joined = []
      lines.renew(productlist)
      fees.value = fees.value.filter((fee) => linesOf(fee.offer_id).some(({ id }) => !id))
      charged = productlist.flatMap(({ id, offer_id }) => (id ? [offer_id] : []))
    },

    /** True if the order line has joined the shipment. */
    add(product: WaitingProduct): boolean {
      const { companyid, currencyEname } = waybill.value
      const { offer_id, offerProductid, offer_number: code } = product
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
      const open = openCosts(product)
      const count = notShipped(product)
      const joined = linesOf(offer_id).length
      lines.add({ ...product, count })
      if (!joined) nameOrders()
      if (!fees.value.some((fee) => fee.offer_id === offer_id)) {
        fees.value.push({ offer_id, code, fright: 0 })
        setFee(fees.value.at(-1)!, open)
      }
      $mMessage('成功添加一个产品到出运单')
      return true
    },

    remove(line: EditorLine) {
      lines.remove(line)
      if (!lines.rows.length) return clear()
      const { offer_id, offer_number } = line
      const rest = linesOf(offer_id)
      const fee = fees.value.find((one) => one.offer_id === offer_id)
      if (fee && rest.every(({ id }) => id)) {
        setFee(fee, 0)
        fees.value = fees.value.filter((other) => other !== fee)
      }
      if (rest.length) return
      joined = joined.filter((product) => product.offer_id !== offer_id)
      giveWay(waybill.value, headOfOrders)
      nameOrders()
      if (charged.includes(offer_id) && Number(waybill.value.freight))
        $tmMessage(t('订单{}已移出，请核对费用：其中可能还有它分摊的部分', offer_number), 'warning', 6000)
    },

    /** What the orders of new lines say by now. */
    readOrders() {
      const orders = new Set(lines.rows.flatMap(({ id, offer_number }) => (id ? [] : [offer_number])))
      return [...orders].map((offer_number) => getWaitingProducts({ offer_number }))
    },

    /** Whether colleagues have shipped some of it since, or changed what the orders say: the customer pays by that. */
    async isTaken(answers: ReturnType<typeof getWaitingProducts>[]) {
      const added = lines.rows.filter(({ id }) => !id)
      const changes: string[] = []
      const taken = await takenMeanwhile(added, answers, {
        update(line, waiting) {
          const now = waiting.find(({ offerProductid }) => offerProductid === line.offerProductid)
          if (!now) return void (line.waybillCount = line.amount)
          const { amount, waybillCount, price, unitCname, unitEname, beishu } = now
          if (price !== line.price) changes.push(`${line.productCname} ${t('单价')} ${price}`)
          Object.assign(line, { amount, waybillCount, price, unitCname, unitEname, beishu })
        },
        left: notShipped,
      })
      const waiting = (await Promise.all(answers)).flatMap(({ data }) => data ?? [])
      for (const fee of fees.value) {
        const [before, now] = [joined, waiting].map((all) => all.find(({ offer_id }) => offer_id === fee.offer_id))
        if (!before || !now) continue
        const [was, is, share] = [openCosts(before), openCosts(now), Number(fee.fright)]
        Object.assign(before, { saleTotalCost: now.saleTotalCost, useTotalCost: now.useTotalCost })
        // A smaller share that the user has typed stays.
        if (was === is || (share !== was && share <= is)) continue
        setFee(fee, is)
        changes.push(`${fee.code} ${t('费用')} ${is}`)
      }
      changes.push(...takeHeadAnew(waiting))
      if (changes.length) $tmMessage(t('订单刚有修改：{}。请核对后再次提交', changes.join(', ')), 'warning', 6000)
      return taken || changes.length > 0
    },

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

    /** Ready for the next one. */
    reset() {
      lines.rows = []
      clear()
    },
  }
}
export type WaybillDraft = ReturnType<typeof useWaybill>
