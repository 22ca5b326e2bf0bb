import { ref, shallowRef, watch } from 'vue'
import { $mMessage, $tmMessage, t } from '@/foundation'
import { told, useLines, useNeeded, type UploadResult } from '@/foundation/kit'
import { colon, grouped, utils } from '@/foundation/util'
import { getPurchases, type PurchaseRow, type SupplierAccount, type SupplierRow } from '@/purchasing'
import type { OfferRow } from '@/sales'
import type { WaybillRow } from '@/shipping'
import type { PaymentTargetType } from '../../finance.types'
import { useLinkedDocuments } from '../../useLinkedDocuments'
import { kinds } from '../documents'
import { getAccounts, type PaymentDetail, type PaymentForm, type PaymentItem, type PaymentStart } from '../payments.api'

/** What the terms of a purchase order leave to pay now: the deposit of all, the rest of what has come. */
export function dueFor({ totalPrice, comeMoney, payMoney, propay }: PurchaseRow): number {
  const share = utils.numDiv(propay, 100)
  const due = [
    utils.numMul([totalPrice, share]),
    utils.numMul([comeMoney, utils.numAdd(1, -share)]),
    -(Number(payMoney) || 0),
  ]
  return Math.max(0, utils.numAddArr(due))
}

const accountFields = {
  supplierPayName: 'payName',
  supplierPayAccount: 'payAccount',
  supplierBankName: 'bankName',
  supplierBankAddress: 'bankAddress',
} as const
const bankFields = Object.keys(accountFields) as (keyof typeof accountFields)[]

