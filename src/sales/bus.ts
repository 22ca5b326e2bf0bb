/** What happens to inquiries, quotations, PIs and orders while lists and details show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** One was written, or written anew. */
    offerSaved: { id: number }
  }
}

export {}
