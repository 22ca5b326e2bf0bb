import { rmSync } from 'node:fs'
import { cp } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { chromium, type Browser, type Page } from '@playwright/test'
import { build } from 'vite'
import { startService } from '../demo-backend/service'
import { offerProducts, offers } from '../demo-backend/flow/records'
import { findBrowser } from '../scripts/find-browser.mjs'
import { click, load, logIn, openPage, runWithStore, taskTimes } from './pages'

/**
 * Compares the client with bare pages, which are made only of Vue and Element Plus. Both are measured in turns and in the same
 * browser: the times depend on the machine, their ratio doesn't. The run fails if a ratio is above `ratioLimit`, or if a key or
 * click in a long document would have to wait for more than `waitLimit` milliseconds.
 */
const ratioLimit = 1.3
const waitLimit = 100

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))
/** Only measurements whose names contain this text are run. */
const wanted = process.argv[2]
const rounds = Number(process.env.ROUNDS ?? 31)

/** The rows of the client's tables. */
const rows = '.data-table tbody tr'

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0

/** Describes how long a key or a click would have to wait. More than `most` fails the run. */
function waitNote(time: number, most = waitLimit) {
  if (time > most) process.exitCode = 1
  return `a key waits ${time.toFixed(0)} ms${time > most ? `, above ${most} ms` : ''}`
}

function report(name: string, measured: number, reference: number, unit: string, most = ratioLimit, wait = 0) {
  const ratio = measured / reference
  const figures = `${measured.toFixed(1)} ${unit} / ${reference.toFixed(1)} ${unit}`
  const notes = [wait && waitNote(wait), ratio > most && `above ${most}`].filter(Boolean)
  console.log(`${name.padEnd(44)} ${ratio.toFixed(2)}   ${figures}   ${notes.join(', ')}`.trimEnd())
  if (ratio > most) process.exitCode = 1
}

async function compare(
  name: string,
  client: () => Promise<number>,
  bare: () => Promise<number>,
  { most = ratioLimit, waits = [] as number[], times: wantedRounds = rounds } = {},
) {
  if (wanted && !name.includes(wanted)) return
  const times: [number[], number[]] = [[], []]
  // Rounds below 0 don't count: the browser keeps compiled code only from the third time on.
  for (let round = wantedRounds < rounds ? -1 : -3; round < Math.min(rounds, wantedRounds); round++) {
    const pair = [await client(), await bare()]
    if (round >= 0) pair.forEach((time, index) => times[index].push(time))
  }
  report(name, median(times[0]), median(times[1]), 'ms', most, median(waits.slice(-times[0].length)))
}

// The same server sends the client and the bare pages.
const site = here('../.cache/bench')
rmSync(site, { recursive: true, force: true })
await cp(here('../dist'), site, { recursive: true })
await build({ configFile: here('vite.config.ts'), logLevel: 'error' })
const service = await startService({ page: site })
const { origin } = service
// Frames are drawn as soon as they are ready. Waiting for the screen's refresh would distort the ratios.
const args = ['--disable-frame-rate-limit', '--disable-gpu-vsync']
if (process.getuid?.() === 0) args.push('--no-sandbox')
const browser = await chromium.launch({ executablePath: findBrowser(), args })

// Ends the run if something hangs.
setTimeout(() => process.exit(1), 10 * 60_000).unref()

const page = await openPage(browser, origin)
// Don't show the release notes, which would cover the form.
await page.evaluate(() => localStorage.setItem('updateshow6.0.0', '1'))
console.log('ratio to a bare page                          ratio  medians')
async function computingTimeOfLoad(address: string) {
  const times = await taskTimes(page, () => load(page, address, 'form .el-button'))
  return times.reduce((sum, time) => sum + time, 0)
}
await compare(
  'work from page load to usable login form',
  () => computingTimeOfLoad(`${origin}/#/login`),
  () => computingTimeOfLoad(`${origin}/bare.html#/login`),
  { most: 1.5 },
)
await logIn(page, 'manager')
await compare(
  'main frame to the first customers',
  () => load(page, `${origin}/#/mnav/customerlist`, rows),
  () => load(page, `${origin}/bare.html#/table`, '.el-table__row'),
)

