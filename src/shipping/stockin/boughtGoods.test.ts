// @vitest-environment happy-dom
import { choose, fill, openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import StockIn from './StockIn.vue'

useOwnService()

test('merchandisers take in what was bought, although they may not see what it cost', async () => {
  await openScreen(StockIn, { as: 'merchandiser' })
  await press('采购单入库')
  await press('查询')
  await press('选中')
  await press('提交')
  await see('入库成功')
})

test('goods can join the stock that has no batch number', async () => {
  await openScreen(StockIn)
  const add = async () => {
    await press('直接入库')
    await press('选中')
    await press('关闭')
  }
  // The first round stores a quantity of 5 with the batch field left untouched; the second round
  // then finds that stock among the batches to choose from.
  await add()
  await fill('入库数量', '5')
  await press('提交')
  await add()
  await choose('批次', '无批次 0.00, 13%')
  // The option reads 无批次, but the field has to stay empty, because an empty `batch` means no
  // batch.
  expect(document.querySelector<HTMLInputElement>('[aria-label="批次"]')!.value).toBe('')
})
