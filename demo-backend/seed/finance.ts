/*
 * Runs the payment, invoice and receipt seeds, in that order.
 */
import { seedInvoices } from './invoices'
import { seedPayments } from './payments'
import { seedReceipts } from './receipts'

export function seedFinance() {
  seedPayments()
  seedInvoices()
  seedReceipts()
}
