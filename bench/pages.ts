import type { Browser, Page } from '@playwright/test'

export async function openPage(browser: Browser, origin: string) {
  const context = await browser.newContext({ viewport: { width: 1600, height: 900 } })
  // The compiler wraps functions in the helper `__name`, which is missing in pages.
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

/** Milliseconds from the start of the page until the browser has drawn the element. */
export async function load(page: Page, address: string, selector: string) {
  await page.goto('about:blank')
  await page.goto(address, { waitUntil: 'commit' })
  return page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const check = () =>
          document.querySelector(wanted)
            ? requestAnimationFrame(() => setTimeout(() => resolve(performance.now())))
            : requestAnimationFrame(check)
        check()
      }),
    selector,
  )
}

/** Milliseconds from a click until the browser has drawn the element `result`. */
export const click = (page: Page, selector: string, result: string) =>
  page.evaluate(
    ([button, wanted]) =>
      new Promise<number>((resolve) => {
        const start = performance.now()
        document.querySelector<HTMLElement>(button)!.click()
        const check = () =>
          document.querySelector(wanted)
            ? requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)))
            : setTimeout(check)
        check()
      }),
    [selector, result] as const,
  )

/** Runs code in the page, with the client's store as `store`: opens tabs directly, without clicks. */
export const runWithStore = (page: Page, source: string) =>
  page.evaluate((code) => {
    const app = (document.querySelector('#app') as unknown as { __vue_app__: any }).__vue_app__
    return new Function('store', code)(app.config.globalProperties.$pinia._s.get('root'))
  }, source)

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** Microseconds of the thread's own time. */
  tdur?: number
  args: { name?: string }
}

/**
 * The duration of each task of the browser's main thread while `run` is running, in milliseconds of its own computing time. During
 * a task, the page can't react to the user.
 */
export async function taskTimes(page: Page, run: () => Promise<unknown>) {
  const browser = page.context().browser()!
  await browser.startTracing(page, { categories: ['__metadata', 'disabled-by-default-devtools.timeline'] })
  await run()
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const thread = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const pages = traceEvents.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
  const ids = new Set(pages.map(thread))
  const tasks = traceEvents.filter((event) => event.name === 'RunTask' && ids.has(thread(event)))
  return tasks.map(({ tdur = 0 }) => tdur / 1000)
}
