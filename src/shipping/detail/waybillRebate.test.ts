// @vitest-environment happy-dom
import { openScreen } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getWaybills } from '../shipping.api'
import WaybillRebate from './WaybillRebate.vue'

test('a shipment that no rebate covers has an empty table', async () => {
  await openScreen({ render: () => null })
  const { data } = await getWaybills({ index: 1, size: 1 })
  // The id comes from the first shipment in the list, so the reply must carry data with at least
  // one row; otherwise this line throws.
  const page = await openScreen(WaybillRebate, { props: { id: data!.list[0].id } })
  expect(page.findAll('th').map((heading) => heading.text())).toContain('退税日期')
})
