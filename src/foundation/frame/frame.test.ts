// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { router } from '../app/router'
import { register } from '../app/screens'
import { useRootStore, type Tab } from '../app/store'
import { useScreenTab } from '../app/tab'
import { $http } from '../server/http'
import { currentUser, refreshSession, saveSession, storedToken } from '../session/session'
import { entryOfHelp, readMenu, type SentMenu } from './menu'
import MessageEntry from './MessageEntry.vue'
import QuickSearch from './QuickSearch.vue'
import TabScreen from './TabScreen.vue'
import TabStrip from './TabStrip.vue'
import { useMenu } from './useMenu'

vi.mock('../util/toast', () => ({ $mMessage: vi.fn(), $tmMessage: vi.fn() }))
/**
 * Vitest moves `vi.mock` above the imports, so an ordinary constant wouldn't be set yet when a
 * mocked module is loaded. `vi.hoisted` moves this function up as well.
 */
const emptyModule = vi.hoisted(() => () => ({ default: {} }))
vi.mock('./MainFrame.vue', emptyModule)
vi.mock('../login/LoginFrame.vue', emptyModule)
vi.mock('../login/LoginScreen.vue', emptyModule)

/**
 * The options decide what a second opening of the route does. With `singleTab: 'menu'` even the
 * menu's own tab is used for it; with `singleTab: true` an open tab is used, but not the menu's;
 * with `openOnce` it is refused. A route without an option, such as `companydetail`, gets a
 * further tab.
 */
const screens = [
  { route: 'home' },
  { route: 'customerlist', singleTab: 'menu' as const },
  { route: 'writeemail', singleTab: true as const },
  { route: 'offeradd', openOnce: 'open already' },
  { route: 'companydetail' },
  { route: 'userinfoset' },
]
const load = async () => ({ default: {} })
/**
 * `offer` and `pi` share an address and differ by `type`. `{broken` isn't JSON: `readQuery` turns
 * it into an empty query, so the entry stays usable and has no `type` to compare.
 */
const menu: SentMenu = [
  { id: 1, code: 1, name: '首页', child: [{ id: 2, name: '工作台', route: 'home', query: '' }] },
  {
    id: 3,
    code: 5,
    name: '报价PI',
    child: [
      { id: 4, name: '报价列表', route: 'offer', query: '{"type":1}' },
      { id: 5, name: 'PI列表', route: 'pi', query: '{"type":2}' },
      { id: 6, name: '联系客户', route: 'customerlist', query: '{broken' },
    ],
  },
]

enableAutoUnmount(afterEach)

beforeEach(() => {
  setActivePinia(createPinia())
  register([
    {
      screens: [
        ...screens.map((screen) => ({ ...screen, title: screen.route, load })),
        { route: 'offer', title: 'offer', load },
        { route: 'pi', title: 'pi', path: 'offer', load },
      ],
    },
  ])
  saveSession({ user: { id: 1, cname: 'A', organization_id: 1, auths: [], roles: [] }, token: 't' })
  vi.spyOn($http, 'get').mockResolvedValue({ kind: 'data', ok: true, data: menu })
})

/** The tabs' names, the current one in brackets; after "+" the screen that is shown without a tab. */
function strip() {
  const { tabList, currTabIndex, untabbed } = useRootStore()
  const names = tabList.map((tab, index) => (index === currTabIndex ? `[${tab.name}]` : tab.name))
  // Without tabs the joined names are an empty text, so a lone untabbed screen reads ` +
  // companydetail`, with the space in front.
  return names.join(' ') + (untabbed ? ` + ${untabbed.name}` : '')
}

/** Enters the frame at an address, as a login, a reload or a further window does. */
async function enter(address: string) {
  history.replaceState({}, '', '#' + address)
  // The router is shared by the tests of this file. Going to the login first makes the push below
  // a real move even if the test before ended at the same address, because Vue Router ignores a
  // push to the current one.
  await router.replace({ path: '/login' })
  await router.push(address)
  let menuOfFrame!: ReturnType<typeof useMenu>
  mount(
    defineComponent({
      setup() {
        // Mounting runs this setup at once, so the variable is set before `enter` returns it,
        // hence the `!` in its declaration.
        menuOfFrame = useMenu()
        return () => null
      },
    }),
    { global: { plugins: [router] } },
  )
  await flushPromises()
  return menuOfFrame
}

