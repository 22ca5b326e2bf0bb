// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { configure } from '../app/config'
import { router } from '../app/router'
import { readSession, saveSession } from '../session/session'
import { KeyboardSubject } from '../util/keyboard'
import { takeCredentials } from './credentials'
import { needupdate } from './release'
import { useCodeButton } from '../kit/forms/useCodeButton'
import { addressParameters, authorizationAddress, gatewayTarget } from './wechat/address'

type Answer = (sent: Record<string, unknown>) => unknown

/** The service's answers by the path of the request; a request without an answer here fails the test. */
const service = vi.hoisted(() => ({ answers: {} as Record<string, Answer>, requests: [] as string[] }))
const host = vi.hoisted(() => ({
  isDesktop: false,
  ipcRendererApi: { send: vi.fn(), on: vi.fn(), off: vi.fn() },
  electronApi: {
    sync: {
      app: { getVersion: () => '6.1.0' },
      os: { getPlatform: () => 'win32' },
      browserWindow: { isMaximized: () => false },
    },
    async: { proxy: { getMode: async () => 'system' } },
  },
}))
vi.mock('../app/bridge', () => host)
vi.mock('../frame/MainFrame.vue', () => ({ default: { template: '<main />' } }))
vi.mock('../server/send', async (original) => {
  const actual = await original<typeof import('../server/send')>()
  async function send(_method: string, address: string, body = {}) {
    const path = new URL(address).pathname.replace('/api/', '')
    service.requests.push(path)
    if (!service.answers[path]) throw new Error('unexpected request: ' + address)
    const data = service.answers[path](body as Record<string, unknown>)
    if (data === undefined) throw new actual.LostRequest(address, 0)
    return { data, status: 200, disposition: '' }
  }
  return { ...actual, send }
})

const data = (Data: unknown) => ({ state_code: 1, Data })
const done = { state_code: 2 }
const user = { id: 7, cname: 'Anna', organization_id: 1, auths: [], roles: [] }

let page: VueWrapper

async function open(name: string, answers: Record<string, Answer>, query = {}) {
  service.answers = { 'config/lastrelease': () => data({ appVersion: '6.0.0', appDesc: [] }), ...answers }
  await router.push({ name, query })
  page = mount(
    { template: '<router-view />' },
    { global: { plugins: [createPinia(), router] }, attachTo: document.body },
  )
  await vi.dynamicImportSettled()
  await flushPromises()
}

const press = async (text: string) => {
  await page
    .findAll('button')
    .find((button) => button.text() === text)!
    .trigger('click')
  await flushPromises()
}

const pressEnter = async () => {
  KeyboardSubject.notifyObserver('Enter')
  await flushPromises()
}

enableAutoUnmount(afterEach)

// Loading the controls for the first time takes longer than a test may.
beforeAll(async () => {
  await Promise.all([import('./LoginFrame.vue'), import('./LoginScreen.vue'), import('./RegisterScreen.vue')])
}, 60_000)

beforeEach(() => {
  configure({ baseurl: 'https://service.example', appname: '沃岚德外贸系统' })
  localStorage.setItem('updateshow6.0.0', 'false')
  Object.assign(host, { isDesktop: false })
  service.requests = []
})

test.each([
  ['6.2.0', '6.1.9', true],
  ['6.1.3', '6.1.0', false],
  ['6.1.0', '6.2.0', true],
  ['7.1.0', '6.1.0', true],
  ['6.10.0', '6.1.0', true],
])('release %s is offered to %s: %s', (server, running, offered) => {
  expect(needupdate(server, running)).toBe(offered)
})

test('login after a wrong password and a captcha; the form keeps what was typed', async () => {
  const sent: unknown[] = []
  const replies = [
    { message: '请输入密码' },
    { message: '账号或密码错误' },
    { needCaptcha: true, message: '账号或密码错误' },
    { token: 't', user },
  ]
  await open('login', {
    'auth/login': (request) => (sent.push(request), data(replies.shift())),
    'user/getCaptcha': () => data({ captchaId: 'c1', captchaImg: 'data:,' }),
  })
  await page.find('[name=username]').setValue(' anna@velmora.example')
  await pressEnter()
  expect(page.find('[role=alert]').text()).toBe('请输入密码')
  expect(sent.pop()).toEqual({ account: 'anna@velmora.example', pwd: '' })
  await page.find('[name=password]').setValue('secret')

  await press('登录')
  expect(page.find('[role=alert]').text()).toBe('账号或密码错误')
  expect(page.find('.captcha').exists()).toBe(false)

  await pressEnter()
  await pressEnter()
  expect(page.find('[role=alert]').text()).toBe('请输入验证码')
  expect(sent).toHaveLength(2)

  await page.find('.captcha input').setValue('8421')
  await pressEnter()
  const credentials = { account: 'anna@velmora.example', pwd: 'secret' }
  expect(sent).toEqual([credentials, credentials, { ...credentials, captcha: '8421', captchaId: 'c1' }])
  expect(readSession()).toEqual(user)
  expect(localStorage.getItem('autologin')).toBe('0')
  expect(router.currentRoute.value.path).toBe('/mnav')
})

