// @vitest-environment happy-dom
import { Map as Leaflet } from 'leaflet'
import { expect, test, vi } from 'vitest'
import { basicinfo } from '@/foundation'
import { openScreen, press, see, fill, useOwnService } from '@build/openScreen'
import MapSearch from './MapSearch.vue'
import { mapSession } from './mapSession'

useOwnService()

test('places are found around the centre, can be opened, and are stored with their search', async () => {
  // Keeps a real window from opening and records the address of the chat.
  const opened = vi.spyOn(window, 'open').mockReturnValue(null)
  const page = await openScreen(MapSearch, { as: 'sales' })
  Object.assign(basicinfo, { mapService: '/outside/map', mapKey: '', whatsappChat: 'https://chat.example/' })
  await press('搜索')
  await see('请输入需要搜索的产品')

  await fill('产品名', 'lantern')
  // Watched only from here on, so that the one expected flight is that of the search.
  const flights = vi.spyOn(Leaflet.prototype, 'flyTo')
  await press('搜索')
  await see('+1 (')
  // The map flies even if the centre is the same: it may have been dragged away.
  expect(flights).toHaveBeenCalledOnce()
  const pins = page.findAll('.place-pin')
  expect(pins).toHaveLength(8)

  // Looking at a place mustn't move the point around which the next search is made, hence the
  // check for the same object.
  const centre = mapSession.centre
  await pins[0].trigger('click')
  const name = pins[0].attributes('title')!
  expect(page.find('section[aria-label]').text()).toContain(name)
  expect(mapSession.centre).toBe(centre)
  page.find<HTMLElement>('.phone').element.click()
  await vi.waitFor(() => expect(opened.mock.calls[0]?.[0]).toMatch(/^https:\/\/chat\.example\/1\d{10}$/))

  // Each page adds 8 places to those shown; after 24 the service has no more.
  for (const count of [16, 24]) {
    await press('加载更多')
    expect(page.findAll('.place-pin')).toHaveLength(count)
  }
  await press('加载更多')
  await see('已无更多')

  await press('搜索记录')
  await press(
    '加载',
    [...document.querySelectorAll('li')].find((entry) => entry.textContent!.includes('furniture'))!,
  )
  // The stored search replaces the 24 places instead of adding to them, and more can be loaded
  // again.
  expect(page.findAll('.place-pin')).toHaveLength(8)
  await see('加载更多')
  expect(mapSession.centre).toMatchObject({ latitude: 53.55 })

  // The location was typed, but no suggestion chosen: the first one counts.
  await fill('搜索位置', 'Paris')
  await press('搜索')
  await see('+33 (')

  // Even without a product the map goes to the typed location: Berlin's latitude of about 52.5
  // rounds to 53, while Paris would give 49.
  await fill('产品名', '')
  await fill('搜索位置', 'Berlin')
  await press('搜索')
  await vi.waitFor(() => expect(Math.round(Number(mapSession.centre.latitude))).toBe(53))
})
