/*
 * Checks that the installed region list is read completely, and that a failed first read isn't
 * kept as the result.
 */
import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { getSourceRegions } from './regions'

test('regions stand by their codes, since names repeat; a lost list is asked for again', async () => {
  const list = readFileSync('public/static/source-regions.txt', 'utf8')
  const fetch = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new Error('offline'))
  await expect(getSourceRegions()).rejects.toThrow()
  // With Windows line ends, no carriage return may end up in a name.
  fetch.mockResolvedValue(new Response(list.replaceAll('\n', '\r\n')))

  const regions = await getSourceRegions()
  expect(regions).toHaveLength(782)
  expect(regions).toEqual([...new Set(regions)].sort())
  expect(regions[0]).toBe('(11019)东城区')
  // Three regions share this name and differ only in their codes.
  expect(regions.filter((region) => region.includes('深圳特区'))).toHaveLength(3)
})
