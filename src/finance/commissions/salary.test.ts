/*
 * Checks the text that lists the documents behind a commission, and how a person's last settings
 * complete a new row.
 */
import { expect, test } from 'vitest'
import { detailText, missingSettings, newSalary } from './salary'

/**
 * The cast admits what `Salary` forbids, such as type 7 or null as the detail.
 */
const detail = (type: number, allMoneyDetail: unknown) => detailText({ ...newSalary(1), type, allMoneyDetail } as never)

// Type 2 multiplies: 100 × 6.5 = 650; without a rate, type 5 gives 0. Unix seconds fall on a day
// that depends on the time zone, hence the patterns.
test.each([
  [
    1,
    [
      { waybillCode: 'W001', accountingQueryDate: '2024-05-01 10:00:00', profit: 1200 },
      { waybillCode: 'W002', accountingQueryDate: '2024-05-03', profit: 800 },
    ],
    '(W001,2024-05-01,1200),(W002,2024-05-03,800)',
  ],
  [2, [{ waybillCode: 'W1', createTime: 1714500000, money: 100, exchangeRate: 6.5 }], /^\(W1,2024-\d\d-\d\d,650\)$/],
  [5, '[{"offer_number":"S1","createTime":1714500000,"money":100}]', /^\(S1,.*,0\)$/],
  [6, [{ offer_number: 'S2', gmt_create: '2024-05-02', total_money: 0.1, exchange_rate: 3 }], '(S2,2024-05-02,0.3)'],
  [4, '{"broken', ''],
  [7, [{ offer_number: 'S3' }], ''],
  [1, null, ''],
])('documents behind an amount of type %i', (type, entries, text) => {
  expect(detail(type, entries)).toEqual(typeof text === 'string' ? text : expect.stringMatching(text))
})

test("a person's last settings fill what is empty only", () => {
  const last = { ...newSalary(2), baseSalary: 5000, type: 3 as const, level1Rate: 2 }
  const row = { ...newSalary(2), baseSalary: 6000, level1Rate: 0 }
  // The 0 in `level1Rate` counts as empty and becomes 2, 6000 stays, and `id` 9 isn't taken over
  // because it is no setting.
  expect({ ...row, ...missingSettings(row, { ...last, id: 9 } as typeof last) }).toEqual({ ...last, baseSalary: 6000 })
})
