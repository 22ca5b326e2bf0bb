import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'

/** As a service that others have written may answer: null for a list without entries, ids, yes and no in another type. */
function otherwise(key: string, value: unknown) {
  if (Array.isArray(value) && (!value.length || /list$/i.test(key))) return null
  if (typeof value === 'number' && /id$/i.test(key)) return String(value)
  const answersYesOrNo = /^(state|default|is[A-Z]\w*|\w+AutoApprove|checkPayment)$/.test(key)
  return answersYesOrNo && (value === 0 || value === 1) ? !!value : value
}

test('every screen of the menu opens whole, and writes nothing, when a service answers a little differently', async ({
  signIn,
}) => {
  const pages = await Promise.all([signIn(), signIn(), signIn()])
  const routes = await pages[0].evaluate(async () => {
    const reply = await fetch('/api/setting/getMenu', { headers: { token: localStorage.token } })
    const menu: { child: { route: string }[] }[] = (await reply.json()).Data
    return menu.flatMap(({ child }) => child.map(({ route }) => route))
  })
  const wrong: string[] = []

  async function openScreens(page: Page) {
    let underway = 0
    await page.route(/\/(api|email)\//, async (route) => {
      underway++
      const path = new URL(route.request().url()).pathname
      if (/\/(update(?!Page)|save|add|set|del|remove|edit)\w*$/i.test(path)) wrong.push(`${page.url()} sends ${path}`)
      const response = await route.fetch()
      const changed = await response.text().then((text) => JSON.stringify(JSON.parse(text, otherwise)))
      await route.fulfill({ response, body: changed })
      underway--
    })
    for (let route = routes.shift(); route; route = routes.shift()) {
      await page.goto(page.url().replace(/mnav.*/, 'mnav/' + route))
      do await page.waitForTimeout(200)
      while (underway)
      const text = await page.locator('body').innerText()
      for (const gap of ['部分内容无法显示', '服务暂时无法连接'])
        if (text.includes(gap)) wrong.push(`${route} says ${gap}`)
    }
  }
  await Promise.all(pages.map(openScreens))
  expect(wrong).toEqual([])
})
