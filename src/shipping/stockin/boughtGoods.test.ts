// @vitest-environment happy-dom
import { openScreen, press, see, useOwnService } from '@build/openScreen'
import { test } from 'vitest'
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
