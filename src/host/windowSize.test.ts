/*
 * Pins the zoom steps and the window size on both sides of their limits.
 */
import { expect, test } from 'vitest'
import { sizeFor, zoomFor } from './windowSize'

// 1593 / 160 is 9.956, which toFixed(1) lifts to 10.0 before the floor, so the zoom is already 1.
// 1592 ends at 9.9 and 0.9.
test.each([
  [1024, 0.6],
  [1280, 0.8],
  [1366, 0.8],
  [1440, 0.9],
  [1592, 0.9],
  [1593, 1],
])('a work area %i pixels wide shows the page at %d', (width, factor) => {
  expect(zoomFor(width)).toBe(factor)
})

test('a narrow work area gives both sizes, a wide one none', () => {
  expect(sizeFor({ width: 1599, height: 1200 })).toEqual({ width: 1599, height: 1200 })
  expect(sizeFor({ width: 1600, height: 700 })).toEqual({ width: 1600, height: 860 })
})
