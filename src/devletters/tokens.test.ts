// @vitest-environment happy-dom
import { expect, test } from 'vitest'

test('in English the customer’s variables have English names, and the user’s own those that he has typed', async () => {
  localStorage.setItem('language', 'en')
  const { loadTexts } = await import('@/foundation')
  await loadTexts()
  const { tokenOf } = await import('./tokens')
  expect(['公司名', '网址', '公司产品'].map(tokenOf)).toEqual(['{Company}', '{网址}', '{公司产品}'])
})
