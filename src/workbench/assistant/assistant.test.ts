// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { basicinfo } from '@/foundation'
import { inWindow, panelPlace, storedPlace } from './place'
import { useConversation } from './useConversation'

const size = { width: 1600, height: 900 }
const key = 'aiask_float_position_v2'

// The corner is 1600 - 68 - 24 = 1508 and 900 - 84 - 24 = 792. A left of 5000 is cut to 1600 - 68
// - 8 = 1524. If only `top` is missing, it becomes 24 and not the corner's 792.
test.each([
  [undefined, { left: 1508, top: 792 }],
  ['not JSON', { left: 1508, top: 792 }],
  ['{"left":5000,"top":300}', { left: 1524, top: 300 }],
  ['{"top":-50}', { left: 1508, top: 8 }],
  ['{"left":200}', { left: 200, top: 24 }],
])('with the stored place %s, the launcher is at %o', (stored, place) => {
  localStorage.clear()
  if (stored) localStorage.setItem(key, stored)
  expect(storedPlace(size)).toEqual(place)
})

test('the launcher and the panel stay inside the window', () => {
  expect(inWindow({ left: 0, top: 2000 }, size)).toEqual({ left: 8, top: 808 })
  expect(panelPlace({ left: 8, top: 8 }, size)).toEqual({ left: 16, top: 16 })
  expect(panelPlace({ left: 1508, top: 792 }, size)).toEqual({ left: 1116, top: 20 })
  // The panel's height of 760 exceeds this window, so the upper limit is 700 - 760 - 16 = -76. The
  // lower limit wins, which keeps the panel's top edge visible at 16.
  expect(panelPlace({ left: 600, top: 600 }, { width: 700, height: 700 })).toEqual({ left: 208, top: 16 })
})

const fetched = vi.fn()
beforeEach(() => {
  vi.stubGlobal('fetch', fetched.mockReset())
  // The slashes at the end of the host have to vanish before `/search` is added.
  Object.assign(basicinfo, { aiSearchHost: 'https://help.example/search//', helpSite: 'https://help.example' })
})
const answers = (body: object) => fetched.mockResolvedValue({ ok: true, json: async () => body })

test.each([
  ['客户/联系客户', '客户/联系客户'],
  ['//客户/联系客户.html', '客户/联系客户'],
  ['https://help.example/help/zh/%E5%AE%A2%E6%88%B7.html#top', '客户'],
])('an answer with the path %s links to the help page %s', async (path, page) => {
  answers({ total: 1, results: [{ reason: 'why', path }] })
  const { lines, busy, ask } = useConversation()
  ask('  怎样添加客户？ ')
  await vi.waitFor(() => expect(busy.value).toBe(false))
  expect(fetched.mock.calls[0][0]).toBe('https://help.example/search/search?q=' + encodeURIComponent('怎样添加客户？'))
  expect(lines.value[1].entries).toEqual([
    { snippet: 'why', path, address: `https://help.example/help/zh/${page}.html` },
  ])
})

test('short questions are refused, failures are shown, and a cleared conversation stays empty', async () => {
  const { lines, busy, ask } = useConversation()
  // Four characters are the longest text that is still refused.
  expect(ask('怎么登录')).toBe(false)
  expect(fetched).not.toHaveBeenCalled()

  fetched.mockRejectedValue(new TypeError('offline'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  ask('怎样添加客户？')
  // Refused because the first question is still waiting for its answer, not for its length.
  expect(ask('怎样添加产品？')).toBe(false)
  await vi.waitFor(() => expect(lines.value[1]).toMatchObject({ error: true, loading: false }))

  answers({ total: 0, results: [] })
  ask('今天天气怎么样？')
  // Cleared while the answer is under way: it finds no line with its id and is dropped, but `busy`
  // must still be reset, or no further question could be asked.
  lines.value = []
  await vi.waitFor(() => expect(busy.value).toBe(false))
  expect(lines.value).toEqual([])
})
