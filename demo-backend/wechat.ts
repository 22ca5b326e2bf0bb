/*
 * Plays the login through enterprise WeChat, from choosing a person to being logged in as a user
 * of the service. The authorize page gives each person a code, the callback exchanges that code
 * for an open id, and the client then sends the open id to log in. A person without a usable
 * account is first bound to one, by password or by registering. Codes and open ids share one map
 * in memory, so they end with the service, while the bindings are records.
 */
import { randomBytes } from 'node:crypto'
import { data, done, openActions, page, pages, redirect, refuse, type Call } from './actions'
import { logIn, passwordFits, registerUser, userByAccount } from './login'
import { isActiveUser } from './people'
import { collection, type Row } from './records'
import { users } from './seed/organisation'
import { textIn } from './texts'

export interface WechatPerson extends Row {
  name: string
  /** 0: not bound to an account yet. */
  userId: number
}

export const wechatPeople = collection<WechatPerson>('wechatPeople')

/**
 * Must stay equal to the path of the callback action below: the authorize page compares
 * `redirect_uri` with it and builds its links from it.
 */
const callback = '/api/wechatEnterpriseCallback/loginCallBack'

/** Codes and open ids that this service gave out, each good for one person and ten minutes. */
const tickets = new Map<string, { personId: number; ends: number }>()

function ticket(personId: number) {
  const name = randomBytes(16).toString('hex')
  tickets.set(name, { personId, ends: Date.now() + 600_000 })
  return name
}

/**
 * Looking a ticket up doesn't use it up, so one open id serves both the first login attempt and
 * the binding after it. Unknown and expired names get the same refusal.
 */
function personOf(name: unknown) {
  const found = tickets.get(String(name))
  const person = found && found.ends > Date.now() && wechatPeople.get(found.personId)
  return person || refuse('企业微信授权已失效，请重新授权')
}

/** Plays the login page of enterprise WeChat: the user chooses a person to log in as. */
function authorizePage({ args, origin, language }: Call) {
  const target = String(args.redirect_uri)
  if (target !== origin + callback) refuse('企业微信授权已失效，请重新授权')
  const texts = ['企业微信（演示）', '请选择登录的微信用户', '已绑定账号', '未绑定账号'].map((text) =>
    textIn(language, text),
  )
  // Each display of the page gives out new codes, one for each person.
  const links = wechatPeople.rows.map(({ id, name, userId }) => {
    const query = new URLSearchParams({ code: ticket(id), state: String(args.state ?? '') })
    return `<a href="${callback}?${query}"><b>${name}</b>${userId ? texts[2] : texts[3]}</a>`
  })
  return page(`<!doctype html><html lang="${language}"><meta charset="utf-8"><title>${texts[0]}</title>
<style>body{font:15px/1.5 system-ui,sans-serif;display:grid;place-items:center;min-height:100vh;margin:0;background:#f3f5f8}
main{background:#fff;border-radius:8px;padding:32px;width:320px;box-shadow:0 2px 12px #0001}h1{font-size:18px;margin:0}
a{display:flex;justify-content:space-between;padding:12px;margin-top:12px;border:1px solid #dde3ea;border-radius:6px;
color:#667;text-decoration:none}a:hover{border-color:#0094ff}b{color:#223}</style>
<main><h1>${texts[0]}</h1><p>${texts[1]}</p>${links.join('')}</main></html>`)
}

pages({ 'connect/oauth2/authorize': authorizePage })

openActions({
  'wechatEnterpriseCallback/loginCallBack'({ args }) {
    const person = personOf(args.code)
    // A code works once: following the same link again is refused. The open id that replaces it
    // has ten minutes of its own.
    tickets.delete(args.code)
    return redirect(`/#/wechatEnterpriseLogin?openid=${ticket(person.id)}`)
  },

  'wechatEnterpriseRequest/getEnterpriseWechatBootStrap': () => data({ appid: 'demo' }),

  'wechatEnterpriseRequest/loginWithOpenId'({ args }) {
    // A person who isn't bound, or whose user is no longer active, gets `exists: false` rather
    // than a refusal, so that the client can offer to bind an account.
    const user = users.get(personOf(args.openId).userId)
    return data(
      user && isActiveUser(user.id) ? { exists: true, userInfo: logIn(user) } : { exists: false, userInfo: null },
    )
  },

  'wechatEnterpriseRequest/wechatNewUserLogin'({ args }) {
    const person = personOf(args.wechatOpenId)
    const user = userByAccount(args.username)
    // An unknown account, an inactive user and a wrong password give the same message, which
    // doesn't tell which of them it was.
    if (!user || !isActiveUser(user.id) || !passwordFits(user, args.password)) refuse('账号或密码错误')
    wechatPeople.save({ id: person.id, userId: user.id })
    return data(logIn(user))
  },

  'wechatEnterpriseRequest/register'(call) {
    // Comes before the registration, so that an expired open id doesn't leave a new account that
    // is bound to nobody.
    const person = personOf(call.args.openid)
    const user = registerUser(call, '', String(call.args.phone ?? ''))
    wechatPeople.save({ id: person.id, userId: user.id })
    // Unlike the login by password above, this answers without login data.
    return done()
  },
})
