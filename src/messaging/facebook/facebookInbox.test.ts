// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see, settled, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { basicinfo } from '@/foundation'
import { getPreservedToken } from './facebook.api'
import FacebookInbox from './FacebookInbox.vue'
import { sdk, useFacebook } from './useFacebook'

useOwnService()
// `GraphHttp` writes a debug line for each request, which would fill the test output.
vi.spyOn(console, 'debug').mockImplementation(() => {})
// The Graph client reads `graphApi` and `facebookLogin` anew for each request and login address,
// so it is enough to set them before a screen opens.
Object.assign(basicinfo, {
  graphApi: '/outside/graph',
  facebookLogin: 'https://login.example',
  graphVersion: 'v17.0',
  facebookAppId: 'app',
})

const open = (as = 'admin') => openScreen(FacebookInbox, { as })
const comments = () => document.querySelectorAll('article')

// Reading needs no token: the person's comments open, and only the press on Reply is refused.
test('without an authorisation the user can read, and is told what to do first', async () => {
  const page = await open('sales')
  expect(page.text()).toContain('Offline')
  await see('Not Authorized. Click "Facebook Authorization" to Authorize')
  await press('Olav Lie')
  await press('Reply')
  await see('请先授权登录')
})

test('an authorisation that has ended is revoked', async () => {
  const page = await open('manager')
  await see('Authorization expired，please Auth again')
  expect(page.text()).toContain('Offline')
  // Asks the service itself, so the token must be gone there and not just on the screen.
  expect((await getPreservedToken()).data).toBeUndefined()
})

test('a comment is answered by its own page, whichever is current', async () => {
  const page = await open()
  // The page shown at the start differs from the one that gets the comment, Velmora Lighting, so
  // an answer by the current page would fail below.
  expect(page.text()).toContain('Velmora Marketing Online')
  await press('Yuki Tanaka')
  await press('Reply')
  await fill('Reply to @Yuki Tanaka', 'It is in the works.')
  await press('Send')
  await see('Replied Successfully!')
  // The `s` flag lets `.*` run across line breaks. The pattern also fixes the order: page,
  // comment, then the answer.
  expect(comments()[0].textContent).toMatch(/Velmora Lighting.*We need a 100 V version for Japan.*It is in the works/s)
  // Answering brings the open comments to 0 and puts the user in charge of the person.
  expect(rowOf('Yuki Tanaka').textContent).toMatch(/0.*Velmora Lighting.*Claimed/)
})

test("a refusal by Facebook is shown in its words, the answer stays typed, and the service isn't told", async () => {
  await open()
  await press('Emre Aydin')
  await press('Reply')
  await fill('Reply to @Emre Aydin', 'Yes, every week.')
  // Replaces the tokens only after the reply form is open, with copies of the pages that keep all
  // other fields. Reply, like and delete below then all meet the same refusal.
  useFacebook().pageList = useFacebook().pageList.map((page) => ({ ...page, access_token: 'ended' }))
  await settled()
  await press('Send')
  await see('Replied Fail!，详情：Error validating access token')
  expect(document.querySelector('textarea')!.value).toBe('Yes, every week.')
  await press('Like')
  await press('delete')
  // Case matters here: a liked comment shows `liked`, which `Like` doesn't match. The match also
  // proves that the comment wasn't deleted.
  expect(comments()[0].textContent).toMatch(/Do you ship to Izmir.*Like/s)
  // Still 1 open comment and nobody in charge; a successful answer would have given 0 and
  // `Claimed`.
  expect(rowOf('Emre Aydin').textContent).toMatch(/1.*Pending/)
})

test('a liked comment is marked, and a deleted one is gone', async () => {
  await open()
  await press('Diego Alvarez')
  await press('Like')
  expect(comments()[0].textContent).toContain('liked')
  await press('delete')
  expect(comments()).toHaveLength(0)
  // It was his only comment in the list, so his row has to go with it.
  expect(document.querySelector('tbody')!.textContent).not.toContain('Diego Alvarez')
})

