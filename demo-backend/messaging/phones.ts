import { readFileSync } from 'node:fs'
import { findBrowser } from '../../scripts/find-browser.mjs'
import { zipOf } from '../../src/host/testing/zip'
import { download, page, pages, rawBody, refuse, type Answer, type Call } from '../actions'
import { backOutside, html, outside } from '../outside'
import { collection, type Row } from '../records'
import { textIn, trimmed } from '../texts'

/**
 * WhatsApp's own records of phones and their chats, for the page that stands in for WhatsApp Web. The service learns of
 * them only through the client.
 */
export interface Phone extends Row {
  number: string
  name: string
  /** Whether the client is one of its linked devices. */
  linked: boolean
  chats: PhoneChat[]
}

export interface PhoneChat {
  number: string
  name: string
  /** An id that hides the number from WhatsApp Web. */
  lid?: string
  group?: true
  messages: PhoneMessage[]
}

export interface PhoneMessage {
  id: string
  text: string
  fromMe: boolean
  /** Seconds. */
  t: number
  type?: string
}

export const phones = collection<Phone>('phones')
const phoneOf = (number: unknown) => phones.by('number', String(number))[0] ?? refuse('账号不存在')

/** An open WhatsApp Web page, with the events that it hasn't fetched yet. */
interface OpenPage {
  number: string
  events: object[]
  answer?: (event: object) => void
}

/** By login code. */
const openPages = new Map<string, OpenPage>()

function sendEvent(webPage: OpenPage, event: object) {
  if (webPage.answer) webPage.answer(event)
  else webPage.events.push(event)
}

/**
 * The page that shows a login code and waits for its scan. A closed page sends no more requests, so its wait runs out.
 */
const pageWithCode = () => [...openPages.values()].filter(({ number, answer }) => !number && answer).at(-1)

const login = ({ number, name, chats }: Phone) => ({ login: { account: { number, name }, chats } })

function nextEvent({ args }: Call): Answer | Promise<Answer> {
  const ref = String(args.ref)
  const openPage = openPages.get(ref)
  const webPage: OpenPage = openPage ?? { number: String(args.number ?? ''), events: [] }
  openPages.set(ref, webPage)
  if (!openPage && webPage.number) {
    const phone = phoneOf(webPage.number)
    return rawBody(phone.linked ? login(phone) : { removed: true })
  }
  const event = webPage.events.shift()
  if (event) return rawBody(event)
  return new Promise((resolve) => {
    const answer = (next: object) => {
      clearTimeout(limit)
      webPage.answer = undefined
      resolve(rawBody(next))
    }
    const limit = setTimeout(answer, 10_000, {}).unref()
    webPage.answer = answer
  })
}

/** Stores a message in the chat with a number; a new number gets a chat. */
function storeMessage(phone: Phone, number: string, message: PhoneMessage) {
  const previous = phone.chats.find((chat) => chat.number === number) ?? { number, name: number, messages: [] }
  const chat = { ...previous, messages: [...previous.messages, message] }
  phones.save({ id: phone.id, chats: [chat, ...phone.chats.filter((other) => other.number !== number)] })
  return chat
}

const newId = () => Math.random().toString(16).slice(2).toUpperCase()
const seconds = () => Math.floor(Date.now() / 1000)

pages({
  'outside/whatsapp-web'({ origin }) {
    const text = readFileSync(new URL('whatsapp-web.html', import.meta.url), 'utf8')
    return page(text.replace('%ORIGIN%', `${origin}/outside`))
  },

  'outside/whatsapp/next': nextEvent,

  'outside/whatsapp/sent'({ args: { number, to, id, type, t, text } }) {
    storeMessage(phoneOf(number), String(to), { id, type, t, text: text ?? '', fromMe: true })
    return rawBody({})
  },

  'outside/whatsapp/logout'({ args }) {
    phones.save({ id: phoneOf(args.number).id, linked: false })
    return rawBody({})
  },

  'outside/whatsapp/scan'({ args }) {
    const phone = phoneOf(args.number)
    const webPage = pageWithCode()
    if (webPage) {
      webPage.number = phone.number
      phones.save({ id: phone.id, linked: true })
      sendEvent(webPage, login(phone))
    }
    return backOutside()
  },

  'outside/whatsapp/unlink'({ args }) {
    const phone = phoneOf(args.number)
    phones.save({ id: phone.id, linked: false })
    for (const webPage of openPages.values()) if (webPage.number === phone.number) sendEvent(webPage, { removed: true })
    return backOutside()
  },

  'outside/whatsapp/write'({ args }) {
    const phone = phoneOf(args.number)
    const text = trimmed(args.text)
    if (text) {
      const message = { id: newId(), text, fromMe: false, t: seconds() }
      const { messages: _messages, ...chat } = storeMessage(phone, String(args.from), message)
      for (const webPage of openPages.values())
        if (webPage.number === phone.number) sendEvent(webPage, { chat, message })
    }
    return backOutside()
  },

  /** The browser that a WhatsApp login downloads: here a script that starts this machine's own browser. */
  'outside/edgedl/chrome/chrome-for-testing/146.0.7680.31/linux64/chrome-linux64.zip'() {
    // The last argument lets the processes be found by the program's path, as those of the real build are.
    const script = `#!/bin/sh\nexec "${findBrowser()}" "$@" --started-as="$0"\n`
    return download('chrome-linux64.zip', zipOf({ 'chrome-linux64/chrome': [script, 0o100755] }), 'application/zip')
  },
})

outside('WhatsApp手机', ({ language }) => {
  const t = (text: string) => textIn(language, text)
  const code = pageWithCode()
  const post = (action: string, number: string, fields: object) =>
    html`<form method="post" action="/outside/whatsapp/${action}">
      <input type="hidden" name="number" value="${number}" />${fields}
    </form>`
  return html`<p>
      <small>${code ? textIn(language, '客户端正在显示登录码') : textIn(language, '客户端没有显示登录码')}</small>
    </p>
    ${phones.rows.map(({ number, name, linked, chats }) => {
      const partners = chats.filter((chat) => !chat.group && chat.number !== number)
      const options = partners.map((chat) => html`<option value="${chat.number}">${chat.name}</option>`)
      const last = chats.flatMap((chat) => chat.messages.map((message) => ({ chat, ...message })))
      const recent = last.sort((one, other) => one.t - other.t).slice(-4)
      return html`<h3>${name} <small>+${number}</small></h3>
        ${code && !linked && post('scan', number, html`<button aria-label="${t('扫描登录码')} ${number}">${t('扫描登录码')}</button>`)}
        ${
          linked &&
          html`${post(
            'write',
            number,
            html`<select name="from" aria-label="${t('谁来写')}">
                ${options}
              </select>
              <input name="text" aria-label="${t('写什么')}" autocomplete="off" /><button>${t('发送')}</button>`,
          )}
          ${recent.map(({ chat, fromMe, text, type = '' }) => html`<p><b>${fromMe ? name : chat.name}</b> ${text || `[${type}]`}</p>`)}
          ${post('unlink', number, html`<button>${t('在手机上退出登录')}</button>`)}`
        }`
    })}`
})
