// @vitest-environment happy-dom
import { openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getWaybills } from '@/shipping'
import RebateDialog from './RebateDialog.vue'
import { getRebates } from './rebates.api'

useOwnService()

test('a rebate comes to what its shipments give back by now, not when their list was read', async () => {
  const open = (waybills: object[]) => openScreen(RebateDialog, { as: 'finance', props: { waybills } })
  await open([])
  const { data } = await getWaybills({ rebateStatus: 2, withPreRebate: 1 })
  const shipment = data!.list.find(({ preRebateMoney }) => preRebateMoney)!
  // One row per page is enough, since only `total` is compared.
  const stored = async () => (await getRebates({ index: 1, size: 1 })).data!.total
  const before = await stored()

  // The row claims 1 as its expected rebate, which stands for a list read earlier. The first
  // submit therefore only reports the changed amount and stores nothing; the second, with the new
  // amount in view, stores exactly one rebate.
  await open([{ ...shipment, preRebateMoney: 1 }])
  await press('提交')
  await see('预计退税刚有变化：1.00 → ')
  expect(await stored()).toBe(before)
  await press('提交')
  await see('操作成功')
  expect(await stored()).toBe(before + 1)
})
