// @vitest-environment happy-dom
import { openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import ReceiptList from './ReceiptList.vue'

useOwnService()

test('what was claimed for a wrong order can be claimed again at once', async () => {
  await openScreen(ReceiptList, { as: 'sales', query: { role: 'sale' } })
  // Opens the action menu in the customer's row and picks an entry by its label.
  const act = async (name: string) => {
    await press('操作', rowOf('Copperlane Home Ltd'))
    await press(name)
  }
  await act('订单认领状态')
  // Cancels the claim on SO2 and confirms it. The list stays open throughout, so the claim dialog
  // that follows has to show the amount as free without the screen being opened again.
  await press('取消', rowOf('SO2'))
  await press('OK')
  await press('关闭')
  await act('认领')
  await see('订单已认领0.00未认领4,200')
})

test('a company that claims for orders only is offered no shipments, and a chosen order brings none', async () => {
  await openScreen(ReceiptList, { as: 'sales', query: { role: 'sale', reveiveTarget: 'o' } })
  await press('操作', rowOf('Copperlane Home Ltd'))
  await press('认领')
  await press('选择订单')
  await press('选中')
  await see('订单认领金额')
  // One amount field means one row, the chosen order's; a shipment brought along would add a
  // second.
  expect(document.querySelectorAll('[role=dialog] .data-table [aria-label^="金额 "]')).toHaveLength(1)
  expect(document.querySelector('.el-overlay')!.textContent).not.toContain('出运')
})
