import type { Page } from 'puppeteer-core'

const workAreaSize = { width: 0, height: 0 }

export const screen = {
  getPrimaryDisplay: () => ({ workAreaSize }),
  /** Reads the screen from the browser's first page, once that has settled. */
  async read(page: Page) {
    const size = await page.waitForFunction(
      () =>
        location.protocol === 'data:' && {
          width: globalThis.screen.availWidth,
          height: globalThis.screen.availHeight,
        },
    )
    Object.assign(workAreaSize, await size.jsonValue())
  },
}