/** Views that take long to build: the screen from which they are opened, the click that opens them, and an element in them. */
const openings: Record<string, [from: string, open: (tab: Page) => Promise<unknown>, element: string]> = {
  "a product's form": ['productlist', (tab) => press(tab, `${rows} .link.name`), '.product-editor .el-form'],
  "a new customer's form": [
    'customerlist',
    (tab) => press(tab, '.toolbar .el-button--primary'),
    '.new-customer .el-form',
  ],
  "a new quotation's form": [
    'offer',
    (tab) => runWithStore(tab, `void store.newTabEvent({ name: '', route: 'offeradd', query: { type: 1 } })`),
    '.editor-screen .el-form',
  ],
  'the calendar': [
    'customerlist',
    (tab) => runWithStore(tab, `void store.newTabEvent({ name: '', route: 'schedule' })`),
    '.month-grid button',
  ],
}
const press = (tab: Page, selector: string) => tab.locator(selector).first().dispatchEvent('click')
/** The longest time for which the page doesn't react while it opens a view for the first time. */
async function longestTaskOfOpening(name: string) {
  const [from, open, element] = openings[name]
  const tab = await openPage(browser, origin)
  await logIn(tab, 'admin')
  await load(tab, `${origin}/#/mnav/${from}`, rows)
  await tab.waitForTimeout(400)
  const times = await taskTimes(tab, async () => {
    await open(tab)
    await tab.waitForSelector(element)
    await tab.waitForTimeout(400)
  })
  await tab.context().close()
  return Math.max(...times)
}
for (const name of Object.keys(openings)) {
  if (wanted && !name.includes(wanted)) continue
  const waits: number[] = []
  for (let round = 0; round < Math.min(rounds, 11); round++) waits.push(await longestTaskOfOpening(name))
  // A first opening also compiles the view's code: it may take longer.
  console.log(`${name.padEnd(51)} ${waitNote(median(waits), waitLimit * 1.5)}`)
}

/** The service's delay for each answer, in milliseconds. */
const answerDelay = 300
/**
 * Milliseconds from the click on "save" until the message that the order is stored. The client may wait for two answers: one of the
 * save itself, and one for all checks before it.
 */
async function saveCopy() {
  const tab = await openPage(browser, origin)
  await logIn(tab, 'sales')
  await load(tab, `${origin}/#/mnav/offer?type=3`, rows)
  const { id } = offers.find(({ type, approve_state, user_id }) => type === 3 && approve_state === 4 && user_id === 3)!
  const query = JSON.stringify({ cmd: 'quickcreate', id, type: 3 })
  await runWithStore(tab, `void store.newTabEvent({ name: '', route: 'offeradd', query: ${query} })`)
  await tab.waitForSelector('.editor-screen .products tbody tr')
  await tab.waitForLoadState('networkidle')
  process.env.DEMO_DELAY = String(answerDelay)
  const time = await click(tab, '.editor-screen footer .el-button--primary', '.el-message--success')
  delete process.env.DEMO_DELAY
  await tab.waitForTimeout(1000)
  await tab.context().close()
  return time
}
const saving = `saving a copied order at ${answerDelay} ms an answer`
if (!wanted || saving.includes(wanted)) {
  const times: number[] = []
  for (let round = 0; round < Math.min(rounds, 5); round++) times.push(await saveCopy())
  const [time, most] = [median(times), 2 * answerDelay + 250]
  if (time > most) process.exitCode = 1
  console.log(`${saving.padEnd(51)} ${time.toFixed(0)} ms${time > most ? `, above ${most} ms` : ''}`)
}

