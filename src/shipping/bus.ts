import type { WaybillTrace } from './shipping.types'

/** What happens to shipments and their goods while lists show them. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** The day of the actual shipping was entered. */
    updateSjzyDate: WaybillTrace & { id: number }
  }
}

export {}
