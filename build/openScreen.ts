import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterAll, afterEach, beforeAll, inject, vi } from 'vitest'
import { h, type Component } from 'vue'
import { areas } from '@/areas'
import { configure } from '@/foundation/app/config'
import { router } from '@/foundation/app/router'
import { register, tellAreas, type Query } from '@/foundation/app/screens'
import { useRootStore } from '@/foundation/app/store'
import TabScreen from '@/foundation/frame/TabScreen.vue'
import { readAnswer } from '@/foundation/server/readAnswer'
import { saveSession, type LoginRecord } from '@/foundation/session/session'
import { startDemo } from './demo'

declare global {
  interface Window {
    happyDOM: { setURL(address: string): void }
  }
}

let service: Promise<string> | undefined
const logins = new Map<string, LoginRecord>()

/** For a file whose tests change records: they get a demo service of their own, with these settings (`DEMO_…`). */
export function useOwnService(settings?: Record<string, string>) {
  let stop = () => {}
  beforeAll(async () => {
    const own = await startDemo(settings)
    service = Promise.resolve(own.origin)
    stop = own.stop
  })
  afterAll(() => stop())
}

async function logIn(account: string) {
  const known = logins.get(account)
  if (known) return known
  const body = JSON.stringify({ account: `${account}@demo.example`, pwd: 'demo1234' })
  const reply = await fetch('/api/auth/login', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body,
  })
  const { Data } = readAnswer(await reply.text()) as { Data: LoginRecord & { message?: string } }
  if (!Data?.token) throw new Error(`${account} could not log in: ${Data?.message}`)
  logins.set(account, Data)
  return Data
}

let underway = 0
/** Requests that the demo service doesn't know, or that failed in it. */
const gaps: string[] = []

function watchRequests() {
  const { open, send } = XMLHttpRequest.prototype
  const addresses = new WeakMap<XMLHttpRequest, string>()
  XMLHttpRequest.prototype.open = function (method: string, address: string | URL) {
    addresses.set(this, String(address))
    open.call(this, method, address, true)
  }
  XMLHttpRequest.prototype.send = function (body) {
    underway++
    const end = () => {
      underway--
      const unknown = this.responseType === 'text' && this.responseText.includes('演示服务没有这个接口')
      if (unknown || this.status >= 500) gaps.push(`${addresses.get(this)} (${unknown ? 'unknown' : this.status})`)
    }
    // When a test's window closes, the event comes a second time.
    this.addEventListener('loadend', end, { once: true })
    send.call(this, body)
  }
}

const whereToAgree =
  '. In docs/openapi.json, this answer lacks the field or marks it `writeOnly`. `npx vitest run demo-backend/agreed -u` adds new fields'

/** Fails if the page shows an empty field as "null", or a field that `docs/openapi.json` doesn't list for the answer. */
function findNothing() {
  const [shown] =
    /.{0,20}(undefined|null|NaN|Invalid Date|not agreed: \w+ \[.*?\]).{0,10}/.exec(document.body.textContent) ?? []
  if (shown) throw new Error(`The page says "${shown}"${shown.includes('not agreed') ? whereToAgree : ''}`)
}

/** Waits until all requests and lazily loaded components have arrived and are drawn. */
export async function settled() {
  do {
    await vi.dynamicImportSettled()
    await flushPromises()
  } while (underway)
  await flushPromises()
  if (gaps.length) throw new Error('The demo service failed: ' + gaps.splice(0).join(', '))
  findNothing()
}

const named = (element: Element, name: string) =>
  [element.textContent?.trim(), element.getAttribute('aria-label'), element.getAttribute('title')].includes(name)

/** The element's name in the message of a failed test. */
const nameOf = (element: Element) =>
  element.textContent?.trim() ||
  element.getAttribute('aria-label') ||
  element.getAttribute('title') ||
  (element as HTMLInputElement).labels?.[0]?.textContent?.trim() ||
  element.getAttribute('placeholder')