type Store = ReturnType<typeof useRootStore>
const open = (store: Store, ...names: string[]) => names.forEach((name) => store.newTabEvent({ name, route: name }))
/**
 * Marks the tab as having unsaved input, in the field that `provideTab` fills when a real screen
 * is mounted.
 */
const type = (tab: Tab) => (tab.unsaved = () => true)
const tab = (store: Store, name: string) => store.tabList.find((open) => open.name === name) as Tab

// Each case starts with the menu's tab `工作台`. The two ways of closing differ in what comes to the
// front. After `handleTabClose` it is the left neighbour, even if the closed tab was in the
// background: closing `companydetail` behind `offeradd` gives `[工作台] offeradd`. After
// `closeCurrentTab` on the tab in front it is the last one: closing `offeradd` gives `工作台
// writeemail [companydetail]`.
test.each<[string, (store: Store) => void, string]>([
  [
    'a new tab comes to the front',
    (s) => open(s, 'companydetail', 'companydetail'),
    '工作台 companydetail [companydetail]',
  ],
  [
    'a second mail opens in the same mail editor',
    (s) => open(s, 'writeemail', 'companydetail', 'writeemail'),
    '工作台 [writeemail] companydetail',
  ],
  [
    'a second order editor is refused',
    (s) => open(s, 'offeradd', 'companydetail', 'offeradd'),
    '工作台 offeradd [companydetail]',
  ],
  [
    "the menu's order editor can be closed after it has blocked a second one",
    (s) => (
      s.setFirstTab({ name: 'offeradd', route: 'offeradd' }),
      open(s, 'companydetail', 'offeradd'),
      s.handleTabClose(tab(s, 'offeradd'))
    ),
    '[companydetail]',
  ],
  [
    "a search opens in the menu's customer list",
    (s) => (s.setFirstTab({ name: 'customerlist', route: 'customerlist' }), open(s, 'companydetail', 'customerlist')),
    '[customerlist] companydetail',
  ],
  [
    "the menu's mail editor isn't used for another mail",
    (s) => (s.setFirstTab({ name: 'writeemail', route: 'writeemail' }), open(s, 'writeemail')),
    'writeemail [writeemail]',
  ],
  [
    'after a tab is closed, its left neighbour comes to the front',
    (s) => (open(s, 'companydetail', 'offeradd'), s.handleTabClose(tab(s, 'companydetail'))),
    '[工作台] offeradd',
  ],
  [
    "the menu's tab can't be closed",
    (s) => (open(s, 'offeradd'), s.handleTabClose(tab(s, '工作台'))),
    '工作台 [offeradd]',
  ],
  [
    'a screen in front closes itself: the last tab comes to the front',
    (s) => (
      open(s, 'offeradd', 'writeemail', 'companydetail'),
      s.handleCommontabClick(tab(s, 'offeradd')),
      s.closeCurrentTab(tab(s, 'offeradd'))
    ),
    '工作台 writeemail [companydetail]',
  ],
  [
    'a screen in the background closes itself: the tab in front stays',
    (s) => (open(s, 'writeemail', 'offeradd'), s.closeCurrentTab(tab(s, 'writeemail'))),
    '工作台 [offeradd]',
  ],
  [
    'personal settings are shown without a tab',
    (s) => (open(s, 'offeradd'), s.routejump('userinfoset')),
    '工作台 [offeradd] + userinfoset',
  ],
  [
    "another menu entry replaces only the menu's tab",
    (s) => (open(s, 'offeradd', 'companydetail'), s.setFirstTab({ name: 'pi', route: 'pi' })),
    '[pi] offeradd companydetail',
  ],
  [
    "a menu entry doesn't replace a screen with unsaved input",
    (s) => (open(s, 'offeradd'), type(tab(s, '工作台')), s.setFirstTab({ name: 'pi', route: 'pi' })),
    '[pi] 工作台 offeradd',
  ],
  [
    "a second mail doesn't replace one with unsaved input",
    (s) => (open(s, 'writeemail'), type(tab(s, 'writeemail')), open(s, 'writeemail')),
    '工作台 writeemail [writeemail]',
  ],
  [
    'unsaved personal settings get a tab when another one is shown',
    (s) => (s.routejump('userinfoset'), type(s.untabbed!), s.handleCommontabClick(tab(s, '工作台'))),
    '[工作台] userinfoset',
  ],
  [
    'personal settings close after saving',
    (s) => (s.routejump('userinfoset'), type(s.untabbed!), s.closeCurrentTab()),
    '[工作台]',
  ],
])('tabs: %s', async (_name, act, expected) => {
  await enter('/mnav')
  act(useRootStore())
  await flushPromises()
  expect(strip()).toBe(expected)
})

