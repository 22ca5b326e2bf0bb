import type { Page } from 'puppeteer-core'

const workAreaSize = { width: 0, height: 0 }

export const screen = {
  getPrimaryDisplay: () => ({ workAreaSize }),
  async read(page: Page) {
    Object.assign(workAreaSize, await page.evaluate(() => ({
      width: globalThis.screen.availWidth, height: globalThis.screen.availHeight
    })))
  }
}
