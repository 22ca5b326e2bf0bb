import { shallowReactive } from 'vue'
import type { MapPlace, Point } from './map.api'

/** A search and its places, as far as they have been loaded. */
export interface FoundPlaces {
  id: number
  places: MapPlace[]
}

interface MapSession {
  /** Where the next search is made. */
  centre: Point
  current?: FoundPlaces
}

const initial = (): MapSession => ({ centre: { latitude: 40.7, longitude: -74 }, current: undefined })

/** The state that the map's next screen begins with; it is reset when the user changes. */
export const mapSession = shallowReactive(initial())
export const endMapSession = () => void Object.assign(mapSession, initial())
