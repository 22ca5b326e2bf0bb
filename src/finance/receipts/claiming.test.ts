// @vitest-environment happy-dom
import { openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { test } from 'vitest'
import ReceiptList from './ReceiptList.vue'

useOwnService()

test('what was claimed for a wrong order can be claimed again at once', async () => {
  await openScreen(ReceiptList, { as: 'sales', query: { role: 'sale' } })
  const act = async (name: string) => {
    await press('操作', rowOf('Copperlane Home Ltd'))
    await press(name)
  }
  await act('订单认领状态')
  await press('取消', rowOf('SO2'))
  await press('OK')
  await press('关闭')
  await act('认领')
  await see('订单已认领0未认领4,200')
})
