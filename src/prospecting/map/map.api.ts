import { $http, queryText } from '@/foundation'
import type { PageQuery } from '@/foundation/kit'

/** A point on the map, in degrees. */
export interface Point {
  latitude: number | string
  longitude: number | string
}

/** A company on the map. */
export interface MapPlace extends Point {
  id: number
  name: string
  address?: string
  /** Often without its country's code. */
  phone?: string
  website?: string
  description?: string
  /** Address of a picture. */
  thumb?: string
  /**
   * JSON of further data, all of which may be missing: `rating`, `reviews`, `price`, `open_state`, `hours`, `photos` (a
   * list of `{image}`) and `service_options` (`delivery`, `takeout`, `dine_in`).
   */
  rawJson?: string | object
  /** The place's contacts have been searched for. */
  dig?: boolean
  /** The service isn't told when the place's contacts are searched for. */
  noDigDetail?: boolean
}

/** A stored search, with the centre where it was made. */
export interface MapSearch extends Point {
  id: number
  keyword: string
  requestTime: string
}

interface Found {
  list: MapPlace[]
  recordsId: number
}

/** Fixed, as the service always searches around the centre, also when the user has zoomed the map. */
const zoom = 11

export const searchPlaces = (key: string, { latitude, longitude }: Point) =>
  $http.get<Found>('googleMap/searchCompanyOnMap' + queryText({ key, latitude, longitude, zoom }))
export const getMorePlaces = (recordId: number) => $http.get<Found>(`googleMap/loadRecordPage?recordId=${recordId}`)
export const getPlaces = (recordsId: number) => $http.get<Found>(`googleMap/getDetail?recordsId=${recordsId}`)

export async function getMapSearches({ index }: PageQuery) {
  const reply = await $http.getList<MapSearch>(`googleMap/getPreservedRecords?page=${index}`)
  const { data: total = 0 } = await $http.get<number>('googleMap/getPreservedRecordsPageInfo')
  return { ...reply, data: reply.data && { list: reply.data, total } }
}
export const deleteMapSearch = (recordId: number) => $http.delete(`googleMap/deleteRecord?recordId=${recordId}`)

/** Tells the service that a place's contacts are searched for. */
export const digPlace = (detailId: number) => $http.do(`googleMap/digDetail?detailId=${detailId}`)
/**
 * The place's number on WhatsApp, if the service has a better one than `areaCodePhone`. The chat opens without it after
 * five seconds.
 */
export const submitPhone = (query: { phone: string; areaCodePhone: string } & Point) =>
  $http.get<string>('googleMap/submitPhoneAreaCode' + queryText(query), { timeout: 5000 })
