/*
 * Gives the loose JSON that comes with a map place a fixed shape: missing texts, lists and
 * services become empty ones, and only `rating` and `reviews` can stay undefined.
 */
import { readJson } from '@/foundation/util'
import type { MapPlace } from './map.api'

interface Raw {
  rating?: number
  reviews?: number
  price?: string
  hours?: string
  operating_hours?: { weekday_text?: string[] }
  open_state?: string
  service_options?: { delivery?: boolean; takeout?: boolean; dine_in?: boolean }
  photos?: { image?: string }[]
}

/** A place's further data, such as rating, hours and photos; empty if they can't be read. */
export function readExtras({ rawJson }: Pick<MapPlace, 'rawJson'>) {
  // Text is parsed, an object is taken as it is; the final `{}` keeps the reads below from
  // failing.
  const raw = (typeof rawJson === 'string' ? readJson<Raw>(rawJson) : (rawJson as Raw | undefined)) ?? {}
  return {
    rating: raw.rating,
    reviews: raw.reviews,
    price: raw.price ?? '',
    openState: raw.open_state ?? '',
    hours: raw.hours || (raw.operating_hours?.weekday_text ?? []).join('; '),
    services: raw.service_options ?? {},
    photos: (raw.photos ?? []).flatMap(({ image }) => image || []),
  }
}
