import { reactive, ref, shallowRef } from 'vue'
import { $mMessage } from '@/foundation'
import { toastOnError, useAutofill, useLines, useReadsBeforeSubmit } from '@/foundation/kit'
import { today, utils, offerTypes, type Numeric, type OfferKind } from '@/foundation/util'
import type { PickedProduct } from '@/products'
import type { OfferDetail, OfferNote } from '../sales.types'
import { copyOffer, getLastDeal, type OfferForm, type OfferStart } from './editor.api'
import { lineOf, type EditorCost, type EditorLine } from './newLine'
import { useContact } from './useContact'
import { useCopiedOffer } from './useCopiedOffer'
import { useLinePrices } from './useLinePrices'
import { usePurchasePrices } from './usePurchasePrices'

/** An offer that is copied into the new one. */
export interface CopiedOffer {
  id: number
  type: number
  offer_number: string
}

/** The customer and contact, if the editor was opened from a customer's record. */
export interface ChosenCustomer {
  companyid: number
  companyName: string
  contactName: string
  contactPhone: string
  contactEmail: string
}
/** Products of an inquiry and their quantities, joined by ",". */
export interface InquiredProducts {
  ids: string
  counts?: string
}

/** Removes the label of a customer's first deal: it only holds for the copied offer. */
const withoutFirstDeal = (labels: string) =>
  labels
    .split(',')
    .filter((label) => label !== '首单')
    .join(',')

