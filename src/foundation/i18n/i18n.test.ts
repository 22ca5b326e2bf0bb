/*
 * Checks what `translate` shows for notes, filled-in values and texts without a translation, in
 * both languages.
 */
import { expect, test } from 'vitest'
import { loadTexts, translate } from '.'

test.each([
  ['订单', 'zh', [], '订单'],
  ['订单##plural', 'zh', [], '订单'],
  ['订单##plural', 'en', [], 'Sales Orders'],
  ['收款##one', 'zh', [], '收款'],
  ['全部', 'en', [], 'All'],
  ['全部##state', 'en', [], 'In full'],
  ['币种##doc', 'en', [], 'Currency'],
  ['共 {} 条', 'en', [0], '0 in all'],
  ['##重点##', 'zh', [], '##重点##'],
  ['constructor', 'en', [], 'constructor'],
  ['无人译过的 {}', 'en', ['x'], '无人译过的 x'],
] as const)('%s in %s', async (text, language, values, shown) => {
  // Needed for the English cases: without the table, `translate` gives the Chinese text back.
  await loadTexts('en')
  expect(translate(text, language, ...values)).toBe(shown)
})
