import { basicinfo } from '@/foundation'
import type { Point } from './map.api'

/** The external service that finds places by name and by position. If it is missing or fails, there are no results. */

interface Address {
  freeformAddress?: string
  countryCode?: string
}

async function ask<Answer>(path: string, query: Record<string, string>): Promise<Partial<Answer>> {
  if (!basicinfo.mapService) return {}
  const params = new URLSearchParams({ 'api-version': '1.0', 'subscription-key': basicinfo.mapKey ?? '', ...query })
  try {
    const reply = await fetch(`${basicinfo.mapService}${path}?${params}`, { signal: AbortSignal.timeout(10_000) })
    return reply.ok ? await reply.json() : {}
  } catch (failure) {
    console.warn(failure)
    return {}
  }
}

export interface Suggestion {
  value: string
  position?: { lat: number; lon: number }
}

export async function findByName(text: string): Promise<Suggestion[]> {
  if (text.trim().length < 2) return []
  const { results = [] } = await ask<{
    results: { address?: Address; poi?: { name?: string }; position?: Suggestion['position'] }[]
  }>('/search/fuzzy/json', { query: text.trim(), limit: '5' })
  return results.map(({ address, poi, position }) => ({
    value: address?.freeformAddress || poi?.name || '',
    position,
  }))
}

/** The address of a point, and the code of its country. */
export async function findByPosition({ latitude, longitude }: Point) {
  const query = `${latitude},${longitude}`
  const { addresses } = await ask<{ addresses: { address?: Address }[] }>('/search/address/reverse/json', { query })
  if (!addresses?.length) return undefined
  const { freeformAddress: address = '', countryCode: country = '' } = addresses[0].address ?? {}
  return { address, country }
}