// The last column is the menu's active group, undefined for a screen that no entry leads to. For
// `/mnav/offer?type=2` both `offer` and `pi` have the right path, but `entryAt` drops the
// quotations, whose type is 1. The customer list's query has no type after the failed parsing, so
// its path alone decides.
test.each([
  ['a login opens the first entry', '/mnav', '[工作台]', '首页'],
  ['PIs and quotations share an address', '/mnav/offer?type=2', '[PI列表]', '报价PI'],
  ['an entry with a broken query', '/mnav/customerlist', '[联系客户]', '报价PI'],
  ['a detail is shown without a tab', '/mnav/companydetail?id=7', ' + companydetail', undefined],
  ['an address with a language', '/en/mnav/offer?type=2', '[PI列表]', '报价PI'],
  ['an unknown screen opens the first entry', '/mnav/nowhere', '[工作台]', '首页'],
])('first screen: %s', async (_name, address, expected, group) => {
  const menu = await enter(address)
  await flushPromises()
  expect(strip()).toBe(expected)
  expect(menu.activeMeun.value?.name).toBe(group)
})

test('tabs with the same title also show their record or keyword', async () => {
  const store = useRootStore()
  for (const [name, query] of [
    ['客户详情', { id: 7, name: 'Nordlys' }],
    ['客户详情', { id: 8 }],
    ['联系客户', { keyword: 'lamp' }],
  ] as const)
    store.commontab({ name, route: 'companydetail', query })
  // Two tabs are named `客户详情`, so they add the query's `name`, or its `id` where there is no name.
  // `联系客户` is there once, so its keyword appears just in the tooltip.
  const tabs = mount(TabStrip).findAll('[role=tab]')
  expect(tabs.map((tab) => tab.text())).toEqual(['客户详情 · Nordlys', '客户详情 · 8', '联系客户'])
  store.tabList[1].record = 'Lumen AB'
  await nextTick()
  expect(tabs[1].text()).toBe('客户详情 · Lumen AB')
  expect(tabs[2].attributes('title')).toBe('联系客户 · lamp')
})

// The number of clicks, then of closed tabs: a double click closes one tab, but by the fourth
// click in a row all four have counted.
test.each([
  [2, 1],
  [4, 4],
])('%i quick clicks on a cross close %i of the tabs', async (clicks, closed) => {
  const store = useRootStore()
  open(store, ...Array<string>(6).fill('companydetail'))
  const before = store.tabList.length
  const strip = mount(TabStrip)
  for (let detail = 1; detail <= clicks; detail++) {
    // `detail` is the browser's count of clicks in a row. The crosses are looked up again for each
    // click, because closing a tab moves the next one into its place.
    await strip.findAll('.close')[1].trigger('click', { detail })
    await flushPromises()
  }
  expect(before - store.tabList.length).toBe(closed)
})

test.each([0, 600])('the messages open by a click after %i ms, and close by the next one', async (moment) => {
  vi.useFakeTimers()
  register([{ screens: [], frame: { messages: async () => ({ default: () => 'Nordlys' }) } }])
  const button = mount(MessageEntry, { attachTo: document.body }).get('button')
  vi.advanceTimersByTime(moment)
  await nextTick()
  for (const shown of [true, false]) {
    await button.trigger('click')
    // The asynchronous variant also lets promises settle between the timers, which the lazily
    // loaded messages need.
    await vi.advanceTimersByTimeAsync(1000)
    expect(button.attributes('aria-expanded')).toBe(String(shown))
  }
  vi.useRealTimers()
})

test('the current tab stays marked while the personal settings are shown', async () => {
  const store = useRootStore()
  open(store, 'companydetail')
  open(store, 'offeradd')
  store.routejump('userinfoset')
  const marked = mount(TabStrip).findAll('[aria-selected=true]')
  expect(marked.map((tab) => tab.text())).toEqual([store.currentTab!.name])
})