const client = await openPage(browser, origin)
await logIn(client, 'manager')
const bare = await openPage(browser, origin)
await logIn(bare, 'manager')

const tabs = (source: string) => runWithStore(client, source)

await load(client, `${origin}/#/mnav/customerlist`, rows)
await tabs(`store.newTabEvent({ name: '公海客户', route: 'customeropensea' })`)
await client.waitForSelector(`.tab-screen:last-child ${rows}`)
await load(bare, `${origin}/bare.html#/table`, '.el-table__row')
let shownTab = 0
let shownTable = 0
await compare(
  'switching between two full tabs',
  () => {
    shownTab = 1 - shownTab
    const tab = `[role=tablist] > :nth-child(${shownTab + 1})`
    return click(client, tab, `${tab}[aria-selected=true]`)
  },
  () => click(bare, `button:nth-of-type(${(shownTable = 1 - shownTable) + 1})`, '.el-table__row'),
)

await load(bare, `${origin}/bare.html#/table?size=50`, '.el-table__row')
/** Milliseconds until the browser has drawn the next change of the table. */
const timeUntilDrawn = (tab: Page, act: () => Promise<unknown>) =>
  tab
    .evaluate(() => {
      const rows = document.querySelector('tbody')!
      ;(window as any).drawn = new Promise((resolve) => {
        const began = performance.now()
        new MutationObserver((_, observer) => {
          observer.disconnect()
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - began)))
        }).observe(rows, { childList: true, subtree: true, characterData: true })
      })
    })
    .then(act)
    .then(() => tab.evaluate(() => (window as any).drawn as Promise<number>))

await tabs(`store.handleCommontabClick(store.tabList[0])`)
await client.locator('.list-pager select').first().selectOption('50')
await client.waitForFunction(() => document.querySelectorAll('.data-table tbody tr').length >= 50)
let pageIndex = 0
await compare(
  'the next page of 50 customers',
  () =>
    timeUntilDrawn(client, () =>
      client.evaluate(
        (n) => {
          document.querySelector<HTMLElement>(`.list-pager nav > :nth-child(${n})`)!.click()
        },
        (pageIndex = 1 - pageIndex) + 2,
      ),
    ),
  () => timeUntilDrawn(bare, () => bare.evaluate(() => document.querySelectorAll('button')[2].click())),
)

// Lines of an editor, with eight fields each.
const editor = await openPage(browser, origin)
await load(editor, `${origin}/lists.html?lines`, '#add')
const plain = await openPage(browser, origin)
await load(plain, `${origin}/bare.html#/lines`, '#add')
async function addLines(tab: Page) {
  await click(tab, '#clear', 'tbody:empty')
  return click(tab, '#add', 'tbody tr:nth-child(30)')
}
await compare(
  'adding 30 lines to an editor',
  () => addLines(editor),
  () => addLines(plain),
)

/** Milliseconds for each frame while a list is scrolled. */
async function scroll(tab: Page, list = '.data-table') {
  return tab.evaluate(
    (selector) =>
      new Promise<number>((resolve) => {
        const area = document.querySelector(selector)!
        const end = area.scrollHeight - area.clientHeight
        const frames = 60
        let [frame, step] = [0, 40]
        const began = performance.now()
        const next = () => {
          if (area.scrollTop >= end || area.scrollTop <= 0) step = area.scrollTop <= 0 ? 40 : -40
          area.scrollTop += step
          if (++frame < frames) requestAnimationFrame(next)
          else resolve((performance.now() - began) / frames)
        }
        next()
      }),
    list,
  )
}

// This browser draws frames at the screen's refresh rate, as for a user.
const screen = await chromium.launch({ executablePath: findBrowser(), args: args.slice(2) })
const long = await openPage(screen, origin)
const short = await openPage(screen, origin)
await load(long, `${origin}/lists.html?size=2000`, rows)
await load(short, `${origin}/lists.html?size=50`, rows)
await compare(
  'a frame of scrolling 2000 rows, beside 50',
  () => scroll(long),
  () => scroll(short),
)

