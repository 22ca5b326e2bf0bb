/*
 * Plays the part of a search for companies on a map, without asking any outside service. The
 * places are made up by a random generator that is restarted from the keyword, the centre and the
 * page number. A search is stored for its user together with the places found so far, and loading
 * a further page appends to that record. The number of stored places tells which page comes next.
 * Reading, deleting and marking places work only on the caller's own searches.
 */
import { setTimeout as pause } from 'node:timers/promises'
import type { MapPlace, MapSearch } from '../../../src/prospecting/map/map.api'
import { actions, data, done, refuse } from '../../actions'
import { plainName } from '../../customers/companyMatch'
import { fileOrigin, storeFile } from '../../files'
import { ownRecord } from '../../people'
import { random, randomBetween, randomItem, restartRandom } from '../../random'
import { collection, pageOf, type Row } from '../../records'
import { now } from '../../time'
import { siteOf } from '../sites'
import { nearestTown } from './towns'

/**
 * `places` holds the places of all pages loaded so far, in the order of loading.
 */
interface StoredSearch extends MapSearch, Row {
  user_id: number
  places: MapPlace[]
}

export const mapSearches = collection<StoredSearch>('mapSearches')

/**
 * Pairs of a file name and its drawing. The index gives the name, the colour only changes the
 * front of the building.
 */
const photos = ['#c98f5a', '#7d9c84', '#8fa3b8', '#c7a94e', '#a7809b'].map((colour, index) => [
  `place-${index}.svg`,
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 240"><rect width="320" height="240" fill="#dfe9ef"/>' +
    `<path d="M30 210V96l130-54 130 54v114z" fill="${colour}"/><path d="M60 210v-78h88v78zm118-78h80v46h-80z" fill="#fff8"/></svg>`,
])
/**
 * `photo` merely builds an address from a name, so the drawings have to be stored under these same
 * names before a client can load them.
 */
export const storePhotos = () => photos.forEach(([name, drawing]) => storeFile(name, drawing, name))
const photo = () => `${fileOrigin}/files/${randomItem(photos)[0]}`

const owners = ['Hudson', 'Maple', 'Harbor', 'Anchor', 'Union', 'Lantern', 'Bridge', 'Corner', 'Summit', 'Willow']
const kinds = ['Supply', 'Store', 'Outlet', 'Wholesale', 'Depot', '& Sons', 'Import']
const week = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'].map((day) => `${day}: 9:00–18:00`)

/** A place's further data as JSON, which is broken or missing in some places. */
function extras(index: number) {
  if (index === 3) return '{"rating": 4.'
  if (index === 5) return ''
  const rating = randomBetween(30, 50) / 10
  // The shape differs on purpose between places: odd indexes have `hours` as text, even ones a
  // nested list of weekdays. Indexes 0 and 4 have an empty list of photos.
  return JSON.stringify({
    rating,
    reviews: randomBetween(3, 900),
    price: randomItem(['$', '$$', '']),
    ...(index % 2 ? { hours: '9:00–18:00' } : { operating_hours: { weekday_text: week } }),
    open_state: randomItem(['Open ⋅ Closes 6 PM', 'Closed ⋅ Opens 9 AM']),
    service_options: { delivery: random() < 0.6, takeout: random() < 0.4 },
    photos: Array.from({ length: index % 4 ? randomBetween(1, 5) : 0 }, () => ({ image: photo() })),
  })
}

const pageCount = 3

