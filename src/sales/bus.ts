/** Tells open lists and details that the records they show have changed. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** An offer was created or changed. */
    offerSaved: { id: number }
  }
}

export {}
