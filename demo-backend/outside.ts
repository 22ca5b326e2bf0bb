import { readFileSync } from 'node:fs'
import { findBrowser } from '../scripts/find-browser.mjs'
import { page, pages, rawBody, redirect, type Answer, type Call } from './actions'
import { textIn } from './texts'

/** HTML with escaped values: the page also shows texts that strangers wrote. */
class Markup {
  readonly text: string
  constructor(text: string) {
    this.text = text
  }
}

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }
const escaped = (value: unknown): string => {
  if (value instanceof Markup) return value.text
  return Array.isArray(value)
    ? value.map(escaped).join('')
    : String(value === false ? '' : (value ?? '')).replace(/[&<>"']/g, (sign) => signs[sign])
}

export const html = (parts: TemplateStringsArray, ...values: unknown[]) =>
  new Markup(String.raw({ raw: parts }, ...values.map(escaped)))

const sections: { title: string; show: (call: Call) => Markup }[] = []

/**
 * Adds a section to `/outside`, the page where a person who tries the client plays customers and suppliers. The open page
 * updates when a section changes. A button is a form that posts to a page of the area's own:
 *
 *     outside('信箱', () => html`<form method="post" action="/outside/letters/answer">… <button>…</button></form>`)
 *     pages({ 'outside/letters/answer': ({ args }) => (answerLetter(args.text), backOutside()) })
 */
export const outside = (title: string, show: (call: Call) => Markup) => void sections.push({ title, show })

/** Shows a letter in a frame without scripts. */
export function letterPage(subject: string, from: string, to: string[], content: string): Answer {
  const { text } = html`<!doctype html>
    <meta charset="utf-8" />
    <title>${subject}</title>
    <h1>${subject}</h1>
    <p>${from} → ${to.join(', ')}</p>
    <iframe
      sandbox="allow-same-origin"
      srcdoc="${content}"
      style="width:100%;height:80vh;border:1px solid #ccc"
    ></iframe>`
  return page(text)
}

export const backOutside = (): Answer => redirect('/outside')

const style = `body{font:14px/1.5 system-ui,sans-serif;margin:0;background:#f3f5f8;color:#223}
main{display:grid;grid-template-columns:repeat(auto-fit,minmax(340px,1fr));gap:16px;padding:16px;align-items:start}
section{background:#fff;border-radius:8px;padding:16px 20px;box-shadow:0 1px 6px #0001}
h1{font-size:18px;margin:16px 20px 0}h2{font-size:16px;margin:0 0 8px}h3{font-size:14px;margin:16px 0 4px}
form{display:flex;flex-wrap:wrap;gap:8px;margin:8px 0}p{margin:4px 0;overflow-wrap:anywhere}small{color:#667}
input,select,textarea,button{font:inherit;padding:4px 10px;border:1px solid #ccd4de;border-radius:6px;background:#fff}
input,textarea{flex:1;min-width:120px}textarea{flex-basis:100%}select{max-width:100%}button{background:#0a6fc2;border-color:#0a6fc2;color:#fff;cursor:pointer}`

/** Reloads the page when something has changed, unless a field holds something typed or somebody is choosing. */
const script = `setInterval(async () => {
  const typed = [...document.querySelectorAll('input, textarea')].some((field) => field.value !== field.defaultValue)
  if (document.hidden || typed || document.activeElement.matches('select')) return
  const text = await fetch('').then((reply) => reply.text(), () => '')
  const fresh = new DOMParser().parseFromString(text, 'text/html').querySelector('main')
  const main = document.querySelector('main')
  if (fresh && fresh.innerHTML !== main.innerHTML) main.replaceWith(fresh)
}, 1500)`

pages({
  outside(call) {
    const t = (text: string) => textIn(call.language, text)
    const shown = sections.map(
      ({ title, show }) =>
        html`<section>
          <h2>${t(title)}</h2>
          ${show(call)}
        </section>`,
    )
    const { text } = html`<!doctype html>
      <html lang="${call.language}">
        <meta charset="utf-8" />
        <title>${t('客户端之外（演示）')}</title
        ><style>
          ${new Markup(style)}
        </style>
        <h1>${t('客户端之外（演示）')}</h1>
        <main>${shown}</main>
        <script>
          ${new Markup(script)}
        </script>
      </html>`
    return page(text)
  },

  /**
   * The client's settings, with addresses of this service in place of WhatsApp, Facebook, map and browser downloads.
   */
  'static/basicinfo.json'({ origin }) {
    const stored = JSON.parse(
      new TextDecoder().decode(readFileSync(new URL('../public/static/basicinfo.json', import.meta.url))),
    )
    const outsideAddress = origin + '/outside'
    return rawBody({
      ...stored,
      wechatAuthorize: stored.wechatAuthorize || origin,
      whatsappWeb: outsideAddress + '/whatsapp-web',
      graphApi: outsideAddress + '/graph',
      facebookLogin: outsideAddress + '/facebook',
      facebookAppId: stored.facebookAppId || 'demo',
      mapTiles: outsideAddress + '/map/tiles/{z}/{x}/{y}?language={language}',
      mapService: outsideAddress + '/map',
      // Only if an installed browser can stand in for the download: otherwise, the client downloads the real one.
      ...(process.platform === 'linux' && findBrowser() && { chromeDownloads: outsideAddress }),
    })
  },
})