/** The last matching element: dialogs, menus and messages that lie in front are drawn last. */
function last<T extends Element>(selector: string, within: ParentNode, test: (element: T) => boolean, name: string) {
  const shown = [...within.querySelectorAll<T>(selector)].filter((one) => !one.closest('[style*="display: none"]'))
  const found = shown.findLast(test)
  const names = () => [...new Set(shown.map(nameOf))].filter(Boolean).join(' | ')
  if (!found) throw new Error(`"${name}" isn't there, only: ${names() || 'nothing'}`)
  return found
}

/** The row of a table that holds this text. */
export const rowOf = (text: string) =>
  last<HTMLElement>('tr', document, (row) => !!row.textContent?.includes(text), text)

/** Clicks the button, link, tab or menu entry with this name as soon as it exists, and waits until the page has settled. */
export async function press(name: string, within: ParentNode = document) {
  const buttons = 'button, a, [role=tab], [role=menuitem], [role=option]'
  const button = await vi.waitFor(() => last<HTMLElement>(buttons, within, (one) => named(one, name), name))
  button.click()
  await settled()
}

/** Focuses the field with this label. Some cells draw their input only on focus, so the focused element is returned. */
async function enter(label: string, within: ParentNode) {
  const labelled = (field: HTMLInputElement) =>
    field.placeholder === label || named(field, label) || [...(field.labels ?? [])].some((one) => named(one, label))
  const found = await vi.waitFor(() => last<HTMLInputElement>('input, textarea', within, labelled, label))
  found.focus()
  await settled()
  const field = found.isConnected ? found : (document.activeElement as HTMLInputElement)
  if (field.disabled || !field.matches('input, textarea')) throw new Error(`"${label}" can't be filled`)
  return field
}

/** Types into the field with this label: a text, a number, a date. */
export async function fill(label: string, value: string, within: ParentNode = document) {
  const field = await enter(label, within)
  const before = field.value
  if (!field.readOnly) field.value = value
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.dispatchEvent(new Event('change', { bubbles: true }))
  await settled()
  if (field.value === before && before !== value) throw new Error(`"${label}" doesn't take "${value}"`)
}

/** Chooses in the select with this label; in a tree level by level: `choose('城市', ['浙江省', '宁波市'])`. */
export async function choose(label: string, option: string | string[], within: ParentNode = document) {
  const field = await enter(label, within)
  field.click()
  for (const name of [option].flat()) {
    const find = () => last<HTMLElement>('[role=option], [role=menuitem]', document, (one) => named(one, name), name)
    await settled()
    // Long lists draw only their first options: type to find the others.
    if (field.matches('.el-select__input') && document.querySelectorAll('[role=option]').length >= 30) {
      field.value = name
      field.dispatchEvent(new Event('input', { bubbles: true }))
    }
    ;(await vi.waitFor(find)).click()
    await settled()
  }
}

/** Waits until the text stands anywhere on the page; messages of forms, for example, come a moment later. */
export const see = (text: string) =>
  vi.waitFor(() => last('body', document, ({ textContent }) => !!textContent?.includes(text), text))

interface Opening {
  /** "sales" for sales@demo.example. */
  as?: string
  /** The query of the tab. */
  query?: Query
  /** For a dialog or another component that isn't a screen. */
  props?: Record<string, unknown>
}

/**
 * Shows a screen in a tab, to a user of the demo service, with the real store, router and requests. Actions such as `press`
 * wait until the service has answered.
 */
export async function openScreen(screen: Component, { as = 'admin', query = {}, props }: Opening = {}) {
  service ??= fetch(inject('demoDesk')).then((reply) => reply.text())
  window.happyDOM.setURL((await service) + '/')
  configure({})
  saveSession(await logIn(as))
  tellAreas('userChanged')
  const shown = props ? () => h(screen, props) : screen
  register([...areas, { screens: [{ route: 'tested', title: '', load: async () => ({ default: shown }) }] }])

  const pinia = createPinia()
  const store = useRootStore(pinia)
  store.commontab({ name: '', route: 'tested', query })
  const page = mount(TabScreen, {
    props: { tab: store.tabList[0], front: true },
    global: { plugins: [pinia, router] },
    attachTo: document.body,
  })
  await settled()
  return page
}

watchRequests()
enableAutoUnmount(afterEach)
