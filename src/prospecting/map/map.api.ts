import { $http, ensureLists, queryText } from '@/foundation'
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
  /** JSON, or what it says: see `readExtras`. */
  rawJson?: string | object
  /** Its contacts have been looked for. */
  dig?: boolean
  /** That needs no word to the service. */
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

/** The centre counts, whatever part of the map is in sight. */
const zoom = 11

export const searchPlaces = (key: string, { latitude, longitude }: Point) =>
  ensureLists($http.get<Found>('googleMap/searchCompanyOnMap' + queryText({ key, latitude, longitude, zoom })), 'list')
export const getMorePlaces = (recordId: number) =>
  ensureLists($http.get<Found>(`googleMap/loadRecordPage?recordId=${recordId}`), 'list')
export const getPlaces = (recordsId: number) =>
  ensureLists($http.get<Found>(`googleMap/getDetail?recordsId=${recordsId}`), 'list')

export async function getMapSearches({ index }: PageQuery) {
  const reply = await $http.getList<MapSearch>(`googleMap/getPreservedRecords?page=${index}`)
  const { data: total = 0 } = await $http.get<number>('googleMap/getPreservedRecordsPageInfo')
  return { ...reply, data: reply.data && { list: reply.data, total } }
}
export const deleteMapSearch = (recordId: number) => $http.delete(`googleMap/deleteRecord?recordId=${recordId}`)

/** Has the service look for a place's contacts. */
export const digPlace = (detailId: number) => $http.do(`googleMap/digDetail?detailId=${detailId}`)
/** Gives the number under which a place is found on WhatsApp, if the service knows better: nobody waits long for that. */
export const submitPhone = (query: { phone: string; areaCodePhone: string } & Point) =>
  $http.get<string>('googleMap/submitPhoneAreaCode' + queryText(query), { timeout: 5000 })
