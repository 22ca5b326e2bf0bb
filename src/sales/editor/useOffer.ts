import { reactive, ref, shallowRef } from 'vue'
import { $mMessage, t } from '@/foundation'
import { toastOnError, useAutofill, useLines, useReadsBeforeSubmit } from '@/foundation/kit'
import { today, utils, offerTypes, type Numeric, type OfferKind } from '@/foundation/util'
import { getProducts, type PickedProduct } from '@/products'
import type { OfferDetail, OfferNote } from '../sales.types'
import { copyOffer, getContacts, getLastDeal, type OfferContact, type OfferForm, type OfferStart } from './editor.api'
import { lineOf, type EditorCost, type EditorLine } from './newLine'

/** An offer that can be copied, or that an order comes from. */
export interface Source {
  id: number
  type: number
  offer_number: string
}

/** Whom a customer's record hands over. */
export interface Served {
  companyid: number
  companyName: string
  contactName: string
  contactPhone: string
  contactEmail: string
}
/** Products of an inquiry and how many of each were asked for, joined by ",". */
export interface Inquired {
  ids: string
  counts?: string
}

/** Leads from a quotation over a PI to an order: what was the first deal then isn't any more. */
const firstDeal = '首单'

/** The quotation (1), PI (2) or order (3) that the editor's parts write together. */
export function useOffer(type: OfferKind) {
  const offer = ref<OfferForm>({ type, market: '出口', label: '' })
  const lines = useLines<EditorLine>()
  const costs = useLines<EditorCost>([{}])
  const notes = ref<OfferNote[]>([])
  const approval = reactive({ approveUserid: undefined as number | undefined, approvedesc: '' })
  const start = shallowRef<OfferStart>()

  const contacts = shallowRef<OfferContact[]>([])
  const contact = ref<number>()
  const needed = useReadsBeforeSubmit()

  /** Of the customer that is chosen by then. */
  async function readContacts() {
    contacts.value = []
    contact.value = undefined
    const { company_id } = offer.value
    const reply = await toastOnError(needed('contacts', company_id ? getContacts(company_id) : undefined))
    return (contacts.value = reply?.data ?? [])
  }

  type Person = Partial<Pick<OfferContact, 'name' | 'phone' | 'email'>>
  const { autofill } = useAutofill()
  const nobody = { contactName: '', contactPhone: '', contactEmail: '' }
  /** The customer's: he goes with him, but what was typed since stays. */
  function bringContact(person?: Person) {
    // Nobody is written down under somebody else's phone.
    if (person) Object.assign(offer.value, nobody)
    autofill(
      offer.value,
      person ? { contactName: person.name, contactPhone: person.phone, contactEmail: person.email } : {},
    )
  }
  function show(shown: OfferForm) {
    const { contactName: name, contactPhone: phone, contactEmail: email } = shown
    offer.value = shown
    bringContact({ name, phone, email })
  }
  function chooseContact(person?: OfferContact) {
    if (!person) return
    contact.value = person.id
    bringContact(person)
  }
  async function chooseFirstContact() {
    const written = () => [offer.value.contactName, offer.value.contactPhone, offer.value.contactEmail].join()
    const before = written()
    const [first] = await readContacts()
    // Whoever has written somebody else meanwhile means him.
    if (written() === before) chooseContact(first)
  }

  /** What a copied offer says for its customer alone: it goes with him, but what was typed since stays. */
  const copied = useAutofill()
  const forNobody = { offerCode2: '', destination_port: '', mark: '', picode: '', piid: null }

  /** The last deals shown are those of the customer who is chosen. */
  async function readLastDeal(line: EditorLine) {
    const { company_id } = offer.value
    line.lastDealTime = undefined
    const deal = company_id ? getLastDeal(company_id, line.product_id!) : undefined
    const data = (await toastOnError(needed(line, deal)))?.data
    if (!data) return
    line.lastDealPrice = data.price
    line.lastDealTime = data.gmt_create
    line.lastDealCurrency = data.currencyEname
    line.lastDealExchange = data.exchange_rate
    line.lastDealBeishu = data.beishu
  }

  /** The offer that this one was copied from, and what it said then. */
  let origin: { id: number; content: string[] } | undefined
  type Copied = NonNullable<Awaited<ReturnType<typeof copyOffer>>['data']>
  const contentOf = ({ offer: { currencyEname }, productlist, costlist }: Copied) => [
    ...productlist.map((line) =>
      [line.productCname, '×', line.amount, t(line.unitCname), currencyEname, line.price].join(' '),
    ),
    ...costlist.map(({ cname, salemoney }) => [t(cname), currencyEname, salemoney].join(' ')),
  ]

  /** By new line: its product as it was when it was chosen. */
  const chosen = new WeakMap<object, Pick<PickedProduct, 'purchase' | 'purchaseCurrency'>>()

  function chooseCurrency(code?: string) {
    const currency = start.value?.currencylist.find(({ ename }) => ename === code)
    if (!currency) return
    const { exchangeRate, balance } = currency
    offer.value.exchange_rate = type === offerTypes.order ? exchangeRate : utils.numAdd(exchangeRate, balance)
  }

  /** Recommended prices are in the offer's currency, at its rate: those for others go. */
  function forgetRecommended() {
    for (const line of lines.rows) line.commendPrice = ''
  }
  function changeCurrency(code?: string) {
    chooseCurrency(code)
    forgetRecommended()
  }

  /** Above a line, or at the end. */
  function addProduct(product: PickedProduct, above?: object, amount?: Numeric) {
    if (product.market !== '出口内销' && product.market !== offer.value.market)
      return $mMessage('产品适用市场和销售适用市场不一致，请重新选择产品', 'warning')
    if (product.is_del) return $mMessage('下架产品不允许创建报价订单', 'warning')
    const line = lines.add({ ...lineOf(product), amount: amount || undefined }, above)
    chosen.set(line, product)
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
    bringContact,

    chooseCompany({ id, name, country_id }: { id: number; name: string; country_id?: number }) {
      bringContact()
      const { company_id: former, destination_country_id: country, destination_port } = offer.value
      if (id !== former) copied.autofill(offer.value, country_id === country ? { destination_port } : {})
      Object.assign(offer.value, { company_id: id, companyName: name, destination_country_id: country_id })
      lines.rows.forEach(readLastDeal)
      return chooseFirstContact()
    },

    /** An offer without a rate would count nothing in the base currency. */
    leaveRate() {
      if (!Number(offer.value.exchange_rate)) chooseCurrency(offer.value.currencyEname)
    },

    changeCurrency,
    forgetRecommended,
    /** All rates count in another base currency from now on, those of the last deals too. */
    changeBase() {
      changeCurrency(offer.value.currencyEname)
      lines.rows.forEach(readLastDeal)
    },

    addProduct,

    /** What has changed since in the offer that was copied: the customer has its prices by now. */
    async renewOrigin(): Promise<string[]> {
      if (!origin) return []
      const { id, content } = origin
      const { data } = await copyOffer(id)
      // It may be gone, as the service says.
      const now = data ? contentOf(data) : []
      origin = data && { id, content: now }
      const only = (texts: string[], others: string[]) =>
        texts.filter((text) => !others.includes(text)).join(', ') || '—'
      const change = `${only(content, now)} → ${only(now, content)}`
      return change === '— → —' && now.length === content.length ? [] : [change]
    },

    /** Products that cost something else since they were chosen: profit and approval go by it. What was typed stays. */
    async renewCosts(): Promise<string[]> {
      const added = lines.rows.filter((line) => !line.id && line.purchaseVisible && chosen.has(line))
      const ids = [...new Set(added.map(({ product_id }) => product_id))]
      const { data } = ids.length ? await getProducts({ ids: ids.join(','), size: ids.length }) : {}
      const changed = added.filter((line) => {
        const [was, is] = [chosen.get(line)!, data?.list.find(({ id }) => id === line.product_id)]
        if (!is || (is.purchase === was.purchase && is.purchaseCurrency === was.purchaseCurrency)) return false
        chosen.set(line, is)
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
      // What a draft leaves open comes as 0, which would pass for a choice or a quantity.
      const { headid, destination_country_id: country, exchange_rate: rate } = stored
      const open = { headid: headid || undefined, destination_country_id: country || undefined }
      const former = offer.value
      show({ ...stored, ...open, exchange_rate: rate || undefined })
      copied.follow(former, offer.value)
      lines.renew(productlist.map((line) => ({ ...line, amount: line.amount || undefined })))
      costs.renew(costlist.map((cost) => ({ ...cost, salemoney: cost.salemoney || undefined })))
      void readContacts().then((people) => {
        contact.value = people.find(({ name }) => name === stored.contactName)?.id
      })
    },

    /** A new one for a customer, and for the contact who was chosen there. */
    beginFor({ companyid: company_id, companyName, ...contact }: Served) {
      const { contactName: name, contactPhone: phone, contactEmail: email } = contact
      Object.assign(offer.value, { company_id, companyName })
      bringContact({ name, phone, email })
    },

    /** A new one from an inquiry, which may have asked for a product in several quantities. */
    beginWith(products: PickedProduct[], { ids, counts = '' }: Inquired) {
      const amounts = String(counts).split(',')
      String(ids)
        .split(',')
        .forEach((id, at) => {
          const product = products.find((one) => one.id === Number(id))
          if (product) addProduct(product, undefined, amounts[at])
        })
    },

    async copy({ id, type: from, offer_number }: Source) {
      const { data } = (await toastOnError(needed('copy', copyOffer(id)))) ?? {}
      if (!data) return
      origin = { id, content: contentOf(data) }
      const { label: labels = '', ...source } = data.offer
      const further = labels && from < type
      const label = further
        ? labels
            .split(',')
            .filter((one) => one !== firstDeal)
            .join(',')
        : offer.value.label
      const link = type === offerTypes.order && from === offerTypes.pi && { piid: id, picode: offer_number }
      show({ ...source, ...forNobody, id: undefined, type, label })
      // The customer's number stays with his deal, from the quotation to the order.
      const offerCode2 = from < type ? source.offerCode2 : ''
      const { destination_port, mark, picode, piid } = { ...source, ...link }
      copied.autofill(offer.value, { offerCode2, destination_port, mark, picode, piid })
      // With their ids, saving would take them away from the offer that they come from.
      lines.rows = data.productlist.map((line) => ({
        ...line,
        id: undefined,
        // Nobody promises goods for a day that has passed.
        deliveryDate: line.deliveryDate && line.deliveryDate < today() ? '' : line.deliveryDate,
      }))
      costs.rows = data.costlist.map((cost) => ({ ...cost, id: undefined, salemoney: cost.salemoney || undefined }))
      chooseCurrency(source.currencyEname)
      await chooseFirstContact()
    },
  }
}
export type OfferDraft = ReturnType<typeof useOffer>
