// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useBusEvent, type DownloadCard } from '../app/bus'
import { configure } from '../app/config'
import * as saving from '../util/files'
import { fileNameOf, lookingFile, savingURLs } from './files'
import * as sending from './send'

beforeEach(() => {
  // Spying again on a method that is already spied on gives the same spy with its old calls.
  // Without this reset, `calls[0]` in a later row would still hold the first row's address.
  vi.restoreAllMocks()
  configure({
    baseurl: 'https://client.test',
    osspreview: ['https://store.test', 'https://preview.test'],
    officeViewer: 'https://office.test/view?src=',
  })
})

// `filename*` wins over `filename` in either order, unless its escapes are malformed, as in
// `100%`; then the plain name counts. The `Buffer` row holds UTF-8 bytes read as Latin-1, which
// must be turned back, while the "é" of "Café" is the lone byte E9, no valid UTF-8, and stays.
test.each([
  ['', 'download.file'],
  ['attachment', 'download.file'],
  ['attachment; filename=orders 2026.xlsx', 'orders 2026.xlsx'],
  ['attachment; FileName = "orders.xlsx"; size=3', 'orders.xlsx'],
  [`attachment; filename="x.xlsx"; filename*=UTF-8''%E8%AE%A2%E5%8D%95.xlsx`, '订单.xlsx'],
  [`attachment; filename*= utf-8''%E8%AE%A2.xlsx; filename=x.xlsx`, '订.xlsx'],
  [`attachment; filename="x.xlsx"; filename*=UTF-8''100%.xlsx`, 'x.xlsx'],
  ['attachment; filename="%E8%AE%A2.eml"', '订.eml'],
  ['attachment; filename="100% cotton.eml"', '100% cotton.eml'],
  ['attachment; filename=orders.xlsx; size=3', 'orders.xlsx'],
  [Buffer.from('attachment; filename="订单; 2026.xlsx"').toString('latin1'), '订单; 2026.xlsx'],
  ['attachment; filename="Café.xlsx"', 'Café.xlsx'],
])('the header %j names the file %j', (header, name) => expect(fileNameOf(header)).toBe(name))

// `undefined` stands for no window opened: neither an archive nor a `javascript:` address may
// reach `window.open`, though the latter ends in `.html`. Only addresses at the first `osspreview`
// origin move to the second.
test.each([
  ['photo.PNG', 'https://store.test/a/1.png', 'https://preview.test/a/1.png'],
  ['photo.png', 'https://elsewhere.test/1.png', 'https://elsewhere.test/1.png'],
  ['offer.DOCX', 'https://store.test/a/2.docx', 'https://office.test/view?src=https://store.test/a/2.docx'],
  ['parts.zip', 'https://store.test/a/3.zip', undefined],
  ['page.html', 'javascript:alert(1)//.html', undefined],
])('%s at %s is shown at %s', (name, url, shown) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  lookingFile({ name, url })
  expect(open.mock.calls[0]?.[0]).toBe(shown)
})

test('a download saves the file and ends its card; a failed one saves nothing and says so', async () => {
  const save = vi.spyOn(saving, 'downloadFile').mockReturnValue()
  const cards: DownloadCard[] = []
  effectScope().run(() => useBusEvent('openDwonloadCard', (card) => cards.push(card)))
  // The two answers are used up in order: the first download reports 3 of 9 bytes and succeeds,
  // the second is refused.
  vi.spyOn(sending, 'send')
    .mockImplementationOnce(async (_method, _address, _body, options) => {
      options!.onDownloadProgress!({ loaded: 3, total: 9 })
      return { data: new Blob(['x']) } as never
    })
    .mockRejectedValueOnce(new Error('status 404'))
  // A bare address takes its name from the last part of its path; the object below brings its own.
  await savingURLs('https://store.test/a/offer.pdf')
  await savingURLs({ url: 'https://store.test/a/2', name: 'gone.pdf' })

  expect(save.mock.calls.map(([file]) => file.name)).toEqual(['offer.pdf'])
  // The ids are left out here because their values aren't fixed. Both endings set the counts to
  // -1, so only `finish` and `failed` tell them apart.
  expect(cards.map(({ uid: _uid, ...card }) => card)).toEqual([
    { name: 'offer.pdf', loaded: 0, total: 0, finish: false },
    { name: 'offer.pdf', loaded: 3, total: 9, finish: false },
    { name: 'offer.pdf', loaded: -1, total: -1, finish: true },
    { name: 'gone.pdf', loaded: 0, total: 0, finish: false },
    { name: 'gone.pdf', loaded: -1, total: -1, finish: false, failed: true },
  ])
  // Five events carry two ids, one for each download.
  expect(new Set(cards.map((card) => card.uid)).size).toBe(2)
})
