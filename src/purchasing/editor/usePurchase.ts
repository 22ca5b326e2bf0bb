import { computed, reactive, ref, shallowRef } from 'vue'
import { $mMessage, useBusEvent } from '@/foundation'
import { refreshRemaining, toastOnError, useAutofill, useLines, useReadsBeforeSubmit } from '@/foundation/kit'
import { approvalStates, isUnderWay } from '@/foundation/util'
import { getProducts, type PickedProduct } from '@/products'
import { getOfferBom, getOfferBomPurchaseProgress } from '@/sales'
import '../bus'
import { getApprovalsOf, getQuotations, getSupplier } from '../purchasing.api'
import type { LastPurchase, PurchaseDetail, PurchaseNote, SupplierContact, WaitingLine } from '../purchasing.types'
import { lineFor, lineOf, partFor, soldUnit, type DraftCost, type DraftLine } from './draftLine'
import { getLastOrder, getLastPurchases, getWaiting, type PurchaseForm, type PurchaseStart } from './editor.api'
import { priceFrom, type OrderCurrency, type PriceSource } from './priceSources'

/** The purchase order that the editor's parts write together. */
export function usePurchase() {
  const start = shallowRef<PurchaseStart>()
  const purchase = ref<PurchaseForm>({})
  const lines = useLines<DraftLine>()
  const costs = useLines<DraftCost>()
  const notes = ref<PurchaseNote[]>([])
  const approveUserid = ref(0)

  const order = computed<OrderCurrency>(() => ({
    currency: purchase.value.currency,
    exchangeRate: purchase.value.exchangeRate,
    base: start.value!.orgset.basicCurrency,
    rates: Object.fromEntries(start.value!.currencylist.map(({ ename, exchangeRate }) => [ename, exchangeRate])),
  }))

  const takeRate = () => void (purchase.value.exchangeRate = order.value.rates[purchase.value.currency!])

  function clear() {
    purchase.value = { currency: order.value.base, exchangeRate: 1, mark: '', remark: '', label: purchase.value.label }
    lines.rows = []
    void readSupplier()
  }

  // ---- The supplier, whose answers never meet his successor's order
  const contacts = shallowRef<SupplierContact[]>([])
  /** What he asks for a product, per standard unit. */
  const quotations = reactive(new Map<number, number | null>())
  const needed = useReadsBeforeSubmit()

  async function readPrices() {
    const { supplierid: id } = purchase.value
    const reply = await toastOnError(needed('prices', id ? getQuotations(id) : undefined))
    if (!reply?.data) return
    quotations.clear()
    for (const { productid, price } of reply.data) {
      if (!quotations.has(productid)) quotations.set(productid, price)
    }
  }
  useBusEvent('quotationSaved', () => void readPrices())

  async function readSupplier() {
    const { supplierid: id } = purchase.value
    contacts.value = []
    quotations.clear()
    void readPrices()
    const reply = await toastOnError(needed('people', id ? getSupplier(id) : undefined))
    contacts.value = reply?.data?.contactlist ?? []
  }

  function chooseContact(person?: SupplierContact) {
    Object.assign(purchase.value, { contactName: person?.name ?? '', contactPhone: person?.phone ?? '' })
  }

  const bySupplier = useAutofill()
  async function changeSupplier(supplierid: number) {
    purchase.value.supplierid = supplierid
    chooseContact()
    const last = toastOnError(needed('reminder', supplierid ? getLastOrder(supplierid) : undefined))
    void bySupplier.autofillLater(purchase.value, ['preQualitytestDateRemind'], async () => (await last)?.data?.[0])
    await readSupplier()
    if (contacts.value.length) chooseContact(contacts.value[0])
  }

  // ---- Prices
  /** What was last paid for a product. */
  const lastPurchases = reactive(new Map<number, LastPurchase>())

  async function readLastPurchases(of: readonly DraftLine[]) {
    const ids = new Set(of.map(({ product_id }) => product_id!))
    const unknown = [...ids].filter((id) => !lastPurchases.has(id))
    const reply = unknown.length ? await toastOnError(needed(Symbol(), getLastPurchases(unknown))) : undefined
    for (const { productId, ...last } of reply?.data ?? []) lastPurchases.set(productId, last)
  }

  /** A line with what is known about its product's prices by now. */
  const priced = (line: DraftLine): DraftLine => ({
    ...line,
    ...lastPurchases.get(line.product_id!),
    supplierPurchasePrice: quotations.get(line.product_id!),
  })

  // ---- Lines
  /** Order lines that were chosen, whatever became of them here. */
  const taken = reactive(new Set<number>())
  const has = ({ offerProductid, is_bom, product_id }: DraftLine) =>
    lines.rows.some(
      (line) =>
        line.offerProductid === offerProductid &&
        (is_bom ? !!line.is_bom && line.product_id === product_id : !line.is_bom),
    )
  /** Order lines in the order in which they came: the last one says the mark, as long as it is there. */
  let marking: WaitingLine[] = []
  const byOrder = useAutofill()
  function append(added: DraftLine[]) {
    for (const line of added) lines.add(line)
    void readLastPurchases(added)
  }

  async function splitOrderLine(order: WaitingLine) {
    const { offerProductid } = order
    const before = taken.has(offerProductid)
    taken.add(offerProductid)
    const parts = (await toastOnError(needed(Symbol(), partsOf(order)))) ?? []
    const added = parts.filter((part) => !has(part))
    if (!added.length && !before) taken.delete(offerProductid)
    append(added)
  }

  /** The parts of an order line's product that still have to be bought; nothing if they aren't known. */
  async function partsOf(order: WaitingLine) {
    const { offer_id, offerProductid } = order
    const bill = await getOfferBom(offer_id, offerProductid)
    if (!bill.ok) return
    if (!bill.data?.length) return $mMessage('组装产品没有可拆分的 BOM', 'warning')
    const ids = bill.data.map(({ product_id }) => product_id)
    const [progress, products] = await Promise.all([
      getOfferBomPurchaseProgress(offer_id, offerProductid),
      getProducts({ ids: ids.join(','), size: ids.length }),
    ])
    if (!progress.data || !products.data) return
    const needed = ids.flatMap((id) => {
      const remaining = Number(progress.data.find(({ product_id }) => product_id === id)?.remaining_num)
      return remaining > 0 ? [{ remaining, product: products.data.list.find((product) => product.id === id) }] : []
    })
    if (!needed.every(({ product }) => product)) return $mMessage('获取数据失败', 'error')
    return needed.map(({ product, remaining }) => partFor(order, product!, remaining))
  }

  return {
    start,
    purchase,
    lines,
    costs,
    notes,
    approveUserid,
    order,
    contacts,
    chooseContact,
    taken,
    priced,

    /** The approver that the user has chosen stays. */
    begin(lists: PurchaseStart) {
      start.value = lists
      approveUserid.value ||= lists.approveUser.approveUserid
      clear()
    },
    /** A new order to come keeps costs, labels and notes. */
    clear,
    put({ purchase: stored, productlist, costlist, approveUserid: approver }: PurchaseDetail) {
      purchase.value = stored
      approveUserid.value = approver || approveUserid.value
      lines.renew(productlist)
      costs.renew(costlist)
      void readSupplier()
      void readLastPurchases(productlist)
    },

    changeSupplier,

    /** The prices of the lines stay as they are. */
    takeRate,
    leaveRate: () => Number(purchase.value.exchangeRate) || takeRate(),

    /** Lines without such a price keep theirs. */
    takePrice(source: PriceSource, of: readonly DraftLine[]) {
      for (const line of of) line.price = priceFrom(source, priced(line), order.value) ?? line.price
    },

    addOrderLines(orders: WaitingLine[]) {
      const added = orders.filter(({ offerProductid }) => !has({ offerProductid }))
      for (const { offerProductid } of orders) taken.add(offerProductid)
      if (added.length < orders.length) $mMessage('请勿重复选择订单产品', 'error')
      marking = [...marking, ...added]
      if (added.length) byOrder.autofill(purchase.value, { mark: added.at(-1)!.mark })
      append(added.map(lineFor))
    },

    splitOrderLine,

    remove(line: DraftLine) {
      lines.remove(line)
      marking = marking.filter((order) =>
        lines.rows.some(({ offerProductid }) => offerProductid === order.offerProductid),
      )
      byOrder.fallBackTo(purchase.value, marking.length ? { mark: marking.at(-1)!.mark } : {})
    },

    /** Colleagues may have bought some of it since: reads what waits by now, and names the lines where that has changed. */
    async renewWaiting(): Promise<string[]> {
      const { id: purchaseid, approveState } = purchase.value
      const isOpen = isUnderWay(approveState!)
      const added = lines.rows.filter(({ id, offerProductid }) => !(isOpen && id) && offerProductid)
      const offerProductids = added.flatMap(({ is_bom, offerProductid }) => (is_bom ? [] : offerProductid)).join(',')
      const kits = [
        ...new Map(added.flatMap((line) => (line.is_bom ? [[line.offerProductid!, line.offer_id!] as const] : []))),
      ]
      const [approvals, waiting, ...bills] = await Promise.all([
        purchaseid && !isOpen ? getApprovalsOf(purchaseid) : undefined,
        offerProductids ? getWaiting({ offerProductids }) : undefined,
        ...kits.map(([offerProductid, order]) => getOfferBomPurchaseProgress(order, offerProductid)),
      ])
      // Drafts have bought nothing yet, nor have refused orders, unless they were approved before.
      const buys = approvals?.data?.some(({ approvestatus }) => Number(approvestatus) === approvalStates.passed)
      const open = added.filter(({ id }) => !(buys && id))
      const left = (line: DraftLine) => `${line.waitPurchaseCount} ${soldUnit(line)}`.trim()
      return refreshRemaining(open, left, (line) => {
        const { is_bom, offerProductid, product_id } = line
        if (is_bom) {
          const parts = bills[kits.findIndex(([kit]) => kit === offerProductid)].data
          const part = parts?.find((one) => one.product_id === product_id)
          if (parts) line.waitPurchaseCount = Number(part?.remaining_num ?? 0)
        } else if (waiting?.data) {
          const order = waiting.data.find((one) => one.offerProductid === offerProductid)
          if (!order) return void (line.waitPurchaseCount = 0)
          // It may sell cartons instead of pieces by now.
          const { waitPurchaseCount, xiaoshoubeishu, xiaoshouunit } = lineFor(order)
          Object.assign(line, { waitPurchaseCount, xiaoshoubeishu, xiaoshouunit })
        }
      })
    },

    addProduct(product: PickedProduct) {
      if (!lines.rows.some(({ product_id }) => product_id === product.id)) append([lineOf(product)])
    },
  }
}
export type PurchaseDraft = ReturnType<typeof usePurchase>
