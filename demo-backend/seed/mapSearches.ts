/*
 * Stores three map searches for each of two users and then moves their request times into the
 * past.
 */
import { mapSearches, storeMapSearch, storePhotos } from '../prospecting/map/searches'
import { daysAgo } from '../time'

export function seedMapSearches() {
  storePhotos()
  const [admin, sales] = [1, 3]
  const places: [keyword: string, latitude: number, longitude: number][] = [
    ['hotel supply', 60.1, 19.93],
    ['garden lantern', 51.45, -2.59],
    ['furniture', 53.55, 9.99],
  ]
  for (const user of [sales, admin])
    places.forEach(([keyword, latitude, longitude], index) => {
      const { id } = storeMapSearch(user, keyword, latitude, longitude)
      // Indexes 0, 1 and 2 give 12, 8 and 4 days back.
      mapSearches.save({ id, requestTime: daysAgo(12 - index * 4, '15:10') })
    })
}