test('after a locked account or a lost connection, the form can be sent again', async () => {
  let reply: unknown = data({ locked: true, needCaptcha: true, message: '账号已锁定' })
  await open('login', { 'auth/login': () => reply })
  await page.find('[name=username]').setValue('13800001234')
  await page.find('[name=password]').setValue('secret')
  await press('登录')
  expect(page.find('[role=alert]').text()).toBe('账号已锁定')
  expect(service.requests).not.toContain('user/getCaptcha')

  for (reply of [undefined, '<html>', data(null)]) {
    await press('登录')
    expect(page.find('[role=alert]').text()).toMatch('请稍后重试')
    expect(page.find<HTMLInputElement>('[name=password]').element.value).toBe('secret')
    expect(page.find('.submit').attributes('disabled')).toBeUndefined()
  }
})

test.each([
  ['a compatible release', '6.1.4', '1', '/mnav', 0],
  ['a new release', '6.2.0', '1', '/login', 1],
  ['the choice turned off', '6.1.4', '0', '/login', 0],
])('automatic login with %s', async (_case, appVersion, autologin, path, offers) => {
  host.isDesktop = true
  host.ipcRendererApi.send.mockClear()
  saveSession({ user, token: 't' })
  localStorage.setItem('autologin', autologin)
  await open('login', { 'config/lastrelease': () => data({ appVersion, appDesc: ['faster lists'] }) })
  await vi.dynamicImportSettled()
  expect(router.currentRoute.value.path).toBe(path)
  expect(host.ipcRendererApi.send.mock.calls).toEqual(Array(offers).fill(['cancel-close-check']))
  expect(document.body.textContent!.includes('faster lists')).toBe(offers === 1)
})

test('release notes in a browser are shown at each start until they are dismissed', async () => {
  localStorage.removeItem('updateshow6.0.0')
  saveSession({ user, token: 't' })
  localStorage.setItem('autologin', '1')
  const answers = { 'config/lastrelease': () => data({ appVersion: '6.0.0', appDesc: ['faster lists'] }) }
  const answer = async (selector: string) => {
    await vi.dynamicImportSettled()
    const button = await vi.waitFor(() => document.querySelector<HTMLElement>('.el-dialog ' + selector)!)
    button.click()
    await flushPromises()
    expect(router.currentRoute.value.path).toBe('/login')
    page.unmount()
  }
  await open('login', answers)
  await answer('.el-dialog__headerbtn')
  expect(localStorage.getItem('updateshow6.0.0')).toBeNull()
  await open('login', answers)
  await answer('.answer button')
  expect(localStorage.getItem('updateshow6.0.0')).toBe('false')
  await open('login', answers)
  expect(router.currentRoute.value.path).toBe('/mnav')
})