/** Milliseconds until a select with `count` options shows them. */
async function openOptions(count: number) {
  const tab = await openPage(browser, origin)
  await load(tab, `${origin}/lists.html?options=${count}`, '.el-select__wrapper')
  await tab.getByRole('combobox').hover()
  await tab.waitForTimeout(50)
  const time = await click(tab, '.el-select__wrapper', '.el-select-dropdown__item')
  await tab.context().close()
  return time
}
await compare(
  'opening a select of 1000 options, beside 20',
  () => openOptions(1000),
  () => openOptions(20),
)

const paper = await openPage(browser, origin)
await load(paper, `${origin}/lists.html?paper`, '.offer-paper')
await compare(
  'a PDF of 300 products, beside its pages',
  async () => (await Promise.all([paper.evaluate<number>('save()'), paper.waitForEvent('download')]))[0],
  () => paper.evaluate<number>('pack()'),
  { most: 2, times: 7 },
)

// ---- Documents of 200 lines beside those of 20, in the whole client
const [shortOrder, longOrder] = offers.filter(
  ({ id, type }) => type === 3 && offerProducts.by('offer_id', id).length > 0,
)
for (const [order, count] of [
  [shortOrder, 20],
  [longOrder, 200],
] as const) {
  const lines = offerProducts.by('offer_id', order.id)
  for (let at = lines.length; at < count; at++) offerProducts.add({ ...lines[at % lines.length], id: undefined })
}

/**
 * Opens the client for an order. Each function does something there, and gives the page's own computing time in milliseconds: the
 * service's time doesn't count. `waits` collects for each call the longest time for which the page didn't react.
 */
