import { shallowReactive } from 'vue'
import type { MapPlace, Point } from './map.api'

/** A search and the places that are known of it. */
export interface FoundPlaces {
  id: number
  places: MapPlace[]
}

interface MapSession {
  /** Where the next search is made. */
  centre: Point
  current?: FoundPlaces
}

const fresh = (): MapSession => ({ centre: { latitude: 40.7, longitude: -74 }, current: undefined })

/** What the map's next screen begins with; it ends with the user. */
export const mapSession = shallowReactive(fresh())
export const endMapSession = () => void Object.assign(mapSession, fresh())