test('back and forward move between open tabs', async () => {
  await enter('/mnav')
  const store = useRootStore()
  const go = async (by: number) => {
    // `history.go` returns before the move has happened. The listener is added first so that the
    // event can't be missed, and `flushPromises` then gives the router time to follow.
    const moved = new Promise((done) => window.addEventListener('popstate', done, { once: true }))
    history.go(by)
    await moved
    await flushPromises()
    return strip()
  }
  for (const name of ['companydetail', 'offeradd']) {
    // The tabs are opened one at a time, with a pause for the router, so that both get a history
    // entry to go back to.
    open(store, name)
    await flushPromises()
  }
  expect(await go(-1)).toBe('工作台 [companydetail] offeradd')
  expect(await go(-1)).toBe('[工作台] companydetail offeradd')
  expect(await go(1)).toBe('工作台 [companydetail] offeradd')
  // The history still holds the address of the removed tab. Going forward to it must neither open
  // that tab again nor take `companydetail` from the front.
  store.remove(tab(store, 'offeradd'))
  expect(await go(1)).toBe('工作台 [companydetail]')
})

test('new rights change the menu, and the open screen stays', async () => {
  const frame = await enter('/mnav/offer?type=1')
  const more = { id: 7, name: '收款列表', route: 'waitreceivelist', query: '' }
  const renewed = [{ id: 8, code: 8, name: '财务', child: [more] }, ...menu.slice(1)]
  vi.mocked($http.get).mockResolvedValue({ kind: 'data', ok: true, data: renewed })
  refreshSession({ auths: [604], roles: [], token: 'new' })
  await flushPromises()
  expect(frame.meun.value.map(({ name }) => name)).toEqual(['财务', '报价PI'])
  // The open address still has type 1, so the selected entry is the first one of `报价PI`, which is
  // now the second group of the renewed menu.
  expect([frame.selected.value?.item, frame.activeMeun.value]).toEqual([
    frame.meun.value[1].child[0],
    frame.meun.value[1],
  ])
  expect(strip()).toBe('[报价列表]')
})

test('a menu that failed to load can be loaded again', async () => {
  vi.mocked($http.get).mockRejectedValueOnce(new Error('offline'))
  const menu = await enter('/mnav')
  expect(menu.state.value).toBe('failed')
  await menu.load()
  expect(strip()).toBe('[工作台]')
})

// `helpPath` cuts off `#` and `?` with what follows, decodes the rest, then drops the site with
// either protocol, leading slashes and `.html`, which leaves `首页/工作台`. The lone `%` in `首页/100%`
// can't be decoded, so the text is kept as it is and matches no entry. A group's name alone finds
// nothing either.
test.each([
  ['首页/工作台', true],
  ['//首页/工作台.html?x=1#top', true],
  [encodeURIComponent('首页') + '/' + encodeURIComponent('工作台') + '.html', true],
  ['http://help.example/help/zh/首页/工作台.html', true],
  ['https://help.example/help/zh/%E9%A6%96%E9%A1%B5/%E5%B7%A5%E4%BD%9C%E5%8F%B0.html', true],
  ['首页/100%', false],
  ['首页', false],
  [undefined, false],
])('help path %s', (path, found) => {
  expect(entryOfHelp(readMenu(menu), path, 'https://help.example')?.item.name).toBe(found ? '工作台' : undefined)
})

test('renewed rights count at once; an incomplete renewal changes nothing', () => {
  const stored = () => [currentUser().auths, currentUser().roles, storedToken()]
  // These are no answer, an empty one, one without a token and one whose `auths` isn't a list.
  // Applying a part of them would mix old and new rights.
  for (const incomplete of [null, {}, { auths: [1], roles: [1] }, { auths: 'all', roles: [1], token: 'x' }])
    refreshSession(incomplete as Parameters<typeof refreshSession>[0])
  expect(stored()).toEqual([[], [], 't'])
  refreshSession({ auths: [116], roles: [2], token: 'new', e_signature: 'new.png' })
  expect([...stored(), currentUser().e_signature, currentUser().cname]).toEqual([[116], [2], 'new', 'new.png', 'A'])

  // Another user has logged in through another window, and this window wasn't told yet.
  localStorage.setItem('user_info', JSON.stringify({ ...currentUser(), id: 99 }))
  // The stored user is now 99, but this renewal belongs to user 1, so its token must not replace
  // the stored one.
  refreshSession({ auths: [1], roles: [2], token: 'former' })
  expect(storedToken()).toBe('new')
})

