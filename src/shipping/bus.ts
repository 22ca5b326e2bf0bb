import type { WaybillTrace } from './shipping.types'

/** Tells lists of changes to the shipments that they show. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A user has entered the day on which the goods were loaded. */
    updateSjzyDate: WaybillTrace & { id: number }
  }
}

export {}
