/*
 * Walks through the routes that the menu gives, on three pages at once, and gathers what goes
 * wrong in one list, so a failure names each bad screen.
 */
import type { Page, Request } from '@playwright/test'
import { expect, test } from './fixtures'

test('every screen of the menu opens whole, and writes nothing', async ({ signIn }) => {
  const pages = await Promise.all([signIn(), signIn(), signIn()])
  const routes = await pages[0].evaluate(async () => {
    const reply = await fetch('/api/setting/getMenu', { headers: { token: localStorage.token } })
    const menu: { child: { route: string }[] }[] = (await reply.json()).Data
    return menu.flatMap(({ child }) => child.map(({ route }) => route))
  })
  const wrong: string[] = []

  async function openScreens(page: Page) {
    const underway = new Set<Request>()
    page.on('request', (request) => {
      const path = new URL(request.url()).pathname
      if (!/^\/(api|email)\//.test(path)) return
      underway.add(request)
      // Judges by the last part of the path: `saveOrder` counts as writing, `updatePage` doesn't.
      if (/\/(update(?!Page)|save|add|set|del|remove|edit)\w*$/i.test(path)) wrong.push(`${page.url()} sends ${path}`)
    })
    // Failed requests must leave the set too, or the wait below would never end.
    for (const end of ['requestfinished', 'requestfailed'] as const)
      page.on(end as 'requestfinished', (request) => void underway.delete(request))
    // The pages share `routes`; `shift` takes a route out at once, so no screen is visited twice.
    for (let route = routes.shift(); route; route = routes.shift()) {
      await page.evaluate((route) => void (location.hash = '#/mnav/' + route), route)
      // The pause comes first, to let the new screen start its requests.
      do await page.waitForTimeout(200)
      while (underway.size)
      const text = await page.locator('body').innerText()
      for (const gap of ['部分内容无法显示', '服务暂时无法连接'])
        if (text.includes(gap)) wrong.push(`${route} says ${gap}`)
    }
  }
  await Promise.all(pages.map(openScreens))
  expect(wrong).toEqual([])
})
