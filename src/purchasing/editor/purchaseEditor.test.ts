// @vitest-environment happy-dom
import { fill, openScreen, press, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import PurchaseEditor from './PurchaseEditor.vue'

useOwnService()

test('a saved order goes on with the lines as they are stored', async () => {
  const page = await openScreen(PurchaseEditor, { as: 'buyer', query: { from: 'purchasedetail', cmd: 'edit', id: 1 } })
  const codes = () => page.findAll('tbody .link').map((link) => link.text())
  const lines = codes()
  expect(lines.length).toBeGreaterThan(0)
  await fill('数量', '77')
  await press('修改')
  expect(codes()).toEqual(lines)
  expect(page.findAll('input').map(({ element }) => element.value)).toContain('77')
})
