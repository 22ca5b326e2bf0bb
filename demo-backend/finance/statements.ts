import dayjs from 'dayjs'
import { withoutZeros } from '../cells'
import { compareNames } from '../customers/companyNames'
import { groupsOf, normalized } from '../lists'
import { collects, type StoredReceipt } from '../flow/records'

/** Bank statements are imported again once they have grown: their earlier rows are registered already. */

export type StatementRow = Required<StoredReceipt>['statement']

const moneyOf = ({ registrationDate, currencyEname, money }: StatementRow) =>
  [registrationDate.slice(0, 10), currencyEname, money].join()
/** A receipt as its bank statement had it, if it was imported; else as it was typed. */
const originalOf = (receipt: StoredReceipt): StatementRow => receipt.statement ?? receipt

/**
 * Finds the receipt of each row of a bank statement: the `same` payment, registered by an earlier import or by hand, or else a
 * `similar` one, which may be the same.
 */
export function compareStatement(statement: StatementRow[]) {
  const found = new Map<StatementRow, { same?: StoredReceipt; similar?: StoredReceipt }>()
  const others = new Set(collects.rows)
  function findBy(rowOf: (receipt: StoredReceipt) => StatementRow) {
    const receipts = groupsOf(others, (receipt) => moneyOf(rowOf(receipt)))
    const rows = statement.filter((row) => !found.has(row))
    for (const [money, alike] of groupsOf(rows, moneyOf))
      for (const [row, same] of pairsOf(alike, receipts.get(money) ?? [], rowOf)) {
        found.set(row, { same })
        others.delete(same)
      }
  }
  findBy(originalOf)
  // The client's own list, exported and imported again, has corrected receipts as they are now.
  findBy((receipt) => receipt)
  const left = [...others]
  for (const row of statement) if (!found.has(row)) found.set(row, { similar: similarReceipt(row, left) })
  return found
}

/**
 * The one of these receipts that may be the same payment as a new row: people often type the day on which they heard of it, or
 * correct the order's number in a sheet that they have imported.
 */
const similarReceipt = (row: StatementRow, receipts: StoredReceipt[]) =>
  receipts.find((receipt) => {
    const { registrationDate, currencyEname, money, payName } = originalOf(receipt)
    return (
      currencyEname === row.currencyEname &&
      money === row.money &&
      Math.abs(dayjs(registrationDate).diff(row.registrationDate, 'day')) <= (receipt.statement ? 0 : 7) &&
      !!compareNames(row.payName, payName)
    )
  })

/**
 * Of rows and receipts with the same day, currency and amount, finds the pairs, the surest first. Each receipt stands for one
 * row, even if some rows are equal.
 */
function pairsOf(rows: StatementRow[], receipts: StoredReceipt[], rowOf: (receipt: StoredReceipt) => StatementRow) {
  const pairs: [StatementRow, StoredReceipt][] = []
  const [openRows, openReceipts] = [new Set(rows), new Set(receipts)]

  const comparePayers = ({ payName }: StatementRow, receipt: StoredReceipt) =>
    compareNames(payName, rowOf(receipt).payName)
  const mayBeFromAnother = (row: StatementRow, receipt: StoredReceipt) =>
    [...openRows].some((other) => comparePayers(other, receipt) && compareNames(other.payName, row.payName) !== 'same')
  const payerTests: ((row: StatementRow, receipt: StoredReceipt) => boolean)[] = [
    (row, receipt) => normalized(row.payName) === normalized(rowOf(receipt).payName),
    (row, receipt) => comparePayers(row, receipt) === 'same',
    // People shorten the payers that they type; banks don't.
    (row, receipt) => !receipt.statement && comparePayers(row, receipt) === 'part' && !mayBeFromAnother(row, receipt),
  ]
  const haveSameNumber = (row: StatementRow, receipt: StoredReceipt, mayLack: boolean) => {
    const [one, other] = [row, rowOf(receipt)].map(({ collectCode2 }) => withoutZeros(normalized(collectCode2)))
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
        pairs.push([row, found])
      }
  return pairs
}