/** The quotation (1), PI (2) or order (3) that is being written. All components of the editor share it. */
export function useOffer(type: OfferKind) {
  const offer = ref<OfferForm>({ type, market: '出口', label: '' })
  const lines = useLines<EditorLine>()
  const costs = useLines<EditorCost>([{}])
  const notes = ref<OfferNote[]>([])
  const approval = reactive({ approveUserid: undefined as number | undefined, approvedesc: '' })
  const start = shallowRef<OfferStart>()

  const { contacts, contact, fillContact, chooseContact, clearContact, selectStoredContact, chooseFirstContact } =
    useContact(offer)
  const copiedOffer = useCopiedOffer()
  const purchasePrices = usePurchasePrices(lines)
  const prices = useLinePrices(type, offer, lines, start)
  const readBeforeSubmit = useReadsBeforeSubmit()

  function replaceOffer(next: OfferForm) {
    offer.value = next
    // The contact now goes when another customer is chosen.
    fillContact(next)
  }

  /**
   * Copied fields that only concern one customer. They are emptied when the customer changes, except for edited ones.
   */
  const customerFields = useAutofill()
  const emptyCustomerFields = { offerCode2: '', destination_port: '', mark: '', picode: '', piid: null }

  // ---- Currency
  function takeRate(currency?: string) {
    const found = start.value?.currencylist.find(({ ename }) => ename === currency)
    if (!found) return
    const { exchangeRate, balance } = found
    offer.value.exchange_rate = type === offerTypes.order ? exchangeRate : utils.numAdd(exchangeRate, balance)
  }

  // ---- Products
  /** Reads the chosen customer's last deal with the line's product. */
  async function readLastDeal(line: EditorLine) {
    const { company_id } = offer.value
    line.lastDealTime = undefined
    const deal = company_id ? getLastDeal(company_id, line.product_id!) : undefined
    const data = (await toastOnError(readBeforeSubmit(line, deal)))?.data
    if (!data) return
    line.lastDealPrice = data.price
    line.lastDealTime = data.gmt_create
    line.lastDealCurrency = data.currencyEname
    line.lastDealExchange = data.exchange_rate
    line.lastDealBeishu = data.beishu
  }

  /** Adds a product above the given line, or at the end. */
  function addProduct(product: PickedProduct, above?: object, amount?: Numeric) {
    if (product.market !== '出口内销' && product.market !== offer.value.market)
      return $mMessage('产品适用市场和销售适用市场不一致，请重新选择产品', 'warning')
    if (product.is_del) return $mMessage('下架产品不允许创建报价订单', 'warning')
    const line = lines.add({ ...lineOf(product), amount: amount || undefined }, above)
    purchasePrices.remember(line, product)
    void readLastDeal(line)
  }

  return {
    type,
    offer,
    lines,
    costs,
    notes,
    approval,
    start,
    prices,
    contacts,
    contact,
    chooseContact,

    chooseCompany({ id, name, country_id }: { id: number; name: string; country_id?: number }) {
      clearContact()
      const { company_id: previous, destination_country_id: country, destination_port } = offer.value
      if (id !== previous) customerFields.autofill(offer.value, country_id === country ? { destination_port } : {})
      Object.assign(offer.value, { company_id: id, companyName: name, destination_country_id: country_id })
      lines.rows.forEach(readLastDeal)
      return chooseFirstContact()
    },

    /**
     * Restores the currency's rate if the field was left empty: without one, the offer is worth 0 in the base currency.
     */
    leaveRate() {
      if (!Number(offer.value.exchange_rate)) takeRate(offer.value.currencyEname)
    },
    takeRate,
    /** The company's base currency has changed: reads the rates again, also those of the last deals. */
    changeBase() {
      takeRate(offer.value.currencyEname)
      lines.rows.forEach(readLastDeal)
    },

    addProduct,

    changesInOrigin: copiedOffer.changes,
    renewCosts: purchasePrices.update,

    put({ offer: stored, productlist, costlist, approveUserid }: OfferDetail) {
      copiedOffer.forget()
      if (approveUserid) approval.approveUserid = approveUserid
      // The service answers 0 for empty fields of a draft: show them as empty.
      const { headid, destination_country_id: country, exchange_rate: rate } = stored
      const open = { headid: headid || undefined, destination_country_id: country || undefined }
      const previous = offer.value
      replaceOffer({ ...stored, ...open, exchange_rate: rate || undefined })
      customerFields.follow(previous, offer.value)
      lines.takeStored(productlist.map((line) => ({ ...line, amount: line.amount || undefined })))
      costs.takeStored(costlist.map((cost) => ({ ...cost, salemoney: cost.salemoney || undefined })))
      void selectStoredContact()
    },

    /** Starts a new offer for a customer and one of his contacts. */
    beginFor({ companyid, companyName, ...contact }: ChosenCustomer) {
      Object.assign(offer.value, { company_id: companyid, companyName })
      fillContact(contact)
    },

    /** Starts a new offer from an inquiry, which may hold a product several times, in different quantities. */
    beginWith(products: PickedProduct[], { ids, counts = '' }: InquiredProducts) {
      const amounts = String(counts).split(',')
      String(ids)
        .split(',')
        .forEach((id, index) => {
          const product = products.find((candidate) => candidate.id === Number(id))
          if (product) addProduct(product, undefined, amounts[index])
        })
    },

    async copy({ id, type: from, offer_number }: CopiedOffer) {
      const { data } = (await toastOnError(readBeforeSubmit('copy', copyOffer(id)))) ?? {}
      if (!data) return
      copiedOffer.remember(id, data)
      const { label: labels, ...source } = data.offer
      const isNextStep = from < type
      const label = labels && isNextStep ? withoutFirstDeal(labels) : offer.value.label
      replaceOffer({ ...source, ...emptyCustomerFields, id: undefined, offer_number: '', type, label })
      const { destination_port, mark, piid, picode } = source
      customerFields.autofill(offer.value, {
        destination_port,
        mark,
        // A PI or order keeps the customer's own number from the step before; other copies start without.
        offerCode2: isNextStep ? source.offerCode2 : '',
        ...(type === offerTypes.order && from === offerTypes.pi
          ? { piid: id, picode: offer_number }
          : { piid, picode }),
      })
      // Without their ids, the lines are stored as new ones, not moved out of the copied offer.
      lines.rows = data.productlist.map((line) => ({
        ...line,
        id: undefined,
        // A delivery date in the past is left empty.
        deliveryDate: line.deliveryDate && line.deliveryDate < today() ? '' : line.deliveryDate,
      }))
      costs.rows = data.costlist.map((cost) => ({ ...cost, id: undefined, salemoney: cost.salemoney || undefined }))
      takeRate(source.currencyEname)
      await chooseFirstContact()
    },
  }
}
export type OfferDraft = ReturnType<typeof useOffer>
