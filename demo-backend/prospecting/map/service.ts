/*
 * Draws map tiles as SVG and answers place lookups from the list of towns. For a tile, the
 * outlines of the land come from the `world-atlas` package, are cut by `geojson-vt` and joined
 * into one path, over which the names of nearby towns are written. Both lookups use the town list
 * alone and don't touch the outlines. The cut outlines are shared by all tiles once the first one
 * has loaded them.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import GeoJSONVT from 'geojson-vt'
import { feature } from 'topojson-client'
import type { Topology } from 'topojson-specification'
import { countries } from '../../countries'
import { download, pages, rawBody } from '../../actions'
import { holds } from '../../lists'
import { nearestTown, towns, type Town } from './towns'

/** Stands in for the map's tile service and for the service that finds places. */

const extent = 4096
/**
 * Undefined until the first call of `land`, then kept for as long as the process runs.
 */
let index: GeoJSONVT | undefined

/** The outlines of the land. They are read with the first tile, because that takes a second. */
function land() {
  if (!index) {
    // An ES module has no `require` of its own; this one is needed to find the data file inside
    // the installed package.
    const file = createRequire(import.meta.url).resolve('world-atlas/land-10m.json')
    const atlas: Topology = JSON.parse(readFileSync(file, 'utf8'))
    // Tiles up to zoom 4 are cut right away, deeper ones when they are asked for. `extent` sets
    // the units of the coordinates, which `drawTile` has to scale back by the same number.
    index = new GeoJSONVT(feature(atlas, atlas.objects.land), { maxZoom: 12, indexMaxZoom: 4, extent, tolerance: 3 })
  }
  return index
}

/** A town's position in a tile, in pixels. `near`: its name may reach into the tile. */
function place({ latitude, longitude }: Town, z: number, x: number, y: number) {
  // This is the Web Mercator projection, in which the world is `2 ** z` tiles wide and high. Cairo
  // at longitude 31.24 and zoom 3 lies at (31.24 / 360 + 0.5) * 8 = 4.69, so in column 4 it is
  // 0.69 of a tile, about 178 pixels, from the left edge.
  const sine = Math.sin((latitude * Math.PI) / 180)
  const across = (longitude / 360 + 0.5) * 2 ** z - x
  const down = (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * 2 ** z - y
  // Names are wider than high, so towns count up to 0.7 of a tile beyond the sides but only 0.2
  // above and below. A name that crosses an edge is drawn by both tiles, each showing its part.
  return { across: across * 256, down: down * 256, near: Math.abs(across - 0.5) < 1.2 && Math.abs(down - 0.5) < 0.7 }
}

function drawTile(z: number, x: number, y: number, language: string) {
  // `getTile` gives null where there is no land, and the tile then shows only water.
  const shapes = (land().getTile(z, x, y)?.features ?? []).flatMap(({ geometry }) => geometry as [number, number][][])
  const outline = shapes.map((ring) => `M${ring.map((point) => point.join(' ')).join('L')}Z`).join('')
  const names = towns.flatMap((town) => {
    const { across, down, near } = place(town, z, x, y)
    // A town with `from` 5 is missing at zoom 4 and appears at 5.
    if (!near || town.from > z) return []
    const name = language.startsWith('zh') ? town.chinese : town.english
    // The name goes into the SVG unescaped, so names in the town list mustn't contain `&` or `<`.
    return `<circle cx="${across}" cy="${down}" r="2"/><text x="${across + 5}" y="${down + 4}">${name}</text>`
  })
  // Later elements cover earlier ones: water, land, names. The path is scaled by 256 / 4096 =
  // 0.0625, and `evenodd` leaves inner rings open as lakes. `paint-order` puts the white outline
  // behind the letters instead of over them.
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><rect width="256" height="256" fill="#cfe2ee"/>' +
    `<path transform="scale(${256 / extent})" fill="#f5f2ea" stroke="#a9c0cf" stroke-width="14" fill-rule="evenodd" d="${outline}"/>` +
    '<g font-family="Noto Sans CJK SC,Microsoft YaHei,PingFang SC,sans-serif" font-size="12" fill="#4a5560" ' +
    `stroke="#fff" stroke-width="3" paint-order="stroke">${names.join('')}</g></svg>`
  )
}

/**
 * Every country code in the town list has to exist in `countries`, otherwise this throws.
 */
const addressOf = ({ code, english }: Town) =>
  `${english}, ${countries.find((country) => country.code === code)!.countryEname}`

pages({
  'outside/map/tiles/:z/:x/:y': ({ args }) =>
    download(
      'tile.svg',
      drawTile(Number(args.z), Number(args.x), Number(args.y), String(args.language)),
      'image/svg+xml',
    ),

  'outside/map/search/fuzzy/json'({ args }) {
    const found = towns.filter((town) => holds(args.query, addressOf(town), town.chinese))
    // A limit that is missing, 0 or not a number becomes 10.
    const results = found.slice(0, Number(args.limit) || 10).map((town) => ({
      address: { freeformAddress: addressOf(town) },
      position: { lat: town.latitude, lon: town.longitude },
    }))
    return rawBody({ results })
  },

  'outside/map/search/address/reverse/json'({ args }) {
    // The query has the latitude first, for example "51.5,-0.1".
    const [latitude, longitude] = String(args.query).split(',').map(Number)
    // There is always an answer, even for a point far out at sea, because the distance has no
    // limit.
    const town = nearestTown(latitude, longitude)
    return rawBody({ addresses: [{ address: { freeformAddress: addressOf(town), countryCode: town.code } }] })
  },
})
