// @vitest-environment happy-dom
import { choose, openScreen, rowOf, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import RateAdjustments from './RateAdjustments.vue'

useOwnService()

test('after a change of the base currency, the rates of the table are in the new one', async () => {
  await openScreen(RateAdjustments, { as: 'admin' })
  expect(rowOf('EUR').textContent).toContain('7.72')
  await choose('默认基准币种', 'USD')
  // The pattern is anchored at the start: the rate right after EUR must now be 1.087, so a 7.72
  // left there fails.
  expect(rowOf('EUR').textContent).toMatch(/^EUR1\.087.*01\.077465修改/)
})
