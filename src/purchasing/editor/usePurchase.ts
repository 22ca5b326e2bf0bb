import { computed, reactive, ref, shallowRef } from 'vue'
import { $mMessage, useBusEvent } from '@/foundation'
import { refreshRemaining, toastOnError, useAutofill, useLines, useReadsBeforeSubmit } from '@/foundation/kit'
import { approvalStates, isPendingOrApproved } from '@/foundation/util'
import { getProducts, type PickedProduct } from '@/products'
import { getOfferBom, getOfferBomPurchaseProgress } from '@/sales'
import '../bus'
import { getApprovalsOf, getQuotations, getSupplier } from '../purchasing.api'
import type { LastPurchase, PurchaseDetail, PurchaseNote, SupplierContact, WaitingLine } from '../purchasing.types'
import { lineForOrder, lineForStock, lineForPart, setUnit, soldUnit, type DraftCost, type DraftLine } from './draftLine'
import { getLastOrder, getLastPurchases, getWaiting, type PurchaseForm, type PurchaseStart } from './editor.api'
import { priceFrom, priceSources, type OrderCurrency, type PriceSource } from './priceSources'

/** The purchase order in the editor; all components of the editor work with it. */
export function usePurchase() {
  const editorLists = shallowRef<PurchaseStart>()
  const purchase = ref<PurchaseForm>({})
  const lines = useLines<DraftLine>()
  const costs = useLines<DraftCost>()
  const notes = ref<PurchaseNote[]>([])
  const approveUserid = ref(0)

  const currencies = computed<OrderCurrency>(() => ({
    currency: purchase.value.currency,
    exchangeRate: purchase.value.exchangeRate,
    base: editorLists.value!.orgset.basicCurrency,
    rates: Object.fromEntries(editorLists.value!.currencylist.map(({ ename, exchangeRate }) => [ename, exchangeRate])),
  }))

  const takeRate = () => void (purchase.value.exchangeRate = currencies.value.rates[purchase.value.currency!])

  function clear() {
    purchase.value = {
      currency: currencies.value.base,
      exchangeRate: 1,
      mark: '',
      remark: '',
      label: purchase.value.label,
    }
    lines.rows = []
    void readSupplier()
  }

  // ---- The supplier. Answers that come after another one was chosen are dropped.
  const contacts = shallowRef<SupplierContact[]>([])
  /** The supplier's prices per standard unit, by the product's id. */
  const quotations = reactive(new Map<number, number | null>())
  const readBeforeSubmit = useReadsBeforeSubmit()

  async function readPrices() {
    const { supplierid: id } = purchase.value
    const reply = await toastOnError(readBeforeSubmit('prices', id ? getQuotations(id) : undefined))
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
    const reply = await toastOnError(readBeforeSubmit('people', id ? getSupplier(id) : undefined))
    contacts.value = reply?.data?.contactlist ?? []
  }

  function chooseContact(person?: SupplierContact) {
    Object.assign(purchase.value, { contactName: person?.name ?? '', contactPhone: person?.phone ?? '' })
  }

  const bySupplier = useAutofill()
  async function changeSupplier(supplierid: number) {
    purchase.value.supplierid = supplierid
    chooseContact()
    const last = toastOnError(readBeforeSubmit('reminder', supplierid ? getLastOrder(supplierid) : undefined))
    void bySupplier.autofillLater(purchase.value, ['preQualitytestDateRemind'], async () => (await last)?.data?.[0])
    await readSupplier()
    if (contacts.value.length) chooseContact(contacts.value[0])
  }

  // ---- Prices
  /** The last purchases, by the product's id. */
  const lastPurchases = reactive(new Map<number, LastPurchase>())

  async function readLastPurchases(added: readonly DraftLine[]) {
    const ids = new Set(added.map(({ product_id }) => product_id!))
    const unknown = [...ids].filter((id) => !lastPurchases.has(id))
    const reply = unknown.length ? await toastOnError(readBeforeSubmit(Symbol(), getLastPurchases(unknown))) : undefined
    for (const { productId, ...last } of reply?.data ?? []) lastPurchases.set(productId, last)
  }

  /** A line with the known prices of its product. */
  const withPrices = (line: DraftLine): DraftLine => ({
    ...line,
    ...lastPurchases.get(line.product_id!),
    supplierPurchasePrice: quotations.get(line.product_id!),
  })

  /** Returns a function that gives a source's price for a line in any unit, with the prices and exchange rates of this moment. */
  function pricesFrom(source: PriceSource, line: DraftLine) {
    const [known, order] = [withPrices(line), currencies.value]
    return (beishu?: number) => priceFrom(source, { ...known, beishu }, order)
  }
  /** For lines whose price comes from a source. */
  const takenPrices = new WeakMap<DraftLine, ReturnType<typeof pricesFrom>>()

  // ---- Lines
  /** Ids of sales orders' lines that were chosen, also if their purchase lines have been removed again. */
  const chosenLineIds = reactive(new Set<number>())
  const hasLine = ({ offerProductid, is_bom, product_id }: DraftLine) =>
    lines.rows.some(
      (line) =>
        line.offerProductid === offerProductid &&
        (is_bom ? !!line.is_bom && line.product_id === product_id : !line.is_bom),
    )
  /** The chosen lines of sales orders. The shipping mark is that of the last one whose purchase line still exists. */
  let chosenOrders: WaitingLine[] = []
  const byOrder = useAutofill()
  function append(added: DraftLine[]) {
    for (const line of added) lines.add(line)
    void readLastPurchases(added)
  }

  /** Adds the parts of a kit that a sales order still needs. */
  async function splitOrderLine(order: WaitingLine) {
    const { offerProductid } = order
    const wasChosen = chosenLineIds.has(offerProductid)
    chosenLineIds.add(offerProductid)
    const parts = (await toastOnError(readBeforeSubmit(Symbol(), partsOf(order)))) ?? []
    const added = parts.filter((part) => !hasLine(part))
    if (!added.length && !wasChosen) chosenLineIds.delete(offerProductid)
    append(added)
  }

  /** Purchase lines for the parts that a kit still needs; undefined if they can't be read. */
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
    const parts = ids.flatMap((id) => {
      const remaining = Number(progress.data.find(({ product_id }) => product_id === id)?.remaining_num)
      return remaining > 0 ? [{ remaining, product: products.data.list.find((product) => product.id === id) }] : []
    })
    if (!parts.every(({ product }) => product)) return $mMessage('获取数据失败', 'error')
    return parts.map(({ product, remaining }) => lineForPart(order, product!, remaining))
  }

  return {
    editorLists,
    purchase,
    lines,
    costs,
    notes,
    approveUserid,
    currencies,
    contacts,
    chooseContact,
    chosenLineIds,
    withPrices,

    /** Called with the editor's lists before a new order. Keeps the approver that the user has chosen. */
    begin(lists: PurchaseStart) {
      editorLists.value = lists
      approveUserid.value ||= lists.approveUser.approveUserid
      clear()
    },
    /** Empties the form for the next order. Costs, labels and notes stay. */
    clear,
    put({ purchase: stored, productlist, costlist, approveUserid: approver }: PurchaseDetail) {
      purchase.value = stored
      approveUserid.value = approver || approveUserid.value
      lines.takeStored(productlist)
      costs.takeStored(costlist)
      void readSupplier()
      void readLastPurchases(productlist)
    },

    changeSupplier,

    /** Sets the exchange rate of the chosen currency. The lines' prices stay. */
    takeRate,
    leaveRate: () => Number(purchase.value.exchangeRate) || takeRate(),

    /** Sets the lines' prices to those of a source. Lines that have no price there keep theirs. */
    takePrice(source: PriceSource, changed: readonly DraftLine[]) {
      for (const line of changed) {
        const priceIn = pricesFrom(source, line)
        const price = priceIn(line.beishu)
        if (price === undefined) continue
        line.price = price
        takenPrices.set(line, priceIn)
      }
    },

    /** Changes the unit of a line. A price that is the same as that of a source is taken from there for the new unit; others stay. */
    changeUnit(line: DraftLine, name: string) {
      const sources = Object.keys(priceSources).map((source) => pricesFrom(source as PriceSource, line))
      const priceIn = [takenPrices.get(line), ...sources].find((prices) => prices?.(line.beishu) === Number(line.price))
      setUnit(line, name)
      if (!priceIn) return
      line.price = priceIn(line.beishu)
      takenPrices.set(line, priceIn)
    },

    addOrderLines(orders: WaitingLine[]) {
      const added = orders.filter(({ offerProductid }) => !hasLine({ offerProductid }))
      for (const { offerProductid } of orders) chosenLineIds.add(offerProductid)
      if (added.length < orders.length) $mMessage('请勿重复选择订单产品', 'error')
      chosenOrders = [...chosenOrders, ...added]
      if (added.length) byOrder.autofill(purchase.value, { mark: added.at(-1)!.mark })
      append(added.map(lineForOrder))
    },

    splitOrderLine,

    remove(line: DraftLine) {
      lines.remove(line)
      chosenOrders = chosenOrders.filter((order) =>
        lines.rows.some(({ offerProductid }) => offerProductid === order.offerProductid),
      )
      byOrder.fallBackTo(purchase.value, chosenOrders.length ? { mark: chosenOrders.at(-1)!.mark } : {})
    },

    /**
     * Reads again how much the sales orders need: colleagues may have bought some of it. Returns the lines that
     * changed.
     */
    async renewWaiting(): Promise<string[]> {
      const { id: purchaseid, approveState } = purchase.value
      const isOpen = isPendingOrApproved(approveState!)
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
      // Drafts and refused orders haven't bought their goods yet, unless they were approved before.
      const hasBought = approvals?.data?.some(({ approvestatus }) => Number(approvestatus) === approvalStates.passed)
      const open = added.filter(({ id }) => !(hasBought && id))
      const remainingText = (line: DraftLine) => `${line.waitPurchaseCount} ${soldUnit(line)}`.trim()
      return refreshRemaining(open, remainingText, (line) => {
        const { is_bom, offerProductid, product_id } = line
        if (is_bom) {
          const parts = bills[kits.findIndex(([kit]) => kit === offerProductid)].data
          const part = parts?.find((part) => part.product_id === product_id)
          if (parts) line.waitPurchaseCount = Number(part?.remaining_num ?? 0)
        } else if (waiting?.data) {
          const order = waiting.data.find((line) => line.offerProductid === offerProductid)
          if (!order) return void (line.waitPurchaseCount = 0)
          // The sales order's unit may have changed as well.
          const { waitPurchaseCount, xiaoshoubeishu, xiaoshouunit } = lineForOrder(order)
          Object.assign(line, { waitPurchaseCount, xiaoshoubeishu, xiaoshouunit })
        }
      })
    },

    addProduct(product: PickedProduct) {
      if (!lines.rows.some(({ product_id }) => product_id === product.id)) append([lineForStock(product)])
    },
  }
}
export type PurchaseDraft = ReturnType<typeof usePurchase>
