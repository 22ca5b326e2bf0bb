// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { session, type SessionUser } from '../session/session'
import { percent } from './decimals'
import * as f from './formatters'

/**
 * Built from local time, as the formatters print local time, so the expected texts hold in every
 * time zone. Month 2 is March.
 */
const seconds = new Date(2024, 2, 5, 8, 4).getTime() / 1000
/**
 * Stands for a table row. With an empty cell, several formatters fall back to their first
 * argument, and an object there must give an empty text.
 */
const row = { id: 1 }

// Calls with three arguments imitate a table column, those with one a template. A missing date
// must not reach dayjs as undefined, which would mean the current time.
test.each<[string, unknown, string]>([
  ['a time in a column', f.timestampFormatter(row, {}, seconds), '2024-03-05 08:04'],
  ['a time in a template', f.timestampFormatter(seconds), '2024-03-05 08:04'],
  ['no time in a column', f.timestampFormatter(row, {}, 0), ''],
  ['no time in a plain column', f.tableTimestampFormatter(row, {}, null), ''],
  ['a short time', f.timestamp2ShortFormatter(row, {}, seconds), '2024-03-05'],
  ['a date text', f.longDate2ShortFormatter(row, {}, '2024-03-05 23:30:00'), '2024-03-05'],
  ['a bare date text', f.longDate2ShortFormatter('2024-03-05'), '2024-03-05'],
  ['a row without a date', f.longDate2ShortFormatter(row, {}, undefined), ''],
  ['a missing date', f.getShortTimeStr(undefined as never), ''],
  ['0 percent', [0, '13', 7.125].map(percent).join(), '0%,13%,7.125%'],
  ['no percentage', [null, undefined, ''].map(percent).join(''), ''],
  ['0 percent in a column', f.percentFormatter(row, {}, 0), '0 %'],
  ['a percentage in a template', f.percentFormatter('12.5'), '12.5 %'],
  ['no percentage in a column', [null, undefined, ''].map((rate) => f.percentFormatter(row, {}, rate)).join(''), ''],
  ['a follow-up in a template', f.summaryTypeFormatter(3), '手动添加'],
  ['an unknown follow-up', f.summaryTypeFormatter(row, {}, 9), ''],
  ['a log row', f.companyLogTypeFormatter({ type2: 6 }), '移至公海'],
  [
    'goods from stock',
    f.dispatchSourceFormatter({ type: '库存', inoutCode: 'IN7', batch: 'B2' }),
    '库存发货 单号:IN7 批次号:B2',
  ],
  [
    'goods from a purchase',
    f.dispatchSourceFormatter({ type: '采购', purchaseCode: 'PO7', supplierCompanyName: '东方五金' }),
    '采购发货 单号:PO7 供应商:东方五金',
  ],
  ['goods from elsewhere', f.dispatchSourceFormatter({}), ''],
])('%s', (_what, text, expected) => expect(text).toBe(expected))

const product = { price_type: 2, purchaseCurrency: 'CNY', purchase: 12.5, currency: 'USD', price: 3, basic_profit: 20 }

// Price type 1 drops the purchase price even if the rights allow it, so [505] leaves nothing
// there. Parts that are left out leave no separator behind.
test.each([
  [[504], 2, '采购指导价:CNY 12.5,销售指导价:USD 3,利润率:20%'],
  [[504], 1, '销售指导价:USD 3,利润率:20%'],
  [[505], 2, '采购指导价:CNY 12.5'],
  [[505], 1, ''],
  [[506], 2, '销售指导价:USD 3'],
  [[], 2, ''],
])('with rights %j, a product of price type %i reads "%s"', (auths, price_type, text) => {
  // Must be set before the formatter runs, because the rights are checked during the call.
  session.user = { auths } as unknown as SessionUser
  expect(f.productSalePriceFormatter({ ...product, price_type })).toBe(text)
})

test('the icon of a file follows its last extension', () => {
  const names = ['a.PDF', 'a.tar.gz', 'a.bmp', 'a.b.docx', 'png', null]
  // Only the part after the last dot counts, so 'a.tar.gz' is looked up as 'gz', which no icon
  // lists. A name without a dot is its own suffix, which makes 'png' an image.
  expect(names.map(f.getFileSuffixIcon)).toEqual(['pdf', 'files', 'files', 'word', 'image', 'files'])
})

test('an upload stays below 200 MB', async () => {
  expect(f.fileBeforeUpload({ size: 209_715_199 })).toBe(true)
  // 200 × 1024 × 1024 is 209,715,200, and the limit itself is already too large.
  expect(f.fileBeforeUpload({ size: 209_715_200 })).toBe(false)
  await vi.waitFor(() => expect(document.body.textContent).toContain('上传文件大小不能超过200MB!'))
})

test('years run from this one down to 2018', () => {
  vi.useFakeTimers({ now: new Date(2020, 5, 1) })
  // The list has year - 2017 entries, so 2020 gives three.
  expect(f.selectedYears()).toEqual([2020, 2019, 2018])
  expect(f.appendDayFromNow(30)).toBe('2020-07-01')
  expect(f.minusYearFromNow(1)).toBe('2019-06-01')
  expect(f.getYearStart()).toBe('2020-01-01')
  vi.useRealTimers()
})

test('"copied" shows beside the pointer for a second', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  // Fake timers must be in place before the copy, or the timer that hides the tooltip would run on
  // the real clock.
  vi.useFakeTimers()
  await f.copyText('PO7', { clientX: 300, clientY: 200 })
  const tooltip = document.getElementById('el-tooltip')!
  expect(writeText).toHaveBeenCalledWith('PO7')
  // The tooltip sits 50 pixels above the pointer: 200 - 50 is 150.
  expect([tooltip.textContent, tooltip.style.left, tooltip.style.top]).toEqual(['已复制', '300px', '150px'])
  vi.advanceTimersByTime(1000)
  expect(tooltip.style.display).toBe('none')
  writeText.mockRejectedValue(new Error('refused'))
  // The event is passed so that a tooltip could appear at all. The copy is awaited first, so a
  // refusal reaches the caller before "copied" is shown.
  await expect(f.copyText('PO8', {})).rejects.toThrow('refused')
  expect(tooltip.style.display).toBe('none')
  vi.useRealTimers()
})
