// @vitest-environment happy-dom
import { choose, fill, openScreen, press, rowOf, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { getConsignees } from '@/customers'
import { saveConsignee } from '@/customers/detail/addresses/consignees.api'
import { editWaybill } from '../editor/editor.api'
import { getWaybillDetail, getWaybills } from '../shipping.api'
import { getCustomsData } from './customs.api'
import CustomsDialog from './CustomsDialog.vue'

useOwnService()

test('goods go to the customer himself although another address is kept of him, and the papers remember it', async () => {
  // A screen that draws nothing: the test can make its own requests before any dialog has read the
  // data.
  await openScreen({ render: () => null })
  const [{ id, companyName }] = (await getWaybills({ index: 1, size: 1 })).data!.list
  // A function rather than a value, since the saved data has to be read afresh after each save.
  const receiver = async () => (await getCustomsData(id)).data!.data
  const [kept] = (await getConsignees(Number((await receiver()).companyid))).data!
  // The spread keeps the other fields of the address, so just its name and place differ from the
  // customer's own.
  await saveConsignee({ ...kept, consignee: 'Harbour Depot', address: 'Pier 4' })

  const open = () => openScreen(CustomsDialog, { props: { waybillId: id } })
  await open()
  await choose('收货人', companyName)
  await press('保存')
  const { 收货地址, 客户地址 } = await receiver()
  expect(收货地址).toContain(客户地址)
  // The second time nothing is chosen before saving. The receiver can then come only from what was
  // saved, and a dialog that fell back to the kept address would fail below.
  await open()
  await press('保存')
  expect(await receiver()).toMatchObject({ 收货人: companyName, 收货地址 })
})

test('what is typed for goods stays with them when a colleague takes others off the shipment meanwhile', async () => {
  await openScreen({ render: () => null })
  const { list } = (await getWaybills({ index: 1, size: 50 })).data!
  const details = await Promise.all(list.map(async ({ id }) => (await getWaybillDetail(id)).data!))
  // The search needs a shipment with a loading date, no dispatched goods and at least two lines,
  // so that one can be removed and some remain.
  const { waybill, productlist } = details.find(
    ({ waybill: { deliveryDate }, productlist: all }) =>
      deliveryDate && all.length > 1 && all.every(({ dispatchCount }) => !dispatchCount),
  )!
  await openScreen(CustomsDialog, { props: { waybillId: waybill.id } })
  await press('产品资料')
  // The cards appear some time after the press. `waitFor` repeats the check until there is one for
  // each line of the shipment.
  const cards = await vi.waitFor(() => {
    const drawn = [...document.querySelectorAll('article')]
    expect(drawn).toHaveLength(productlist.length)
    return drawn
  })
  for (const [at, card] of cards.entries()) await fill('箱号铅封号', `SEAL${at}`, card)
  // Removes the first line behind the back of the open dialog, which still shows a card for it.
  expect(await editWaybill(waybill, productlist.slice(1))).toMatchObject({ ok: true })
  await press('保存')
  const { data, productList } = (await getCustomsData(waybill.id)).data!
  // With three lines, SEAL1 and SEAL2 must remain. Matching by position instead of by line would
  // give SEAL0 and SEAL1.
  expect(productList.map((product) => product.箱号铅封号)).toEqual(cards.slice(1).map((_, at) => `SEAL${at + 1}`))
  expect(data.产品包装总数量).toBe(productList.reduce((sum, { 包装数量 }) => sum + Number(包装数量), 0))
})

test('corrected papers name the same company and the address that was typed for the bill of lading', async () => {
  await openScreen({ render: () => null })
  const [, { id }] = (await getWaybills({ index: 1, size: 2 })).data!.list
  const first = await openScreen(CustomsDialog, { props: { waybillId: id } })
  await fill('提(运)单发货地址', 'Pier 4')
  await press('保存')
  await press('生成')
  await choose('公司头', '沃岚德香港')
  rowOf('.xlsx').querySelector('input')!.click()
  await press('确定')
  // Otherwise the searches in the document below could find elements of the first dialog.
  first.unmount()

  await openScreen(CustomsDialog, { props: { waybillId: id } })
  // The second argument limits the search for the button to one element, as several buttons may
  // bear this text.
  await press('选择', document.querySelector('.beside')!)
  await press('选择', rowOf('Warehouse 3'))
  await press('保存')
  const { 发货地址, 提单发货地址 } = (await getCustomsData(id)).data!.data
  // Choosing a warehouse replaces the sender's address but not the one typed for the bill of
  // lading.
  expect([发货地址, 提单发货地址]).toEqual([expect.stringContaining('Warehouse 3'), 'Pier 4'])
  await press('生成')
  // No company is chosen this time: its name has to be there from the first documents.
  expect(document.body.textContent).toContain('沃岚德香港')
})
