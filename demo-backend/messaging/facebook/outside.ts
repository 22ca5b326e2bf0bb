import { randomBytes } from 'node:crypto'
import { page, pages, redirect, refuse, type Call } from '../../actions'
import { backOutside, html, outside } from '../../outside'
import { push } from '../../push'
import { textIn, trimmed } from '../../texts'
import { addComment } from './graph'
import { byKey, chatMessages, comments, fbPages, graphTime, members, newKey, people, posts, tokens } from './records'
import { isAwaited, pushMessage, storeToken } from './service'

const tokenNotify = '/token/tokenNotify'
/** Codes of the login dialog, each good for one token. */
const codes = new Map<string, string>()

const style = `body{font:15px/1.5 system-ui,sans-serif;display:grid;place-items:center;min-height:100vh;margin:0;background:#f0f2f5}
main{background:#fff;border-radius:8px;padding:28px 32px;width:min(440px,90vw);box-shadow:0 2px 12px #0001}h1{font-size:18px;margin:0 0 8px}
a{display:block;padding:12px;margin-top:12px;border:1px solid #dde3ea;border-radius:6px;color:#0a6fc2;text-decoration:none}
blockquote{margin:8px 0 8px 12px;overflow-wrap:anywhere}p{white-space:pre-line;overflow-wrap:anywhere}`

const plainPage = ({ language }: Call, title: string, content: unknown) =>
  page(
    html`<!doctype html>
      <html lang="${language}">
        <meta charset="utf-8" />
        <title>${title}</title
        ><style>
          ${style}
        </style>
        <main>
          <h1>${title}</h1>
          ${content}
        </main>
      </html>`.text,
  )

pages({
  /** The login dialog, in which the client's user chooses one of the Facebook users. */
  'outside/facebook/v16.0/dialog/oauth'(call) {
    const { args, origin, language } = call
    if (args.redirect_uri !== origin + tokenNotify) refuse('参数错误')
    const links = members.rows.map(({ key, name }) => {
      const code = randomBytes(16).toString('hex')
      codes.set(code, key)
      const query = new URLSearchParams({ code, state: String(args.state ?? '') })
      return html`<a href="${tokenNotify}?${query}">${textIn(language, '以{}的身份继续', name)}</a>`
    })
    return plainPage(call, textIn(language, 'Facebook登录（演示）'), links)
  },

  /** The service exchanges the code for the user's token. */
  'token/tokenNotify'(call) {
    const { args, language } = call
    const memberKey = codes.get(String(args.code)) ?? refuse('参数错误')
    codes.delete(String(args.code))
    const userid = Number(JSON.parse(String(args.state)).userid)
    if (!isAwaited(userid)) refuse('授权已失效，请在客户端重新连接')
    const { text } = tokens.add({ text: 'EAA' + randomBytes(24).toString('hex'), memberKey })
    storeToken(userid, text)
    push(userid, { kind: 'facebookLogin', msg: text })
    return plainPage(call, textIn(language, '授权成功'), html`<p>${textIn(language, '可以关闭此页面，回到客户端')}</p>`)
  },

  'outside/facebook/posts/:path*'(call) {
    const post = byKey(posts, call.args.path)
    if (!post) return redirect('/outside')
    const owner = byKey(fbPages, post.pageKey)!
    const repliesTo = (parentKey: string): unknown =>
      comments
        .by('postKey', post.key)
        .filter((comment) => comment.parentKey === parentKey)
        .map(
          (comment) =>
            html`<blockquote>
              <b>${comment.fromKey === owner.key ? owner.name : byKey(people, comment.fromKey)?.name}</b>
              ${comment.message} ${repliesTo(comment.key)}
            </blockquote>`,
        )
    return plainPage(
      call,
      owner.name,
      html`<p>${post.message}</p>
        ${repliesTo('')}`,
    )
  },

  /** Adds a person's comment to the newest post of his page. */
  'outside/facebook/comment'({ args }) {
    const person = byKey(people, String(args.person)) ?? refuse('参数错误')
    const post = posts.by('pageKey', person.pageKey).at(-1)
    const message = trimmed(args.text)
    if (message && post) addComment({ postKey: post.key, parentKey: '', fromKey: person.key, message })
    return backOutside()
  },

  'outside/facebook/message'({ args }) {
    const person = byKey(people, String(args.person)) ?? refuse('参数错误')
    const message = trimmed(args.text)
    const fields = { key: 'm_' + newKey(), personKey: person.key, own: false, message, time: graphTime() }
    if (message) pushMessage(chatMessages.add(fields))
    return backOutside()
  },
})

outside('Facebook', ({ language }) => {
  const t = (text: string) => textIn(language, text)
  const options = people.rows.map(
    ({ key, name, pageKey }) => html`<option value="${key}">${name} · ${byKey(fbPages, pageKey)?.name}</option>`,
  )
  const nameOf = (key: string) => (byKey(people, key) ?? byKey(fbPages, key))?.name
  const entries = [
    ...comments.rows.slice(-6).map(({ time, fromKey, message }) => ({ time, name: nameOf(fromKey), message })),
    ...chatMessages.rows.slice(-6).map(({ time, own, personKey, message }) => ({
      time,
      name: own
        ? nameOf(byKey(people, personKey)!.pageKey) + ' → ' + nameOf(personKey)
        : nameOf(personKey) + ' (Messenger)',
      message,
    })),
  ]
  const recent = entries.sort((one, other) => one.time.localeCompare(other.time)).slice(-6)
  return html`<form method="post" action="/outside/facebook/comment">
      <select name="person" aria-label="${t('谁在Facebook上写')}">
        ${options}
      </select>
      <input name="text" aria-label="${t('在Facebook上写什么')}" autocomplete="off" />
      <button>${t('发表评论')}</button><button formaction="/outside/facebook/message">${t('发Messenger消息')}</button>
    </form>
    ${recent.map(({ name, message }) => html`<p><b>${name}</b> ${message}</p>`)}`
})
