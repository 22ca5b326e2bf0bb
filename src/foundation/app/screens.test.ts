// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { areas } from '@/areas'
import { openScreen } from '@build/openScreen'
import { menu } from '@demo/menu'

const screens = areas.flatMap((area) => area.screens)

test('each entry of the menu has a screen', () => {
  const routes = menu.flatMap(({ entries }) => entries.map(({ item }) => item.route))
  // Comparing lists makes a failure name the missing routes.
  expect(routes.filter((name) => !screens.some(({ route }) => route === name))).toEqual([])
})

/**
 * Finds list screens by the file name in the source text of `load`, so this needs the areas' own
 * functions, not those that `register` wraps.
 */
const lists = screens.filter(({ load }) => String(load).includes('List.vue'))
test.each(lists)('the service answers all requests of the screen $route', async ({ load }) => {
  await openScreen((await load()).default)
})
