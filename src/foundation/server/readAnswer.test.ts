/*
 * Checks how `readAnswer` turns JSON texts into values: which nulls become lists or undefined,
 * which ids become numbers, and how dates are shortened or moved to local time.
 */
import { expect, test, vi } from 'vitest'
import { readAnswer } from './readAnswer'

// Fixes local time at UTC+8: 16:00Z on 28 February is midnight of 1 March, so the time is dropped,
// while midnight at +00:00 counts as a time and becomes 08:00.
vi.stubEnv('TZ', 'Asia/Shanghai')

test.each([
  [
    '{"total":0,"list": null,"costList":null,"company":null,"roles":null}',
    { total: 0, list: [], costList: [], company: undefined, roles: [] },
  ],
  [String.raw`{"text":"\"list\":null"}`, { text: '"list":null' }],
  ['{"id":"12","user_id": "0","companyid":"-7","labelids":"3"}', { id: 12, user_id: 0, companyid: -7, labelids: '3' }],
  [
    '{"pageId":"104233726169430","message_id":"012","pid":"80473513"}',
    { pageId: '104233726169430', message_id: '012', pid: '80473513' },
  ],
  ['{"time":"2026-03-01T00:30:05.123Z"}', { time: '2026-03-01 08:30:05' }],
  ['{"day":"2026-02-28T16:00:00Z"}', { day: '2026-03-01' }],
  [
    '["2027-01-01T00:00:00-08:00","2027-01-01T00:00+0100","2027-01-01T00:00:00+00:00"]',
    ['2027-01-01', '2027-01-01', '2027-01-01 08:00:00'],
  ],
  ['["2026-03-01T00:00:00","2026-03-01T09:05:00","2026-03-01T09:05+01:00"]', ['2026-03-01', '2026-03-01 09:05:00', '2026-03-01 16:05:00']], // prettier-ignore
  ['{"text":"from 2026-03-01T00:30:00Z on"}', { text: 'from 2026-03-01T00:30:00Z on' }],
])('%s', (text, answer) => expect(readAnswer(text)).toEqual(answer))

test('a null becomes undefined: default values apply, and a spread record still empties the field', () => {
  // Only fields of objects lose their null. List elements keep it, since `normalize` doesn't pass
  // arrays to `withoutNulls`.
  const row = readAnswer('{"code":null,"prices":[3,null]}') as { code?: string; prices: unknown[] }
  const { code = '-', prices } = row
  expect([code, prices]).toEqual(['-', [3, null]])
  expect({ code: 'A1', ...row }.code).toBeUndefined()
})

test('an empty answer is an error', () => expect(() => readAnswer('')).toThrow())
