/** What happens to inquiries, quotations, PIs and orders while lists and details show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** An offer was created or changed. */
    offerSaved: { id: number }
  }
}

export {}