test('credentials in the address fill the form, and the password leaves the address', () => {
  history.replaceState(null, '', '?from=mail&account=anna%40velmora.example&password=p%26w#/login')
  expect(takeCredentials()).toEqual({ account: 'anna@velmora.example', pwd: 'p&w' })
  expect(location.href).toMatch(/\?from=mail&account=anna%40velmora.example#\/login$/)
  history.replaceState(null, '', location.pathname)
})

test('the typed account is kept while the page reloads, but only once', async () => {
  await open('login', {})
  const typed = () => page.get<HTMLInputElement>('[name=username]').element.value
  await page.get('[name=username]').setValue('anna@velmora.example')
  window.dispatchEvent(new Event('pagehide'))
  page.unmount()
  const accounts = []
  for (let login = 0; login < 2; login++) {
    await open('login', {})
    accounts.push(typed())
    page.unmount()
  }
  expect(accounts).toEqual(['anna@velmora.example', ''])
})

test('registration checks a phone number by captcha and code, an e-mail address by code alone', async () => {
  const codes: unknown[] = []
  const registered: Record<string, unknown>[] = []
  await open('login', {
    'verCode/getRegisterPhoneValidateCode': (request) => {
      codes.push(request)
      return data(request.captcha ? { sent: true } : { needCaptcha: true })
    },
    'verCode/getRegisterCaptcha': () => data({ captchaId: 'c1', captchaImg: 'data:,' }),
    'verCode/getEmailVercode': () => ({ state_code: 0, state_text: 'busy' }),
    'user/regeister': (request) => (registered.push(request), done),
  })
  await press('注册')
  await vi.waitFor(() => expect(page.find('form').attributes('aria-label')).toBe('注册'))
  const [orgname, account, , code, pwd, pwd2] = page.findAll('input')
  await account.setValue('1380000123')
  await press('获取验证码')
  await vi.waitFor(() => expect(page.text()).toContain('请输入正确的手机号或邮箱'))

  await account.setValue('13800001234')
  await press('获取验证码')
  await page.find('.captcha input').setValue('8421')
  await press('获取验证码')
  expect(codes.at(-1)).toEqual({ phone: '13800001234', purpose: 'register', captchaId: 'c1', captcha: '8421' })
  expect(page.find('.captcha').exists()).toBe(false)
  expect(page.text()).toContain('60 秒')

  await orgname.setValue('Harbour Ltd')
  await code.setValue('123456')
  await pwd.setValue('secret')
  await pwd2.setValue('secrets')
  await page.find('form').trigger('submit')
  await vi.waitFor(() => expect(page.text()).toContain('两次输入密码不一致'))
  expect(registered).toEqual([])

  await pwd2.setValue('secret')
  await account.setValue('13800005678')
  await page.find('form').trigger('submit')
  await vi.waitFor(() => expect(page.text()).toContain('帐号已更改，请重新获取验证码'))
  expect(registered).toEqual([])

  await account.setValue('13800001234 ')
  await page.find('form').trigger('submit')
  await vi.waitFor(() => expect(registered).toHaveLength(1))
  expect(registered[0]).toMatchObject({ phone: '13800001234', email: null, orgname: 'Harbour Ltd', pwd: 'secret' })
})

test('the code button counts a minute down', () => {
  vi.useFakeTimers()
  let button!: ReturnType<typeof useCodeButton>
  mount({ setup: () => ((button = useCodeButton('get', ' s')), () => null) })
  button.countdown()
  const labels = [0, 1, 1, 57, 1].map((seconds) => (vi.advanceTimersByTime(seconds * 1000), button.label.value))
  expect(labels).toEqual(['60 s', '60 s', '59 s', '2 s', 'get'])
  vi.useRealTimers()
})

test('enterprise WeChat: addresses pass on the open id', () => {
  const desktop = gatewayTarget('https://a.example', '?openid=x&state=y', 'Mozilla/5.0 (Windows NT 10.0)')
  expect(desktop).toBe('https://a.example/#/wechatEnterpriseLogin?openid=x&state=y')
  expect(addressParameters(desktop)).toEqual({ openid: 'x', state: 'y' })
  expect(addressParameters('https://a.example/?noRedirect=1&flag&openid=x#/wechatEnterpriseLogin')).toEqual({
    noRedirect: '1',
    openid: 'x',
  })
  expect(gatewayTarget('https://a.example', '?openid=x', 'Mozilla/5.0 (iPhone)')).toBe(
    'https://a.example/crmwx?agent=wechatEnterprise&openid=x',
  )
  const consent = new URL(authorizationAddress('https://wechat.example', 'corp', 'https://a.example'))
  expect([...consent.searchParams]).toEqual([
    ['appid', 'corp'],
    ['redirect_uri', 'https://a.example/api/wechatEnterpriseCallback/loginCallBack'],
    ['response_type', 'code'],
    ['scope', 'snsapi_privateinfo'],
    ['state', '{"source":"desktop"}'],
  ])
})

test.each([
  ['asks for consent', { noRedirect: '1' }, 'a.submit[href*="appid=corp"]'],
  ['asks a visitor with an open id for his account', {}, '[name=password]'],
])('enterprise WeChat: a page loaded at its login screen %s', async (_case, query, wanted) => {
  const answers = {
    'WechatEnterpriseRequest/getEnterpriseWechatBootStrap': () => data({ appid: 'corp' }),
    'wechatEnterpriseRequest/loginWithOpenId': () => data({ exists: false }),
  }
  await open('wechatLogin', answers, { openid: 'visitor', ...query })
  expect(page.find(wanted).exists()).toBe(true)
})

test('rights that come as texts give none: the console says why buttons and prices are missing', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  for (const auths of [[506], ['506']]) saveSession({ user: { ...user, auths: auths as number[] }, token: 't' })
  expect(log).toHaveBeenCalledOnce()
})