test('the code of a screen is loaded again after a failure, but only once for all its tabs', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const built = vi.fn()
  const code = { default: defineComponent(() => (built(), () => 'rows')) }
  // It fails at the first call and delivers from then on, so the number of calls tells whether
  // loaded code is fetched again.
  const load = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(code)
  register([{ screens: [{ route: 'list', title: 'list', load }] }])
  const open = async (key: number) => {
    const screen = mount(TabScreen, { props: { tab: { key, name: 'list', route: 'list', query: {} }, front: true } })
    await flushPromises()
    return screen
  }
  const first = await open(1)
  expect(first.text()).not.toContain('rows')
  await first.get('button').trigger('click')
  await flushPromises()
  for (const screen of [first, await open(2)]) expect(screen.text()).toContain('rows')
  // Two loads are the failed one and its repetition, with none for the second tab. Two setups are
  // one per tab.
  expect([load, built].map(({ mock }) => mock.calls.length)).toEqual([2, 2])
})

test('a screen with `keep: false` is built again each time it is shown, unless it has unsaved input', async () => {
  let typed = false
  const built = vi.fn()
  const Screen = defineComponent(() => {
    built()
    // The guard reads `typed` when it is asked, so the test can change the answer after the screen
    // was built.
    useScreenTab().guard(() => typed)
    return () => null
  })
  register([{ screens: [{ route: 'detail', title: 'detail', keep: false, load: async () => ({ default: Screen }) }] }])
  const tab = { key: 1, name: 'detail', route: 'detail', query: {} }
  const holder = mount(TabScreen, { props: { tab, front: true } })
  const lookElsewhere = async () => {
    for (const front of [false, true]) await holder.setProps({ front })
    return built.mock.calls.length
  }
  await flushPromises()
  // The first build and the one on return make two. With typed input the count stays at two, and
  // without it rises to three.
  expect(await lookElsewhere()).toBe(2)
  typed = true
  expect(await lookElsewhere()).toBe(2)
  typed = false
  expect(await lookElsewhere()).toBe(3)
})

test('a new base currency rebuilds screens in the background, unless they have unsaved input', async () => {
  let typed = true
  const built = vi.fn()
  const Screen = defineComponent(() => {
    built()
    useScreenTab().guard(() => typed)
    return () => null
  })
  register([{ screens: [{ route: 'list', title: 'list', load: async () => ({ default: Screen }) }] }])
  const tab = { key: 1, name: 'list', route: 'list', query: {} }
  const holder = mount(TabScreen, { props: { tab, front: true } })
  await flushPromises()
  const changeElsewhere = async (currency: string) => {
    // The currency changes while the tab is hidden, and the builds are counted after its return,
    // so a rebuild at either moment is noticed.
    await holder.setProps({ front: false })
    useRootStore().setBasicCurrency(currency)
    await flushPromises()
    await holder.setProps({ front: true })
    return built.mock.calls.length
  }
  expect(await changeElsewhere('USD')).toBe(1)
  typed = false
  expect(await changeElsewhere('CNY')).toBe(2)
})

// `SO2612` fits the pattern `SO{年}{序号}`, and `cg-7` fits `CG-{序号}` despite its small letters.
// `Sonne 24` also begins with "so", but no number follows there, so it is searched among the
// customers.
test.each([
  ['SO2612', 'order'],
  ['cg-7', 'purchaselist'],
  ['Sonne 24', 'customerlist'],
])('Enter searches "%s" in the list %s', async (text, route) => {
  const data = { offer1CustomCode: '{年}{序号}', offer3CustomCode: 'SO{年}{序号}', purchaseCustomCode: 'CG-{序号}' }
  vi.mocked($http.get).mockResolvedValue({ kind: 'data', ok: true, data })
  const open = vi.spyOn(useRootStore(), 'newTabEvent').mockReturnValue(true)
  const field = mount(QuickSearch).get('input')
  await flushPromises()
  await field.setValue(text)
  await field.trigger('keydown', { key: 'Enter' })
  expect(open).toHaveBeenCalledWith(expect.objectContaining({ route }))
})
