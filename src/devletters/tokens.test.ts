// @vitest-environment happy-dom
import { expect, test } from 'vitest'

test('in English the customer’s variables have English names, and the user’s own those that he has typed', async () => {
  // Must precede the imports, which is why they are dynamic: static ones would run before the
  // language is set.
  localStorage.setItem('language', 'en')
  const { loadTexts } = await import('@/foundation')
  await loadTexts()
  const { tokenOf } = await import('./tokens')
  expect(['公司名', '网址', '公司产品'].map(tokenOf)).toEqual(['{Company}', '{网址}', '{公司产品}'])
})

// Tags that format text move outside the braces; a paragraph between braces leaves all as it was,
// and so does a brace within an attribute.
test.each([
  ['{<b>客户</b>名}', '<b>{客户名}</b>'],
  ['<b>Dear {Customer</b> Name}', '<b>Dear {Customer Name}</b>'],
  ['{客户<i style="color: red">名}</i>', '<i style="color: red">{客户名}</i>'],
  ['<p>{</p><p>}</p> {客户名} <b>x</b>', '<p>{</p><p>}</p> {客户名} <b>x</b>'],
  ['{<a title="}">x</a>', '{<a title="}">x</a>'],
])('%s is the variable %s', async (written, whole) => {
  const { wholeTokens } = await import('./tokens')
  expect(wholeTokens(written)).toBe(whole)
})