/** The same search always finds the same places around its centre. */
function findPlaces(keyword: string, latitude: number, longitude: number, page: number): MapPlace[] {
  if (page > pageCount) return []
  // All random values below follow from this text, in the order in which they are drawn, so an
  // added or moved draw changes everything after it. Centres are rounded: latitudes 40.712 and
  // 40.714 both count as 40.71. With the page in the text, each page gets its own draws.
  restartRandom([plainName(keyword), latitude.toFixed(2), longitude.toFixed(2), page].join())
  const { code, english } = nearestTown(latitude, longitude)
  // Makes "garden chairs" into "Garden chairs". The `u` flag keeps a first character outside the
  // basic plane in one piece.
  const goods = keyword.trim().replace(/^./u, (letter) => letter.toUpperCase())
  // The index decides which data a place lacks, so every filled page has the same gaps: 2 has no
  // phone, 1 and 5 have no website, and only 0, 3 and 6 have a description. The 8 is also the
  // divisor by which `googleMap/loadRecordPage` works out the page.
  return Array.from({ length: 8 }, (_, index) => {
    const name = `${randomItem(owners)} ${goods} ${randomItem(kinds)}`
    // From "212 345 6789" most places get "(212) 345-6789", while index 4 gets "+44 212 345 6789".
    // The digits are drawn for index 2 as well, although its phone stays empty.
    const digits = `${randomBetween(201, 989)} ${randomBetween(200, 999)} ${randomBetween(1000, 9999)}`
    return {
      id: mapSearches.next * 100 + page * 10 + index,
      name,
      address: `${randomBetween(1, 900)} ${randomItem(['Main Street', 'Harbour Road', 'Market Square'])}, ${english}`,
      phone:
        index === 2
          ? ''
          : index === 4
            ? `+44 ${digits}`
            : `(${digits.slice(0, 3)}) ${digits.slice(4).replace(' ', '-')}`,
      website: index % 4 === 1 ? '' : `https://www.${siteOf(name, code)}/`,
      description: index % 3 ? '' : `${goods} for shops, hotels and private gardens.`,
      thumb: index % 4 ? '' : photo(),
      latitude: latitude + (random() - 0.5) * 0.22,
      longitude: longitude + (random() - 0.5) * 0.34,
      rawJson: extras(index),
      dig: false,
    }
  })
}

/**
 * Finds the first page and stores it as a new search of the user. The given centre is kept
 * unrounded, because later pages are made from it.
 */
export function storeMapSearch(user_id: number, keyword: string, latitude: number, longitude: number) {
  const places = findPlaces(keyword, latitude, longitude, 1)
  return mapSearches.add({ user_id, keyword, requestTime: now(), latitude, longitude, places })
}

actions({
  async 'googleMap/searchCompanyOnMap'({ user, args }) {
    const [latitude, longitude] = [Number(args.latitude), Number(args.longitude)]
    // One check covers both coordinates, since a sum with NaN is NaN. Missing coordinates also
    // become NaN and are refused.
    if (!args.key || Number.isNaN(latitude + longitude)) refuse('参数错误')
    await pause(700)
    const { id, places } = storeMapSearch(user.id, String(args.key), latitude, longitude)
    return data({ list: places, recordsId: id })
  },
  async 'googleMap/loadRecordPage'(call) {
    const { id, keyword, latitude, longitude, places } = ownRecord(call, mapSearches, call.args.recordId)
    await pause(500)
    // 16 stored places give 16 / 8 + 1, thus page 3. With 24 the result is page 4, which lies
    // beyond `pageCount`: the list is empty and the record keeps its places, so further calls get
    // the same answer.
    const list = findPlaces(keyword, Number(latitude), Number(longitude), places.length / 8 + 1)
    mapSearches.save({ id, places: [...places, ...list] })
    return data({ list, recordsId: id })
  },
  'googleMap/getDetail'(call) {
    // The id is read from `recordsId` here, but from `recordId` when loading a page or deleting.
    const { id, places } = ownRecord(call, mapSearches, call.args.recordsId)
    return data({ list: places, recordsId: id })
  },

  'googleMap/getPreservedRecords'({ user, args }) {
    // `toReversed` makes a copy, so the order of the list it is called on doesn't change.
    const { list } = pageOf(mapSearches.by('user_id', user.id).toReversed(), { index: args.page, size: 10 })
    // The places are left out of the overview of searches; `googleMap/getDetail` delivers them.
    return data(list.map(({ places: _, ...search }) => search))
  },
  'googleMap/getPreservedRecordsPageInfo': ({ user }) => data(mapSearches.by('user_id', user.id).length),
  'googleMap/deleteRecord'(call) {
    mapSearches.remove(ownRecord(call, mapSearches, call.args.recordId).id)
    return done()
  },

  'googleMap/digDetail'({ user, args }) {
    const id = Number(args.detailId)
    // The client sends only the place's id, so the search that contains it has to be found first.
    // Looking through the caller's searches alone means that places of other users are refused.
    const search = mapSearches.by('user_id', user.id).find(({ places }) => places.some((place) => place.id === id))
    if (!search) refuse('参数错误')
    // Builds a new list in which just this place is replaced, and hands that to `save`.
    const places = search.places.map((place) => (place.id === id ? { ...place, dig: true } : place))
    mapSearches.save({ id: search.id, places })
    return done()
  },
  'googleMap/submitPhoneAreaCode': ({ args }) => data(String(args.areaCodePhone ?? '')),
})
