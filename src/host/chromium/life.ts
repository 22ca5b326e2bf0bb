import type { CDPSession } from 'puppeteer-core'
import { getBrowser } from './browser'

const rest = 5000
// A large file on its way to the host keeps a page busy for a while.
const patience = 20_000

/** A page behind a print preview is silent, too. */
const isPrinting = () =>
  getBrowser()
    .targets()
    .some((target) => target.url().startsWith('chrome://print'))

/** Asks a page for a sign of life again and again; `tell` hears that it has fallen silent, and that it is back. */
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