async function openOrder(id: number) {
  const tab = await openPage(screen, origin)
  await logIn(tab, 'admin')
  await load(tab, `${origin}/#/mnav/customerlist`, rows)
  const devtools = await tab.context().newCDPSession(tab)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const computingTime = async () =>
    (await devtools.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  const settled = () => tab.waitForLoadState('networkidle').then(() => tab.waitForTimeout(400))
  await tab.evaluate(() => {
    const seen = (list: PerformanceObserverEntryList) =>
      list.getEntries().forEach(({ duration }) => ((window as any).wait = Math.max((window as any).wait, duration)))
    new PerformanceObserver(seen).observe({ type: 'longtask' })
  })
  const waits: number[] = []
  const store = (source: string) => runWithStore(tab, source)
  const open = (route: string, query: object) =>
    store(
      `store.newTabEvent({ name: '${route}', route: '${route}', query: ${JSON.stringify({ id, type: 3, ...query })} })`,
    )
  async function measure(act: () => Promise<unknown>) {
    await tab.evaluate(() => ((window as any).wait = 0))
    const before = await computingTime()
    await act()
    await settled()
    const time = (await computingTime()) - before
    waits.push(await tab.evaluate(() => (window as any).wait as number))
    return time
  }
  const closeAll = () => store('for (const tab of store.tabList.slice(1)) store.handleTabClose(tab)').then(settled)
  const field = '.editor-screen .products tbody tr:nth-child(3) [aria-label="数量"]'
  const quantity = tab.locator(field)
  // By a plain selector: Playwright's search for roles and texts would take more of the page's time than the measured act.
  const shown = (selector: string) => tab.waitForFunction((wanted) => document.querySelector(wanted), selector)
  return {
    waits,
    async edit() {
      await closeAll()
      return measure(async () => {
        await open('offeradd', { cmd: 'edit' })
        await shown(field)
      })
    },
    async key() {
      await quantity.focus()
      return measure(() => tab.keyboard.press('End').then(() => tab.keyboard.press('5')))
    },
    async save() {
      await quantity.fill(String(++typed))
      return measure(async () => {
        const stored = tab.waitForResponse((response) => response.url().includes('getOfferDetailbyid'))
        await tab.locator('.editor-screen footer .el-button--primary').click()
        await stored
      })
    },
    async move() {
      const { x, y } = (await quantity.boundingBox())!
      const steps = 20
      const time = await measure(async () => {
        for (let step = 0; step < steps; step++) await tab.mouse.move(x + step * 4, y + step * 10)
      })
      return time / steps
    },
    async account() {
      await closeAll()
      await open('offerdetail', {})
      await tab.getByRole('tab', { name: '概览' }).waitFor()
      await settled()
      const accounting = (await tab.getByRole('tab', { name: '核算', exact: true }).elementHandle())!
      return measure(async () => {
        await accounting.evaluate((header) => (header as HTMLElement).click())
        await shown('.detail-tabs .data-table tbody tr')
      })
    },
  }
}
let typed = 100
const acts = {
  edit: 'opening an editor with 200 lines, beside 20',
  key: 'a key in an editor with 200 lines, beside 20',
  move: 'a mouse move over 200 lines, beside 20',
  save: 'saving 200 lines, beside 20',
  account: 'opening 核算 with 200 lines, beside 20',
} as const
if (Object.values(acts).some((name) => !wanted || name.includes(wanted))) {
  const [long, short] = [await openOrder(longOrder.id), await openOrder(shortOrder.id)]
  await Promise.all([long.edit(), short.edit()])
  for (const [act, name] of Object.entries(acts) as [keyof typeof acts, string][])
    await compare(name, long[act], short[act], { waits: long.waits, times: 11 })
}

/** Opens a mailbox, and scrolls down until all `count` mails are in its list. */
async function openMail(browser: Browser, folder: string, count: number) {
  const tab = await openPage(browser, origin)
  await logIn(tab, 'sales')
  await load(tab, `${origin}/#/mnav/email`, '.title-row')
  await tab.getByRole('treeitem', { name: folder }).click()
  await tab.waitForFunction((wanted) => {
    const list = document.querySelector('.title-list')!
    list.scrollTop = list.scrollHeight
    return list.ariaRowCount === String(wanted)
  }, count)
  return tab
}
const full = await openMail(browser, '收件箱', 2000)
const few = await openMail(browser, '已归档', 50)
let clicks = 0
function selectMail(tab: Page) {
  // Both mailboxes in turn: the same row in each, then the next one.
  const row = `.title-row:nth-child(${(Math.floor(clicks++ / 2) % 8) + 1})`
  return click(tab, row, `${row}.selected`)
}
await compare(
  'marking a clicked mail among 2000, beside 50',
  () => selectMail(full),
  () => selectMail(few),
)
const fullInSight = await openMail(screen, '收件箱', 2000)
const fewInSight = await openMail(screen, '已归档', 50)
await compare(
  'a frame of scrolling 2000 mails, beside 50',
  () => scroll(fullInSight, '.title-list'),
  () => scroll(fewInSight, '.title-list'),
)

const devtools = await client.context().newCDPSession(client)
async function memory() {
  for (let times = 0; times < 3; times++) await devtools.send('HeapProfiler.collectGarbage')
  return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024
}
if (wanted && !'memory'.includes(wanted)) process.exit()
async function openAndClose(count: number) {
  for (let id = 1; id <= count; id++) {
    await tabs(`store.newTabEvent({ name: '客户详情', route: 'companydetail', query: { id: ${id} } })`)
    await client.waitForTimeout(120)
  }
  await tabs(`for (const tab of store.tabList.slice(1)) store.handleTabClose(tab)`)
  await client.waitForTimeout(1000)
}
await openAndClose(5)
const before = await memory()
await openAndClose(50)
const after = await memory()
report('memory after 50 customer tabs, beside before', after, before, 'MB')

await screen.close()
await browser.close()
await service.stop()
