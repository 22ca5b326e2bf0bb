// @vitest-environment happy-dom
import { fill, openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import PurchaseEditor from './PurchaseEditor.vue'

useOwnService()

test('after saving, the editor shows the stored lines', async () => {
  const page = await openScreen(PurchaseEditor, { as: 'buyer', query: { from: 'purchasedetail', cmd: 'edit', id: 1 } })
  const codes = () => page.findAll('tbody .link').map((link) => link.text())
  const lines = codes()
  // Without this, two empty lists would count as equal below.
  expect(lines.length).toBeGreaterThan(0)
  await fill('数量', '77')
  await press('修改')
  // Read from the page again: saving must not drop, double or reorder lines.
  expect(codes()).toEqual(lines)
  expect(page.findAll('input').map(({ element }) => element.value)).toContain('77')
})

test('an order isn’t saved while another supplier’s name is typed but not chosen', async () => {
  const open = () => openScreen(PurchaseEditor, { as: 'buyer', query: { from: 'purchasedetail', cmd: 'edit', id: 1 } })
  const page = await open()
  // This change is the marker: if the order were saved, the new code would be stored.
  await fill('采购单号', 'RENAMED')
  await fill('供应商', '某某厂')
  await page.find('.supplier input').trigger('focusout')
  await press('修改')
  await see('“某某厂”未从列表中选择')
  // The editor is opened again, so these values come from the stored order and not from what was
  // typed above.
  const stored = (await open()).findAll('input').map(({ element }) => element.value)
  expect(stored).not.toContain('RENAMED')
})
