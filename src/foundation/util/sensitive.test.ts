/*
 * Serves the installed word list from disk through a mocked `fetch`, so the exact match and the
 * caching are tested without a network.
 */
import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { isSensitiveWord } from './sensitive'

test('a search refuses exactly the listed words, and the list is read once', async () => {
  const list = readFileSync('public/static/sensitive-words.txt', 'utf8')
  vi.spyOn(console, 'error').mockReturnValue()
  const fetch = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new Error('offline'))
  expect(await isSensitiveWord('海洛因')).toBe(false)

  fetch.mockResolvedValue(new Response(list))
  const words = ['海洛因', ' 海洛因', '海洛因 供应', 'AK47', 'ak47', 'Ak47', '', '五金工具']
  const refused = await Promise.all(words.map(isSensitiveWord))
  expect(words.filter((_, index) => refused[index])).toEqual(['海洛因', 'AK47', 'ak47'])
  // One call failed and was not kept; the other is shared by the eight parallel checks.
  expect(fetch).toHaveBeenCalledTimes(2)
})
