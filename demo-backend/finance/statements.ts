import { compareNames } from '../customers/companyNames'
import { groupsOf, normalized } from '../lists'
import { collects, type StoredReceipt } from '../flow/records'

/** Bank statements are imported again once they have grown: their earlier rows are registered already. */

export type StatementRow = Required<StoredReceipt>['statement']

const moneyOf = ({ registrationDate, currencyEname, money }: StatementRow) =>
  [registrationDate.slice(0, 10), currencyEname, money].join()
/** A receipt as its bank statement had it, if it was imported; else as it was typed. */
const originalOf = (receipt: StoredReceipt): StatementRow => receipt.statement ?? receipt

/** The rows of a bank statement whose money isn't registered yet, neither by an earlier import nor by hand. */
export function newRows(statement: StatementRow[]) {
  const receipts = groupsOf(collects.rows, (receipt) => moneyOf(originalOf(receipt)))
  const rows = groupsOf(statement, moneyOf)
  return new Set([...rows].flatMap(([money, alike]) => rowsWithoutReceipt(alike, receipts.get(money) ?? [])))
}

/**
 * Of rows and receipts with the same day, currency and amount, finds the pairs, the surest first, and returns the rows that
 * are left. Each receipt stands for one row, even if some rows are equal.
 */
function rowsWithoutReceipt(rows: StatementRow[], receipts: StoredReceipt[]) {
  const [openRows, openReceipts] = [new Set(rows), new Set(receipts)]

  const comparePayers = ({ payName }: StatementRow, receipt: StoredReceipt) =>
    compareNames(payName, originalOf(receipt).payName)
  const mayBeFromAnother = (row: StatementRow, receipt: StoredReceipt) =>
    [...openRows].some((other) => comparePayers(other, receipt) && compareNames(other.payName, row.payName) !== 'same')
  const payerTests: ((row: StatementRow, receipt: StoredReceipt) => boolean)[] = [
    (row, receipt) => normalized(row.payName) === normalized(originalOf(receipt).payName),
    (row, receipt) => comparePayers(row, receipt) === 'same',
    // People shorten the payers that they type; banks don't.
    (row, receipt) => !receipt.statement && comparePayers(row, receipt) === 'part' && !mayBeFromAnother(row, receipt),
  ]
  const haveSameNumber = (row: StatementRow, receipt: StoredReceipt, mayLack: boolean) => {
    const [one, other] = [row, originalOf(receipt)].map(({ collectCode2 }) => normalized(collectCode2))
    return one === other || (mayLack && (!one || !other))
  }

  for (const isPayer of payerTests)
    // The number may have been typed later, here or in the sheet.
    for (const mayLackNumber of [false, true])
      for (const row of openRows) {
        const found = [...openReceipts].find(
          (receipt) => haveSameNumber(row, receipt, mayLackNumber) && isPayer(row, receipt),
        )
        if (!found) continue
        openRows.delete(row)
        openReceipts.delete(found)
        collects.save({ id: found.id, statement: found.statement ?? row })
      }
  return [...openRows]
}
