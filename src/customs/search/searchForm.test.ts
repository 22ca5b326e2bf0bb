// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ProductTag } from '../customs.types'
import { tradesOf } from '../results/requests'
import { applyTag, freshForm, isFilled, requestOf } from './searchForm'

// Months count from 0, so this is 29 February 2028, a leap day: one year earlier has no such date,
// and the span has to start on the 28th.
beforeEach(() => vi.useFakeTimers({ now: new Date(2028, 1, 29, 9) }))
afterEach(() => vi.useRealTimers())

test("a request has the form's lists as texts, and later edits of the form don't change it", () => {
  const form = freshForm()
  const request = requestOf(form)
  expect(request).toMatchObject({ date: '2027-02-28,2028-02-29', destState: '全部', isInputPreciseList: '' })
  form.exclude.dest = 'Chile'
  // The exclusions are a nested object, so the request needs its own copy; a shared one would now
  // say Chile.
  expect(request.exclude.dest).toBe('')

  Object.assign(form, { days: null, destState: [], isInputPreciseList: ['3', '1'] })
  // `null` days mean no period at all, unlike `undefined`, which lets the span count. No continent
  // gives an empty text, while all six give "全部".
  expect(requestOf(form)).toMatchObject({ date: '', destState: '', isInputPreciseList: '1,3' })
  Object.assign(form, { span: 'thisYear', days: undefined, destState: ['欧洲', '非洲'] })
  expect(requestOf(form)).toMatchObject({ date: '2028-01-01,2028-02-29', destState: '欧洲,非洲' })
  // A single space counts as filled, since the text isn't trimmed.
  expect([isFilled(form), isFilled({ ...form, SHIPPER: ' ' })]).toEqual([false, true])
})

test('a tag fills the fields that it names, and leaves further exclusions as they were', () => {
  const form = freshForm()
  Object.assign(form.exclude, { hsCode: '9405', purchase: 'A', dest: 'Chile' })
  const tag = { description: 'lamp', hscode: '94', dest: '', original: 'China', exclude: true, excludePurchase: 'B' }
  applyTag(form, tag as ProductTag)
  expect(form).toMatchObject({ GOODS_DESC: 'lamp', HS_CODE: '94', ORIGIN_COUNTRY_TC: 'China', DEST_COUNTRY_TC: '' })
  // The tag has no `excludeHS`, so 9405 stays, while B replaces A. Its empty `dest` clears the
  // searched country, not the excluded one.
  expect(form.exclude).toMatchObject({ checkExclude: true, hsCode: '9405', purchase: 'B', dest: 'Chile' })
  applyTag(form)
  expect(form).toMatchObject({ GOODS_DESC: '', HS_CODE: '', ORIGIN_COUNTRY_TC: '' })
  // Without a tag the exclusions are only switched off; their texts remain.
  expect(form.exclude).toMatchObject({ checkExclude: false, purchase: 'B' })
})

test.each([
  ['1,3', 'CONSIGNEE', '1,2'],
  ['1', 'SHIPPER', '1,3'],
  ['2', 'SHIPPER', '3'],
  ['', 'CONSIGNEE', '2'],
] as const)('the trades of one company: of the exact fields "%s" for %s remain "%s"', (list, party, exact) => {
  // Only the 1 for goods is carried over; the party adds its own number, 2 or 3. So "2" for a
  // supplier becomes "3", and the buyer's exact match is dropped.
  const request = tradesOf({ ...requestOf(freshForm()), isInputPreciseList: list }, party, '<em>A</em> LTD')
  expect(request).toMatchObject({ [party]: '<em>A</em> LTD', csRelationFlag: 1, isInputPreciseList: exact })
})
