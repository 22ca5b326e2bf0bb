import { shallowReactive } from 'vue'
import type { MapPlace, Point } from './map.api'

interface MapSession {
  /** Where the next search is made. */
  centre: Point
  /** The last search, and the places that are known of it. */
  current?: { id: number; places: MapPlace[] }
}

const fresh = (): MapSession => ({ centre: { latitude: 40.7, longitude: -74 }, current: undefined })

/** Outlasts the screen, and ends with the user. */
export const mapSession = shallowReactive(fresh())
export const endMapSession = () => void Object.assign(mapSession, fresh())
