// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getBatches, takeOut } from './stock.api'
import StockList from './StockList.vue'

useOwnService()

test('after goods are taken out, their batch shows the remaining stock, also if a colleague has taken some meanwhile', async () => {
  await openScreen(StockList)
  const { list } = (await getBatches({ index: 1, size: 50, haveSurplus: '1' })).data!
  // Needs a row with a batch name, to find it again on the screen, and with more than 100 usable,
  // so that both withdrawals, 40 and 10, fit. `allNum` is the total before either.
  const { id, batch, allNum } = list.find((row) => row.batch && row.usableNum > 100)!
  // Goes straight to the API once the screen is open, bypassing the screen's own form, just as a
  // colleague's withdrawal would.
  await takeOut({ id, num: 40, remark: '', shelfNum: '' })
  await press('操作', rowOf(batch))
  await press('出库')
  await fill('数量', '10')
  await press('提交')
  // With an `allNum` of 1,250 the row must show 1,200. Subtracting just the 10 entered here from
  // the amount loaded at first would give 1,240. The 'en' format supplies the comma between
  // thousands.
  expect(rowOf(batch).textContent).toContain(` ${(allNum - 50).toLocaleString('en')} `.trim())
})
