// @vitest-environment happy-dom
import { expect, test } from 'vitest'

// Static imports would run before this line. The dynamic ones below run after it, so the language
// is already stored when those modules load.
localStorage.setItem('language', 'en')
const { loadTexts } = await import('@/foundation')
await loadTexts()
const { documentVariables, shownPattern, storedPattern } = await import('./patterns')

// The last row holds a name outside documentVariables, empty braces and an unclosed brace; all
// stay untouched both ways.
test.each([
  ['{公司简称}-{年}{月}{日}-{序号}', '{Company Abbr.}-{Year}{Month}{Day}-{Serial No.}'],
  ['{年}/{年}-{序号}', '{Year}/{Year}-{Serial No.}'],
  ['Year 年 {年}', 'Year 年 {Year}'],
  ['{供应商简称}{}{序号', '{供应商简称}{}{序号'],
])('%s is shown as %s, and stored as it was', (stored, shown) => {
  expect(shownPattern(stored, documentVariables)).toBe(shown)
  expect(storedPattern(shown, documentVariables)).toBe(stored)
})
