// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { downloadFile, fittingSize } from './files'
import { Util } from './util'

test('a data address becomes a file', async () => {
  // Without a type argument, the type comes from the header before the comma.
  const file = Util.base642File('data:image/png;base64,aGk=', null, 'a.png')
  expect([file.name, file.type, await file.text()]).toEqual(['a.png', 'image/png', 'hi'])
  // Without a comma, the whole text is taken as the payload.
  expect(await Util.base642File('aGk=', 'text/plain', 'a.txt').text()).toBe('hi')
  expect(() => Util.base642File('aGk=', null, 'a.txt')).toThrow()
  // Here the type is found, and decoding the payload is what throws.
  expect(() => Util.base642File('data:a/b;base64,%%', null, 'a.txt')).toThrow()
})

test('a file is saved at once, and further ones a moment after each other', async () => {
  vi.useFakeTimers()
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  for (const name of ['a', 'b', 'c']) downloadFile(new File([], name))
  for (const saved of [1, 2, 3]) {
    // Even the first click waits in a promise callback, so advancing by 0 ms is needed to let it
    // run. Each further click waits for the 100 ms pause after the one before.
    await vi.advanceTimersByTimeAsync(saved > 1 ? 100 : 0)
    expect(save.mock.contexts.map((link) => (link as HTMLAnchorElement).download).join('')).toBe('abc'.slice(0, saved))
  }
  vi.useRealTimers()
})

// The longer side sets the scale: 4500 / 9000 halves both sides. The scale is at most 1, so 800 by
// 600 isn't enlarged.
test.each([
  [9000, 3000, [4500, 1500]],
  [3000, 9000, [1500, 4500]],
  [5000, 5000, [4500, 4500]],
  [800, 600, [800, 600]],
])('a picture of %i by %i is stored as %j', (width, height, size) => {
  expect(fittingSize(width, height)).toEqual(size)
})

test('a type finds the extension that its files usually have', () => {
  const table = Util.getMinetype()
  // The first matching pair wins, so the order of the table decides which extension a type gets.
  const extension = (type: string) => table.find((pair) => pair[1] === type)?.[0]
  expect(table).toHaveLength(175)
  expect(['image/jpeg', 'audio/ogg; codecs=opus', 'application/octet-stream'].map(extension)).toEqual([
    'jpg',
    'aac',
    'bin',
  ])
})
