import type { Browser, Page } from '@playwright/test'

export async function openPage(browser: Browser, origin: string) {
  const context = await browser.newContext({ viewport: { width: 1600, height: 900 } })
  // The compiler wraps functions in a helper that pages don't have.
  await context.addInitScript('globalThis.__name = (wrapped) => wrapped')
  const page = await context.newPage()
  await page.goto(`${origin}/favicon.svg`)
  return page
}

export async function logIn(page: Page, account: string) {
  await page.evaluate(async (name) => {
    const body = JSON.stringify({ account: `${name}@demo.example`, pwd: 'demo1234' })
    const headers = { 'content-type': 'application/json' }
    const { Data } = await (await fetch('/api/auth/login', { method: 'POST', headers, body })).json()
    localStorage.setItem('token', Data.token)
    localStorage.setItem('user_info', JSON.stringify(Data.user))
    localStorage.setItem('skipguide', '1')
    localStorage.setItem('autologin', '1')
  }, account)
}

/** Milliseconds from the start of the page until the browser has drawn what the selector finds. */
export async function load(page: Page, address: string, selector: string) {
  await page.goto('about:blank')
  await page.goto(address, { waitUntil: 'commit' })
  return page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const look = () =>
          document.querySelector(wanted)
            ? requestAnimationFrame(() => setTimeout(() => resolve(performance.now())))
            : requestAnimationFrame(look)
        look()
      }),
    selector,
  )
}

/** Milliseconds from a click until the next frame after the change has been drawn. */
export const click = (page: Page, selector: string, changed: string) =>
  page.evaluate(
    ([button, wanted]) =>
      new Promise<number>((resolve) => {
        const began = performance.now()
        document.querySelector<HTMLElement>(button)!.click()
        const look = () =>
          document.querySelector(wanted)
            ? requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - began)))
            : setTimeout(look)
        look()
      }),
    [selector, changed] as const,
  )

/** Runs a line of code with the client's store, for opening tabs without a way through the screens. */
export const inStore = (page: Page, what: string) =>
  page.evaluate((code) => {
    const app = (document.querySelector('#app') as unknown as { __vue_app__: any }).__vue_app__
    return new Function('store', code)(app.config.globalProperties.$pinia._s.get('root'))
  }, what)

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Microseconds of the thread's own time. */
  tdur?: number
  args: { name?: string }
}

/**
 * The time that pages compute during an act, in milliseconds, without other work of the machine. Each entry is a stretch
 * in which the page can't react to the user.
 */
export async function stretchesOf(page: Page, act: () => Promise<unknown>) {
  const browser = page.context().browser()!
  await browser.startTracing(page, { categories: ['__metadata', 'disabled-by-default-devtools.timeline'] })
  await act()
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const thread = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const pages = traceEvents.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
  const ids = new Set(pages.map(thread))
  const tasks = traceEvents.filter((event) => event.name === 'RunTask' && ids.has(thread(event)))
  return tasks.map(({ tdur = 0 }) => tdur / 1000)
}