/** The payment request that the editor's parts write together. */
export function usePayment() {
  const start = shallowRef<PaymentStart>()
  const request = ref<PaymentForm>({})
  const items = useLines<PaymentItem>()
  const files = ref<UploadResult[]>([])
  const approveUserid = ref<number>()

  // ---- What it pays for
  const sums = shallowRef<Partial<Record<PaymentTargetType, number>>>({})
  watch(
    () => items.rows.map(({ targetType, money }) => targetType + money).join(),
    () => {
      if (!items.rows.length) return
      const types = Object.keys(kinds) as PaymentTargetType[]
      const sumOf = (type: PaymentTargetType) =>
        utils.numAddArr(items.rows, ({ targetType, money }) => (targetType === type ? money : 0))
      sums.value = Object.fromEntries(types.map((type) => [type, sumOf(type)]))
      request.value.money = total()
    },
    { flush: 'sync' },
  )
  /** An order's costs are those of its shipments too: one sum, named twice. */
  const total = () =>
    Object.values(sums.value).reduce((largest, sum) => (Math.abs(sum) > Math.abs(largest) ? sum : largest), 0)

  const costs = (currency: string, expected: number, requested: number) =>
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

  /** What was proposed for purchase orders, which counts until the user types another amount. */
  const proposals = new WeakMap<object, { purchase: PurchaseRow; money: number }>()
  /** In the currency of the request. */
  function proposalFor(purchase: PurchaseRow): number {
    const { currency, exchangeRate } = request.value
    const due = dueFor(purchase)
    if (purchase.currency === currency || !Number(exchangeRate)) return due
    return utils.numDiv(utils.numMul([due, purchase.exchangeRate]), exchangeRate, 2)
  }

  function proposeAnew(item: PaymentItem, purchase?: PurchaseRow) {
    const proposed = proposals.get(item)
    if (!proposed) return
    if (purchase) proposed.purchase = purchase
    if (item.money === proposed.money && !item.muitJson) item.money = proposed.money = proposalFor(proposed.purchase)
  }

  watch(
    () => Number(request.value.exchangeRate) && [request.value.currency, request.value.exchangeRate].join(),
    (rated) => {
      if (rated) items.rows.forEach((item) => proposeAnew(item))
    },
    { flush: 'sync' },
  )

  const digestOf = ({ currency, totalPrice, comeMoney, payMoney }: PurchaseRow) =>
    [
      `${t('总金额')}${colon}${currency} ${totalPrice}`,
      `${t('已发货或入库')}${colon}${comeMoney}`,
      `${t('已申请付款')}${colon}${payMoney}`,
      `${t('剩余未付')}${colon}${utils.numAdd(totalPrice, -payMoney)}`,
    ].join('; ')
  /** What had been requested for each purchase order when the user was last told. */
  const requested = new Map<number, number>()

  // ---- Who is paid
  const accounts = shallowRef<(SupplierAccount & { id: number })[]>([])
  const needed = useNeeded()
  let currencyChosen = false
  /** By a purchase order, not by the user. */
  let payeeProposed = false

  async function readAccounts() {
    const { supplierid } = request.value
    const reply = await told(needed('accounts', supplierid ? getAccounts(supplierid) : undefined))
    accounts.value = reply?.data ?? []
  }

  function chooseAccount(id?: number) {
    const account = accounts.value.find((one) => one.id === id)
    request.value.accountid = id
    if (!account) return
    for (const [field, source] of Object.entries(accountFields)) {
      Object.assign(request.value, { [field]: account[source] })
    }
  }

  /** Nothing of the former one's bank stays. */
  async function choosePayee({ id: supplierid, companyName }: Partial<Pick<SupplierRow, 'id' | 'companyName'>>) {
    const noAccount = Object.fromEntries(bankFields.map((field) => [field, '']))
    accounts.value = []
    payeeProposed = false
    Object.assign(request.value, { supplierid, supplierCompanyName: companyName, accountid: undefined, ...noAccount })
    await readAccounts()
    // What was typed while they were on their way stays.
    const typed = bankFields.some((field) => request.value[field])
    if (accounts.value.length === 1 && !typed) chooseAccount(accounts.value[0].id)
    if (accounts.value.length > 1) request.value.save2Supplier = false
  }

  /** The first purchase order says in which currency is paid, and whom, unless the user has chosen that. */
  let leader: number | undefined
  function follow() {
    const first = items.rows.map((item) => proposals.get(item)?.purchase).find(Boolean)
    if (first?.id === leader) return
    leader = first?.id
    if (!currencyChosen)
      Object.assign(request.value, {
        currency: first?.currency ?? start.value!.orgset.basicCurrency,
        exchangeRate: first?.exchangeRate ?? 1,
      })
    if (!payeeProposed && (!first || request.value.supplierid)) return
    void choosePayee({ id: first?.supplierid, companyName: first?.supplierCompanyName ?? '' })
    payeeProposed = !!first
  }
  /** What it brought goes with it. */
  watch(() => items.rows.length, follow)

  const rateOf = (code?: string) => start.value!.currencylist.find(({ ename }) => ename === code)?.exchangeRate

  function clear() {
    needed.drop()
    // First, or another currency would propose their sum again.
    items.rows = []
    request.value = { currency: start.value!.orgset.basicCurrency, exchangeRate: 1 }
    files.value = []
    accounts.value = []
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
    accounts,
    choosePayee,
    chooseAccount,
    clear,

    begin(lists: PaymentStart) {
      start.value = lists
      approveUserid.value = lists.approveUserid || undefined
      clear()
    },

    /**
     * The stored total and bank stay until something else is chosen; the sum of all items goes on being it. One that is
     * written again is paid to the account as it is now: `renew` fills that in.
     */
    put({ form, targetlist }: PaymentDetail, renew?: (change: () => void) => void) {
      const summed = items.rows.length > 0 && Number(request.value.money) === total()
      items.rows = targetlist
      request.value = summed ? { ...form, money: total() } : form
      currencyChosen = true
      payeeProposed = false
      leader = undefined
      const bankOf = () => bankFields.map((field) => request.value[field]).join()
      const stored = bankOf()
      void readAccounts().then(() => {
        const [only, ...others] = accounts.value
        if (renew && only && stored === bankOf()) renew(() => chooseAccount(others.length ? form.accountid : only.id))
      })
    },

    chooseCurrency(code: string) {
      currencyChosen = true
      Object.assign(request.value, { currency: code, exchangeRate: rateOf(code) })
    },
    leaveRate() {
      if (!Number(request.value.exchangeRate)) request.value.exchangeRate = rateOf(request.value.currency)
    },
    /** `rebased`: all rates count in another base currency from now on, those of the purchase orders too. */
    takeLists(lists: PaymentStart, rebased: boolean) {
      const { id, currency } = request.value
      const former = rateOf(currency)
      start.value = lists
      const rate = rateOf(currency)
      if (!rebased || id || !former || !rate) return
      for (const item of items.rows) {
        const proposed = proposals.get(item)
        if (!proposed) continue
        const exchangeRate = utils.numDiv(utils.numMul([proposed.purchase.exchangeRate, rate]), former, 8)
        proposed.purchase = { ...proposed.purchase, exchangeRate }
      }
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
      const money = proposalFor(purchase)
      proposals.set(items.add({ ...document, ...supplier, money, digest: digestOf(purchase), currency }), {
        purchase,
        money,
      })
      requested.set(id, Number(payMoney))
      follow()
    },

    /** Whether documents cost something else since, or others have asked for their payment; the user is told. */
    async isTaken(): Promise<boolean> {
      // Refused and returned requests ask for nothing yet.
      const asks = [1, 2, 4].includes(request.value.approveState!)
      const added = items.rows.filter(({ id, targetType }) => targetType === '采购单' && !(asks && id))
      const ids = added.map(({ targetid }) => targetid).join(',')
      const page = { index: 1, size: added.length }
      const charged = items.rows.filter(({ id, targetType }) => !id && ['订单', '出运单'].includes(targetType))
      const [{ data }, ...documents] = await Promise.all([
        ids ? getPurchases({ ids, ...page, showPayDigest: 1, showComeMoney: 1 }) : { data: undefined },
        ...charged.map(linked.readAgain),
      ])
      const rest: string[] = []
      for (const item of added) {
        const purchase = data?.list.find(({ id }) => id === item.targetid)
        if (!purchase) continue
        const { id, purchaseCode, currency, totalPrice } = purchase
        const payMoney = Number(purchase.payMoney)
        // What the user saw of a request that was kept for a while isn't known: there, too much counts.
        const seen = requested.get(id) ?? (Number(item.money) > proposalFor(purchase) ? 0 : payMoney)
        requested.set(id, payMoney)
        const known = proposals.get(item)?.purchase.totalPrice ?? totalPrice
        if (payMoney <= seen && known === totalPrice) continue
        item.digest = digestOf(purchase)
        proposeAnew(item, purchase)
        rest.push(`${purchaseCode} ${t('剩余未付')} ${currency} ${grouped(utils.numAdd(totalPrice, -payMoney))}`)
      }
      for (const [at, item] of charged.entries()) {
        const digest = documents[at]?.digest ?? item.digest
        if (digest !== item.digest) rest.push(`${item.targetCode} ${digest}`)
        item.digest = digest
      }
      const text = '单据的金额或付款申请刚有变化：{}。请核对金额后再次提交'
      if (rest.length) $tmMessage(t(text, rest.join(', ')), 'warning', 6000)
      return rest.length > 0
    },

    /** Whether the payee's account was corrected since it was chosen: the money would go to the former one. */
    async isMoved(): Promise<boolean> {
      const { supplierid, accountid } = request.value
      const before = accounts.value.find(({ id }) => id === accountid)
      const reply = before && (await getAccounts(supplierid!))
      if (!reply?.data) return false
      accounts.value = reply.data
      const now = reply.data.find(({ id }) => id === accountid)
      const [was, is] = [before, now].map(
        (account) => (field: keyof typeof accountFields) => account?.[accountFields[field]] ?? '',
      )
      // What was typed by hand stays.
      const corrected = bankFields.filter((field) => request.value[field] === was(field) && is(field) !== was(field))
      if (!corrected.length) return false
      for (const field of corrected) request.value[field] = is(field)
      request.value.accountid = now?.id
      $mMessage('供应商的收款账号刚被修改，请核对后再次提交', 'warning', 6000)
      return true
    },

    /** Other suppliers, whose goods this payee would be paid for. */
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
