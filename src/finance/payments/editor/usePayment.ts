import { computed, ref, shallowRef, watch } from 'vue'
import { $mMessage, t } from '@/foundation'
import { useLines, type UploadResult } from '@/foundation/kit'
import {
  colon,
  formatMoney,
  formatTotal,
  isPendingOrApproved,
  largestSum,
  leftOf,
  payable,
  requestedSums,
  type PaymentSums,
  utils,
} from '@/foundation/util'
import { getPurchases, type PurchaseRow, type SupplierRow } from '@/purchasing'
import type { OfferRow } from '@/sales'
import type { WaybillRow } from '@/shipping'
import type { PaymentTargetType } from '../../finance.types'
import { useLinkedDocuments } from '../../useLinkedDocuments'
import { kinds } from '../documents'
import type { PaymentDetail, PaymentForm, PaymentItem, PaymentStart } from '../payments.api'
import { usePayee } from './usePayee'
import { useProposals } from './useProposals'

/** The payment request that the editor's parts write together. */
export function usePayment() {
  const start = shallowRef<PaymentStart>()
  const request = ref<PaymentForm>({})
  const items = useLines<PaymentItem>()
  const files = ref<UploadResult[]>([])
  const approveUserid = ref<number>()

  // ---- What it pays for
  const sums = shallowRef<PaymentSums>({})
  watch(
    () => items.rows.map(({ targetType, money }) => targetType + money).join(),
    () => {
      if (!items.rows.length) return
      const types = Object.keys(kinds) as PaymentTargetType[]
      const sumOf = (type: PaymentTargetType) =>
        utils.numAddArr(items.rows, ({ targetType, money }) => (targetType === type ? money : 0))
      sums.value = Object.fromEntries(types.map((type) => [type, sumOf(type)]))
      request.value.money = largestSum(sums.value)
    },
    { flush: 'sync' },
  )
  const leftOut = computed(() => {
    const asked = requestedSums(request.value.money, sums.value)
    const missing = (type: PaymentTargetType) => leftOf(sums.value[type], asked[type])
    const types = items.rows.length ? (Object.keys(sums.value) as PaymentTargetType[]) : []
    return types.filter(missing).map((type) => `${t(type)} ${formatMoney(missing(type))}`)
  })

  const proposals = useProposals(request, items)

  const costs = (currency: string, expected = 0, requested = 0) =>
    t('预收费用:{} {}，已申请付款:{}', currency, expected, requested)
  const linked = useLinkedDocuments<PaymentItem>({
    lines: items,
    order: ({ id: targetid, offer_number: targetCode, currencyEname, saleTotalCost, payMoney }: OfferRow) => ({
      targetid,
      targetType: '订单',
      targetCode,
      digest: costs(currencyEname, saleTotalCost, payMoney),
    }),
    waybill: ({ id: targetid, waybillCode: targetCode, currency, freight, payMoney }: WaybillRow) => ({
      targetid,
      targetType: '出运单',
      targetCode,
      digest: costs(currency, freight, payMoney),
    }),
    orders: { user_role: 'creandmer', showPayMoney: 1 },
    waybills: { showPayMoney: 1 },
  })
  const twice = (type: PaymentTargetType) => $mMessage(t('关联项已存在相关') + t(type), 'warning')

  const has = (type: PaymentTargetType, id: number) =>
    items.rows.some(({ targetType, targetid }) => targetType === type && targetid === id)

  const digestOf = ({ currency, totalPrice, comeMoney = 0, payMoney = 0 }: PurchaseRow) =>
    [
      `${t('总金额')}${colon}${currency} ${payable(totalPrice)}`,
      `${t('已发货或入库')}${colon}${comeMoney}`,
      `${t('已申请付款')}${colon}${payMoney}`,
      `${t('剩余未付')}${colon}${utils.numAdd(payable(totalPrice), -payMoney)}`,
    ].join('; ')
  /** How much had been requested for each purchase order when the user last saw it. */
  const requested = new Map<number, number>()

  // ---- Who is paid
  const payee = usePayee(request)
  let currencyChosen = false
  /** The payee was filled in from a purchase order, not chosen by the user. */
  let payeeProposed = false
  function choosePayee(supplier: Partial<Pick<SupplierRow, 'id' | 'companyName'>>) {
    payeeProposed = false
    return payee.choose(supplier)
  }
  /** A typed payee, who is no supplier, doesn't keep the account of the former one. A typed account stays. */
  const typePayee = (companyName: string) => payee.account.value && void choosePayee({ companyName })

  let leader: number | undefined
  /** Takes currency and payee from the first purchase order, unless the user has chosen them. */
  function follow() {
    const first = items.rows.map(proposals.purchaseOf).find(Boolean)
    if (first?.id === leader) return
    leader = first?.id
    if (!currencyChosen)
      Object.assign(request.value, {
        currency: first?.currency ?? start.value!.orgset.basicCurrency,
        exchangeRate: first?.exchangeRate ?? 1,
      })
    if (!payeeProposed && (!first || request.value.supplierid)) return
    if (!first || first.supplierid !== request.value.supplierid)
      void choosePayee({ id: first?.supplierid, companyName: first?.supplierCompanyName ?? '' })
    payeeProposed = !!first
  }
  // The first purchase order fills in currency and payee: when it is removed, the next one does.
  watch(() => items.rows.length, follow)

  const rateOf = (code?: string) => start.value!.currencylist.find(({ ename }) => ename === code)?.exchangeRate

  function clear() {
    payee.clear()
    // Before the currency changes: that would propose the items' amounts again.
    items.rows = []
    request.value = { currency: start.value!.orgset.basicCurrency, exchangeRate: 1 }
    files.value = []
    sums.value = {}
    currencyChosen = false
    payeeProposed = false
    leader = undefined
    requested.clear()
  }

  return {
    start,
    request,
    items,
    files,
    approveUserid,
    sums,
    /** Sums of items that the total doesn't cover, as it was typed or is the largest of these sums. */
    leftOut,
    accounts: payee.accounts,
    account: payee.account,
    choosePayee,
    typePayee,
    chooseAccount: payee.chooseAccount,
    renewAccount: payee.renewAccount,
    clear,

    begin(lists: PaymentStart) {
      start.value = lists
      approveUserid.value = lists.approveUserid || undefined
      clear()
    },

    /** Shows a stored request with its total; but if the total was the sum of the items so far, it stays so. */
    put({ form, targetlist }: PaymentDetail, countAsSaved?: (change: () => void) => void) {
      const summed = items.rows.length > 0 && Number(request.value.money) === largestSum(sums.value)
      items.rows = targetlist
      request.value = summed ? { ...form, money: largestSum(sums.value) } : form
      currencyChosen = true
      payeeProposed = false
      leader = undefined
      void payee.read(countAsSaved)
    },

    chooseCurrency(code: string) {
      currencyChosen = true
      Object.assign(request.value, { currency: code, exchangeRate: rateOf(code) })
    },
    leaveRate() {
      if (!Number(request.value.exchangeRate)) request.value.exchangeRate = rateOf(request.value.currency)
    },
    /** `rebased`: the base currency has changed, so the rates of the chosen purchase orders are converted. */
    takeLists(lists: PaymentStart, rebased: boolean) {
      const { id, currency } = request.value
      const before = rateOf(currency)
      start.value = lists
      const rate = rateOf(currency)
      if (!rebased || id || !before || !rate) return
      proposals.rebase((own) => utils.numDiv(utils.numMul([own, rate]), before, 8))
      request.value.exchangeRate = rate
    },

    pickOrder: (order: OfferRow) => linked.pickOrder(order) || twice('订单'),
    pickWaybill: (waybill: WaybillRow) => linked.pickWaybill(waybill) || twice('出运单'),

    pickPurchase(picked: PurchaseRow) {
      const purchase = { ...picked, exchangeRate: picked.exchangeRate ?? rateOf(picked.currency) }
      const { id, purchaseCode, currency, payMoney, supplierid, supplierCompanyName } = purchase
      if (has('采购单', id)) return twice('采购单')
      const document = { targetid: id, targetType: '采购单', targetCode: purchaseCode } as const
      const supplier = { supplierid, supplierCompanyName }
      const money = proposals.amountFor(purchase)
      proposals.keep(
        items.add({ ...document, ...supplier, money, digest: digestOf(purchase), currency }),
        purchase,
        money,
      )
      requested.set(id, Number(payMoney))
      follow()
    },

    /** Reads the documents again, and names those whose costs or payment requests have changed. */
    async renewDocuments(): Promise<string[]> {
      // Items of refused and returned requests don't count as requested.
      const asks = isPendingOrApproved(request.value.approveState!)
      const added = items.rows.filter(({ id, targetType }) => targetType === '采购单' && !(asks && id))
      const ids = added.map(({ targetid }) => targetid).join(',')
      const page = { index: 1, size: added.length }
      const charged = items.rows.filter(({ id, targetType }) => !id && ['订单', '出运单'].includes(targetType))
      const [{ data }, ...documents] = await Promise.all([
        ids ? getPurchases({ ids, ...page, showPayDigest: 1, showComeMoney: 1 }) : { data: undefined },
        ...charged.map(linked.readAgain),
      ])
      const changes: string[] = []
      for (const item of added) {
        const purchase = data?.list.find(({ id }) => id === item.targetid)
        if (!purchase) continue
        const { id, purchaseCode, currency, totalPrice } = purchase
        const payMoney = Number(purchase.payMoney)
        // The amount paid when the user wrote a stored request is unknown: warn if the request asks for more than is due.
        const seen = requested.get(id) ?? (Number(item.money) > proposals.amountFor(purchase) ? 0 : payMoney)
        requested.set(id, payMoney)
        const known = proposals.purchaseOf(item)?.totalPrice ?? totalPrice
        if (payMoney <= seen && known === totalPrice) continue
        item.digest = digestOf(purchase)
        proposals.updateAmount(item, purchase)
        changes.push(
          `${purchaseCode} ${t('剩余未付')} ${currency} ${formatTotal(utils.numAdd(payable(totalPrice), -payMoney))}`,
        )
      }
      for (const [at, item] of charged.entries()) {
        const digest = documents[at]?.digest ?? item.digest
        if (digest !== item.digest) changes.push(`${item.targetCode} ${digest}`)
        item.digest = digest
      }
      return changes
    },

    /** Suppliers of the goods other than the payee. */
    otherSuppliers: () => [
      ...new Set(
        items.rows
          .filter(({ supplierid }) => supplierid && supplierid !== request.value.supplierid)
          .map(({ supplierCompanyName }) => supplierCompanyName),
      ),
    ],

    pickOtherCosts({ id: targetid, purchaseCode: targetCode }: PurchaseRow) {
      if (has('采购其他费用', targetid)) return $mMessage('关联项已存在', 'warning')
      items.add({ targetid, targetType: '采购其他费用', targetCode })
    },
  }
}
export type PaymentDraft = ReturnType<typeof usePayment>
