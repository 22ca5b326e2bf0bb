// @vitest-environment happy-dom
import { fill, openScreen, press, see, settled, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getWaybillDetail, getWaybills } from '../shipping.api'
import WaybillEditor from './WaybillEditor.vue'

useOwnService()

test('more than was ordered, over all shipments, is stored once the user says so, and then isn’t asked about again', async () => {
  await openScreen(WaybillEditor, { as: 'merchandiser' })
  // 28 are ordered, and 11 on another one.
  const { id } = (await getWaybills({})).data!.list.find(({ totalPrice }) => totalPrice === 17 * 12.5)!
  // Reads from the service on each call, so that it shows what was stored and not what the screen
  // holds.
  const count = async () => (await getWaybillDetail(id!)).data!.productlist[0].count
  await openScreen(WaybillEditor, { as: 'merchandiser', query: { from: 'waybilldetail', cmd: 'edit', id } })
  await fill('装运日期', '2031-01-05')
  await fill('数量', '20')
  await press('提交')
  // The 20 typed here and the 11 on the other shipment make 31, three more than the 28 ordered.
  await see(`竹编收纳篮 (P1006)：订购28，共安排出运31`)
  await press('Cancel')
  expect(await count()).toBe(17)
  await press('提交')
  await press('OK')
  await settled()
  expect(await count()).toBe(20)
  await fill('备注', 'urgent')
  // The quantity is still over the order, but no OK is pressed this time: the remark could not be
  // stored if the question came up again.
  await press('提交')
  expect((await getWaybillDetail(id!)).data!.waybill.remark).toBe('urgent')
})