test("the import of the pages' history adds people who had written before the service was told of comments", async () => {
  const page = await open()
  expect(page.text()).toContain('共 14 条')
  await useFacebook().getHistoryContact()
  await settled()
  expect(useFacebook()).toMatchObject({ loadingState: false, loadingMessage: 'Complete' })
  // The import adds three people to the 14 listed before.
  expect(page.text()).toContain('共 17 条')
})

test('the statistics of the pages are counted after the user has agreed', async () => {
  await open()
  await press('Check Page Statistics')
  await see('There is no Data Here. Please click sync button')
  await press('sync')
  await press('Continue')
  // The counting goes on after the press, so the expectation is repeated until the flag falls;
  // only then are the results complete.
  await vi.waitFor(() => expect(useFacebook().syncStatistics).toBe(false))
  expect(useFacebook().pageStatics).toHaveLength(3)
  const counted = useFacebook().pageStatics!.find(({ pageName }) => pageName === 'Velmora Kitchen')
  expect(counted).toMatchObject({ postCount: 1, mostCommentsCount: 4 })
  expect(counted!.mostCommentsPost).toContain('/outside/facebook/posts/')
})

test('a conversation grows at both ends, holds each message once, and reads the newest first', async () => {
  // The spy only records; the real method still runs and fetches the messages.
  const read = vi.spyOn(sdk, 'getConversationMessageItem')
  const page = await open()
  await press('Marta Ruiz', rowOf('carton sizes'))
  await press('Messenger')
  const shown = () => [...document.querySelectorAll('[data-message]')]
  const texts = () => shown().map((item) => item.querySelector('.bubble')?.textContent)
  // Elements have no height in this test, so the list loads all older messages by itself.
  await vi.waitFor(() => expect(shown()).toHaveLength(64))
  // The first message requested is the last one on the screen, which shows that reading starts
  // with the newest although the list runs from old to new.
  expect(read.mock.calls[0][0]).toBe(shown().at(-1)!.getAttribute('data-message'))
  await fill('输入Messenger消息', 'Here are the sizes.')
  await press('发送')
  // 64 and the sent one: reading it back from the service must not list it a second time.
  expect(shown()).toHaveLength(65)
  expect([texts()[0], texts().at(-1)]).toEqual([
    'Hello! I saw your lanterns on the page. Do you sell to shops?',
    'Here are the sizes.',
  ])
  await press('ReLoad Comments')
  expect(page.find('.messenger').exists()).toBe(false)
})

test('a person from another page can be answered after a change to that page', async () => {
  const page = await open()
  await press('第 2 页')
  await press('Noah Smith')
  await press('Messenger')
  // Cancel must leave the conversation closed; only Continue, below, changes the current page to
  // that of the person.
  await press('Cancel')
  expect(page.find('.messenger').exists()).toBe(false)
  await press('Messenger')
  await press('Continue')
  await see('could you send me the certificate')
  expect(useFacebook().currentPage?.name).toBe('Velmora Lighting')
})

test('a new authorisation leaves nothing of the former one', async () => {
  // No window opens in the test; the login address is taken from the recorded call instead.
  const opened = vi.spyOn(window, 'open').mockReturnValue(null)
  const page = await open()
  await press('更多')
  await press('Authorize New Account')
  expect(page.text()).toContain('Offline')
  expect(useFacebook()).toMatchObject({ serverToken: '', pageList: [], currentPage: undefined })
  const loginAddress = new URL(String(opened.mock.lastCall![0]))
  expect(loginAddress.origin + loginAddress.pathname).toBe('https://login.example/v17.0/dialog/oauth')
  // `searchParams` has already undone the encoding, so the state can be parsed as JSON directly.
  expect(JSON.parse(loginAddress.searchParams.get('state')!)).toEqual({ userid: 1, callback: 'test' })
})
