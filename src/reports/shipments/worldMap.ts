import { geoCentroid, geoNaturalEarth1 } from 'd3-geo'
import { MapChart } from 'echarts/charts'
import { VisualMapComponent } from 'echarts/components'
import { registerMap, use } from 'echarts/core'
import { feature } from 'topojson-client'
import type { GeometryCollection, Topology } from 'topojson-specification'
import atlas from 'world-atlas/countries-110m.json'
import type { Country } from '@/foundation/kit'

use([MapChart, VisualMapComponent])

/** Names in the atlas, and the names that the service's country list may have instead. */
const otherNames: Record<string, string> = {
  'United States of America': 'United States',
  'W. Sahara': 'Western Sahara',
  'Dem. Rep. Congo': 'DR Congo',
  Congo: 'Republic of the Congo',
  'Dominican Rep.': 'Dominican Republic',
  'Falkland Is.': 'Falkland Islands',
  'Fr. S. Antarctic Lands': 'French Southern Territories',
  "Côte d'Ivoire": 'Côte d’Ivoire',
  'Central African Rep.': 'Central African Republic',
  'Eq. Guinea': 'Equatorial Guinea',
  eSwatini: 'Eswatini',
  'Solomon Is.': 'Solomon Islands',
  Czechia: 'Czech Republic',
  'Bosnia and Herz.': 'Bosnia & Herzegovina',
  Macedonia: 'North Macedonia',
  'Trinidad and Tobago': 'Trinidad & Tobago',
  'S. Sudan': 'South Sudan',
}

/** Registers the map "world". `nameOf` gives the displayed name of a country, by which a chart's data refers to it. */
export function registerWorld(countries: Country[], nameOf: (country: Country) => string) {
  const topology = atlas as unknown as Topology<{ countries: GeometryCollection<{ name: string }> }>
  const names = new Map(countries.map((country) => [country.countryEname, nameOf(country)]))
  const { type, features } = feature(topology, topology.objects.countries)
  const regions = features
    .filter(({ properties: { name } }) => name !== 'Antarctica')
    .map((region) => {
      const { name } = region.properties
      const displayed = names.get(name) ?? names.get(otherNames[name]) ?? name
      // `cp` is the point at which the chart writes the name.
      return { ...region, properties: { name: displayed, cp: geoCentroid(region) } }
    })
  registerMap('world', { type, features: regions } as never)
}

const natural = geoNaturalEarth1()
/** `stream` cuts the countries that reach over the date line. */
export const projection = {
  project: (point: [number, number]) => natural(point),
  unproject: (point: [number, number]) => natural.invert!(point),
  stream: natural.stream,
}
