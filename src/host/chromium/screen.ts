import type { Page } from 'puppeteer-core'

const workAreaSize = { width: 0, height: 0 }

export const screen = {
  getPrimaryDisplay: () => ({ workAreaSize }),
  /** Reads the size of the screen in the browser's first page after that has loaded. */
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
