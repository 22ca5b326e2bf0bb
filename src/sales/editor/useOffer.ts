import { reactive, ref, shallowRef } from 'vue'
import { $mMessage, t } from '@/foundation'
import { toastOnError, useAutofill, useLines, useReadsBeforeSubmit } from '@/foundation/kit'
import { today, utils, offerTypes, type Numeric, type OfferKind } from '@/foundation/util'
import { getProducts, type PickedProduct } from '@/products'
import type { OfferDetail, OfferNote } from '../sales.types'
import { copyOffer, getContacts, getLastDeal, type OfferContact, type OfferForm, type OfferStart } from './editor.api'
import { lineOf, type EditorCost, type EditorLine } from './newLine'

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

/** The label of a customer's first deal. Copies of an offer don't take it over. */
const firstDealLabel = '首单'

/** The quotation (1), PI (2) or order (3) that is being written. All components of the editor share it. */
export function useOffer(type: OfferKind) {
  const offer = ref<OfferForm>({ type, market: '出口', label: '' })
  const lines = useLines<EditorLine>()
  const costs = useLines<EditorCost>([{}])
  const notes = ref<OfferNote[]>([])
  const approval = reactive({ approveUserid: undefined as number | undefined, approvedesc: '' })
  const start = shallowRef<OfferStart>()

  const contacts = shallowRef<OfferContact[]>([])
  const contact = ref<number>()
  const readBeforeSubmit = useReadsBeforeSubmit()

  /** Reads the contacts of the customer who is chosen now. */
  async function readContacts() {
    contacts.value = []
    contact.value = undefined
    const { company_id } = offer.value
    const reply = await toastOnError(readBeforeSubmit('contacts', company_id ? getContacts(company_id) : undefined))
    return (contacts.value = reply?.data ?? [])
  }

  type ContactFields = Partial<Pick<OfferContact, 'name' | 'phone' | 'email'>>
  const { autofill } = useAutofill()
  const emptyContact = { contactName: '', contactPhone: '', contactEmail: '' }
  /** Fills in the contact. Without one, empties the fields, except for those that were edited. */
  function fillContact(person?: ContactFields) {
    // Clear the previous contact's phone and mail first: the new one may have none.
    if (person) Object.assign(offer.value, emptyContact)
    autofill(
      offer.value,
      person ? { contactName: person.name, contactPhone: person.phone, contactEmail: person.email } : {},
    )
  }
  function replaceOffer(next: OfferForm) {
    const { contactName: name, contactPhone: phone, contactEmail: email } = next
    offer.value = next
    fillContact({ name, phone, email })
  }
  function chooseContact(person?: OfferContact) {
    if (!person) return
    contact.value = person.id
    fillContact(person)
  }
  async function chooseFirstContact() {
    const typedContact = () => [offer.value.contactName, offer.value.contactPhone, offer.value.contactEmail].join()
    const before = typedContact()
    const [first] = await readContacts()
    // Keep a contact that was typed while the answer was on its way.
    if (typedContact() === before) chooseContact(first)
  }

  /**
   * Copied fields that only concern one customer. They are emptied when the customer changes, except for edited ones.
   */
  const customerFields = useAutofill()
  const emptyCustomerFields = { offerCode2: '', destination_port: '', mark: '', picode: '', piid: null }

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

  /** The offer that this one was copied from, with its lines and costs when it was last read. */
  let origin: { id: number; content: string[] } | undefined
  type CopyContent = NonNullable<Awaited<ReturnType<typeof copyOffer>>['data']>
  const contentOf = ({ offer: { currencyEname }, productlist, costlist }: CopyContent) => [
    ...productlist.map((line) =>
      [line.productCname, '×', line.amount, t(line.unitCname), currencyEname, line.price].join(' '),
    ),
    ...costlist.map(({ cname, salemoney }) => [t(cname), currencyEname, salemoney].join(' ')),
  ]

  /** The purchase price of each new line's product when it was chosen. */
  const originalPrices = new WeakMap<object, Pick<PickedProduct, 'purchase' | 'purchaseCurrency'>>()

  function chooseCurrency(code?: string) {
    const currency = start.value?.currencylist.find(({ ename }) => ename === code)
    if (!currency) return
    const { exchangeRate, balance } = currency
    offer.value.exchange_rate = type === offerTypes.order ? exchangeRate : utils.numAdd(exchangeRate, balance)
  }

  /** Removes the recommended prices: they hold for the previous currency and rate only. */
  function forgetRecommended() {
    for (const line of lines.rows) line.commendPrice = ''
  }
  function changeCurrency(code?: string) {
    chooseCurrency(code)
    forgetRecommended()
  }

  /** Adds a product above the given line, or at the end. */
  function addProduct(product: PickedProduct, above?: object, amount?: Numeric) {
    if (product.market !== '出口内销' && product.market !== offer.value.market)
      return $mMessage('产品适用市场和销售适用市场不一致，请重新选择产品', 'warning')
    if (product.is_del) return $mMessage('下架产品不允许创建报价订单', 'warning')
    const line = lines.add({ ...lineOf(product), amount: amount || undefined }, above)
    originalPrices.set(line, product)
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
    contacts,
    contact,
    chooseContact,
    fillContact,

    chooseCompany({ id, name, country_id }: { id: number; name: string; country_id?: number }) {
      fillContact()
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
      if (!Number(offer.value.exchange_rate)) chooseCurrency(offer.value.currencyEname)
    },

    changeCurrency,
    forgetRecommended,
    /** The company's base currency has changed: reads the rates again, also those of the last deals. */
    changeBase() {
      changeCurrency(offer.value.currencyEname)
      lines.rows.forEach(readLastDeal)
    },

    addProduct,

    /** Lists the changes that were made in the copied offer since: the customer may know the new prices. */
    async changesInOrigin(): Promise<string[]> {
      if (!origin) return []
      const { id, content } = origin
      const { data } = await copyOffer(id)
      // Without data, the offer was deleted; the service has told the user.
      const now = data ? contentOf(data) : []
      origin = data && { id, content: now }
      const only = (texts: string[], others: string[]) =>
        texts.filter((text) => !others.includes(text)).join(', ') || '—'
      const change = `${only(content, now)} → ${only(now, content)}`
      return change === '— → —' && now.length === content.length ? [] : [change]
    },

    /**
     * Updates purchase prices that have changed since the products were chosen, except for edited ones, and lists them.
     */
    async renewCosts(): Promise<string[]> {
      const added = lines.rows.filter((line) => !line.id && line.purchaseVisible && originalPrices.has(line))
      const ids = [...new Set(added.map(({ product_id }) => product_id))]
      const { data } = ids.length ? await getProducts({ ids: ids.join(','), size: ids.length }) : {}
      const changed = added.filter((line) => {
        const [was, is] = [originalPrices.get(line)!, data?.list.find(({ id }) => id === line.product_id)]
        if (!is || (is.purchase === was.purchase && is.purchaseCurrency === was.purchaseCurrency)) return false
        originalPrices.set(line, is)
        if (line.purchase !== was.purchase) return false
        Object.assign(line, { purchase: is.purchase, purchaseCurrency: is.purchaseCurrency })
        return true
      })
      return changed.map(({ productCname, purchaseCurrency, purchase }) =>
        [productCname, purchaseCurrency, purchase].join(' '),
      )
    },

    put({ offer: stored, productlist, costlist, approveUserid }: OfferDetail) {
      origin = undefined
      if (approveUserid) approval.approveUserid = approveUserid
      // The service answers 0 for empty fields of a draft: show them as empty.
      const { headid, destination_country_id: country, exchange_rate: rate } = stored
      const open = { headid: headid || undefined, destination_country_id: country || undefined }
      const previous = offer.value
      replaceOffer({ ...stored, ...open, exchange_rate: rate || undefined })
      customerFields.follow(previous, offer.value)
      lines.takeStored(productlist.map((line) => ({ ...line, amount: line.amount || undefined })))
      costs.takeStored(costlist.map((cost) => ({ ...cost, salemoney: cost.salemoney || undefined })))
      void readContacts().then((people) => {
        contact.value = people.find(({ name }) => name === stored.contactName)?.id
      })
    },

    /** Starts a new offer for a customer and one of his contacts. */
    beginFor({ companyid: company_id, companyName, ...contact }: ChosenCustomer) {
      const { contactName: name, contactPhone: phone, contactEmail: email } = contact
      Object.assign(offer.value, { company_id, companyName })
      fillContact({ name, phone, email })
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
      origin = { id, content: contentOf(data) }
      const { label: labels = '', ...source } = data.offer
      const isNextStep = from < type
      const label =
        labels && isNextStep
          ? labels
              .split(',')
              .filter((text) => text !== firstDealLabel)
              .join(',')
          : offer.value.label
      const link = type === offerTypes.order && from === offerTypes.pi && { piid: id, picode: offer_number }
      replaceOffer({ ...source, ...emptyCustomerFields, id: undefined, offer_number: '', type, label })
      // An order keeps the customer's own number from its quotation or PI; other copies start without.
      const offerCode2 = isNextStep ? source.offerCode2 : ''
      const { destination_port, mark, picode, piid } = { ...source, ...link }
      customerFields.autofill(offer.value, { offerCode2, destination_port, mark, picode, piid })
      // Without their ids, the lines are stored as new ones, not moved out of the copied offer.
      lines.rows = data.productlist.map((line) => ({
        ...line,
        id: undefined,
        // A delivery date in the past is left empty.
        deliveryDate: line.deliveryDate && line.deliveryDate < today() ? '' : line.deliveryDate,
      }))
      costs.rows = data.costlist.map((cost) => ({ ...cost, id: undefined, salemoney: cost.salemoney || undefined }))
      chooseCurrency(source.currencyEname)
      await chooseFirstContact()
    },
  }
}
export type OfferDraft = ReturnType<typeof useOffer>
