import { readFileSync } from 'node:fs'
import { findBrowser } from '../../scripts/find-browser.mjs'
import { zipOf } from '../../src/host/testing/zip'
import { download, page, pages, rawBody, refuse, type Answer, type Call } from '../actions'
import { backOutside, html, outside } from '../outside'
import { collection, type Row } from '../records'
import { textIn } from '../texts'

/** WhatsApp's own world, of which the service learns only through the client: phones, their chats and WhatsApp Web. */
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
  /** Hides the number from WhatsApp Web. */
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

/** An open WhatsApp Web, known by its login code, and what it hasn't heard yet. */
interface OpenPage {
  number: string
  events: object[]
  answer?: (event: object) => void
}

const open = new Map<string, OpenPage>()

function tell(shown: OpenPage, event: object) {
  if (shown.answer) shown.answer(event)
  else shown.events.push(event)
}

/** A page that has gone asks no more, and stops waiting by itself. */
const waiting = () => [...open.values()].filter(({ number, answer }) => !number && answer).at(-1)

const login = ({ number, name, chats }: Phone) => ({ login: { account: { number, name }, chats } })

function nextEvent({ args }: Call): Answer | Promise<Answer> {
  const ref = String(args.ref)
  const known = open.get(ref)
  const shown: OpenPage = known ?? { number: String(args.number ?? ''), events: [] }
  open.set(ref, shown)
  if (!known && shown.number) {
    const phone = phoneOf(shown.number)
    return rawBody(phone.linked ? login(phone) : { removed: true })
  }
  const event = shown.events.shift()
  if (event) return rawBody(event)
  return new Promise((resolve) => {
    const answer = (next: object) => {
      clearTimeout(limit)
      shown.answer = undefined
      resolve(rawBody(next))
    }
    const limit = setTimeout(answer, 10_000, {}).unref()
    shown.answer = answer
  })
}

/** Keeps a message; a number that never wrote before gets a chat. */
function keep(phone: Phone, number: string, message: PhoneMessage) {
  const known = phone.chats.find((chat) => chat.number === number) ?? { number, name: number, messages: [] }
  const chat = { ...known, messages: [...known.messages, message] }
  phones.save({ id: phone.id, chats: [chat, ...phone.chats.filter((one) => one.number !== number)] })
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
    keep(phoneOf(number), String(to), { id, type, t, text: text ?? '', fromMe: true })
    return rawBody({})
  },

  'outside/whatsapp/logout'({ args }) {
    phones.save({ id: phoneOf(args.number).id, linked: false })
    return rawBody({})
  },

  'outside/whatsapp/scan'({ args }) {
    const phone = phoneOf(args.number)
    const shown = waiting()
    if (shown) {
      shown.number = phone.number
      phones.save({ id: phone.id, linked: true })
      tell(shown, login(phone))
    }
    return backOutside()
  },

  'outside/whatsapp/unlink'({ args }) {
    const phone = phoneOf(args.number)
    phones.save({ id: phone.id, linked: false })
    for (const shown of open.values()) if (shown.number === phone.number) tell(shown, { removed: true })
    return backOutside()
  },

  'outside/whatsapp/write'({ args }) {
    const phone = phoneOf(args.number)
    const text = String(args.text ?? '').trim()
    if (text) {
      const message = { id: newId(), text, fromMe: false, t: seconds() }
      const { messages: _messages, ...chat } = keep(phone, String(args.from), message)
      for (const shown of open.values()) if (shown.number === phone.number) tell(shown, { chat, message })
    }
    return backOutside()
  },

  /** A browser of this machine in the place of the one that WhatsApp logins download. */
  'outside/edgedl/chrome/chrome-for-testing/146.0.7680.31/linux64/chrome-linux64.zip'() {
    // The last argument lets the processes be found by the program's path, as those of the real build are.
    const script = `#!/bin/sh\nexec "${findBrowser()}" "$@" --started-as="$0"\n`
    return download('chrome-linux64.zip', zipOf({ 'chrome-linux64/chrome': [script, 0o100755] }), 'application/zip')
  },
})

outside('WhatsApp手机', ({ language }) => {
  const t = (text: string) => textIn(language, text)
  const code = waiting()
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
