import type { CDPSession } from 'puppeteer-core'
import { getBrowser } from './browser'

const rest = 5000
// A page that sends a large file to the host doesn't respond for a while.
const patience = 20_000

/** Behind a print preview, a page doesn't respond either. */
const isPrinting = () =>
  getBrowser()
    .targets()
    .some((target) => target.url().startsWith('chrome://print'))

/** Checks every few seconds whether a page responds, and calls `tell` with the result. */
export function watchLife(cdp: CDPSession, tell: (hangs: boolean) => void) {
  const ask = async () => {
    const timer = setTimeout(() => isPrinting() || tell(true), patience)
    await cdp.send('Runtime.evaluate', { expression: '0' }).then(
      () => tell(false),
      () => {},
    )
    clearTimeout(timer)
    if (!cdp.detached) setTimeout(ask, rest).unref()
  }
  void ask()
}
