// @vitest-environment happy-dom
import { fill, openScreen, press, see, settled, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { $http, useRootStore } from '@/foundation'
import { readBaseCurrency } from '@/foundation/app/baseCurrency'
import { OptionSelect } from '@/foundation/kit'
import { getOffers } from '../sales.api'
import { getStoredOffer, saveOffer } from './editor.api'
import HeadFields from './HeadFields.vue'
import OfferEditor from './OfferEditor.vue'

useOwnService()

// Follows one draft from the inquiry to the stored line, with the base currency changed in
// between.
test('a quotation from an inquiry has the quantities of the inquiry, and follows a new base currency', async () => {
  // The counts belong to the ids by position, so the same id given twice makes two lines, with 5
  // and 50.
  const query = { type: 1, from: 'inquirylist', ids: '3,3', counts: '5,50' }
  const page = await openScreen(OfferEditor, { as: 'admin', query })
  const { draft } = page.findComponent(HeadFields).props()
  expect(draft.lines.rows.map(({ amount }) => Number(amount))).toEqual([5, 50])
  await draft.chooseCompany({ id: 8, name: '' })
  await settled()
  // Precision 0 accepts a difference below 0.5, so the rate needn't be exactly 7.1.
  expect(draft.lines.rows[0]).toMatchObject({ lastDealCurrency: 'USD', lastDealExchange: expect.closeTo(7.1, 0) })
  // As if a colleague had changed the base currency: this client reads it when its window comes to the front.
  await $http.do('setting/updateOrgset?key=basicCurrency&value=USD')
  await readBaseCurrency()
  await press('存草稿')
  await see('已存为草稿')
  // The last deal was in USD, now the base currency itself, so its rate becomes 1.
  expect(draft.lines.rows[0]).toMatchObject({ lastDealExchange: 1 })
  // Asks for a single row, taken to be the draft just saved.
  const drafts = await getOffers({ index: 1, size: 1, type: 1, owner: 'wode' })
  const [line] = (await getStoredOffer(drafts.data!.list[0].id)).data!.productlist
  expect(line.purchaseCurrency).toBe('USD')
  // The purchase price must be converted along with its currency: 28.8 / 7.1 is about 4.06.
  expect(line.purchase).toBeCloseTo(28.8 / 7.1, 0)
})

test('new settings are offered when the editor tab comes to the front, and typed fields stay', async () => {
  const page = await openScreen(OfferEditor, { as: 'admin', query: { type: 1 } })
  await fill('目的地', 'Hamburg')
  const store = useRootStore()
  const [editor] = store.tabList
  // Opening another tab puts the editor in the background; the payment term is added while it is
  // there.
  store.commontab({ name: '', route: 'elsewhere' })
  await $http.post('setting/addPayment', { cname: '见票后三十天', ename: '30 days after sight', propay: 0 })
  store.handleCommontabClick(editor)
  await settled()
  // Collects the options of all select lists, so the test doesn't depend on which one offers
  // payment terms.
  const offered = page
    .findAllComponents(OptionSelect)
    .flatMap((select) => (select.props() as unknown as { options: object[] }).options)
  expect(offered).toContainEqual(expect.objectContaining({ cname: '见票后三十天' }))
  // Reloading the options must not reset the form.
  expect([...document.querySelectorAll('input')].map(({ value }) => value)).toContain('Hamburg')
})

test('recommended prices stay when the offer is saved, and are asked for again when it is opened again', async () => {
  // Returns the draft behind the screen, so the test can read prices that are not stored with the
  // offer.
  const open = async (query: object) => {
    const page = await openScreen(OfferEditor, { as: 'admin', query: { type: 1, ...query } })
    return page.findComponent(HeadFields).props().draft
  }
  const draft = await open({ from: 'inquirylist', ids: '3', counts: '5' })
  Object.assign(draft.offer.value, { currencyEname: 'USD', exchange_rate: 7.1 })
  await press('获取全部产品推荐价格')
  await press('存草稿')
  // Saving gives the new offer its id, and the prices must survive that change.
  expect(draft.offer.value.id).toBeTruthy()
  const recommended = ({ prices, lines }: typeof draft) => prices.recommended(lines.rows[0])
  // A range such as "3-5": it starts with a digit and has a second one after the hyphen.
  expect(recommended(draft)).toMatch(/^\d.*-\d/)
  const id = draft.offer.value.id!
  const opened = await open({ from: 'offerdetail', cmd: 'edit', id })
  // The amount comes back from the service, the recommended price doesn't.
  expect([opened.lines.rows[0].amount, recommended(opened)]).toEqual([5, ''])

  // Looking them up is no change of the offer, also where it was saved in another window meanwhile.
  await press('获取全部产品推荐价格')
  expect(recommended(opened)).toBeTruthy()
  // Otherwise merely looking up prices would mark the tab as having unsaved changes.
  expect(useRootStore().tabList[0].unsaved!()).toBe(false)
  const stored = (await getStoredOffer(id)).data!
  stored.productlist[0].commendPrice = ''
  // Saves directly through the service, as another window would, while the opened editor still
  // holds the earlier state.
  await saveOffer({ ...stored, approvedesc: '', isDraft: true })
  // Saving here must not bring up the message that someone else has just changed the content.
  await press('存草稿')
  expect(document.body.textContent).not.toContain('内容刚被别人修改')
})
