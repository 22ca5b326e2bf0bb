import { seedPayments } from './payments'

export function seedFinance() {
  seedPayments()
}
