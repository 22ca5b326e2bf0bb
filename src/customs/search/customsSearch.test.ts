// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { $http } from '@/foundation'
import { getCountries } from '../customs.api'
import SearchLog from '../usage/SearchLog.vue'
import CustomsSearch from './CustomsSearch.vue'

// Set up once for the whole file, ahead of the tests that open screens.
useOwnService()

/** The bodies of all requests to an action since this call. */
function sentTo(action: string) {
  // The spy counts from this call on, so a test that calls this after opening a screen leaves out
  // the screen's first requests.
  const post = vi.spyOn($http, 'post')
  return () => post.mock.calls.filter(([path]) => path === action).map(([, body]) => body as Record<string, unknown>)
}

test('each tab searches when it is first opened, by the form as it is then', async () => {
  const page = await openScreen(CustomsSearch, { as: 'sales' })
  await press('搜索')
  await see('请填写 产品描述、HS编码、采购商、供应商 四项中的任意一项')

  // Watching starts before the first search, so a request that the closed supplier tab sent too
  // early would be counted.
  const sent = sentTo('LocalCustoms/getProvider')
  await fill('HS编码', '441919')
  await press('搜索')
  expect(page.text()).toContain('2个采购商，2个供应商')
  await fill('HS编码', '9405')
  await press('供应商')
  await press('采购商')
  await press('供应商')
  // The form went from 441919 to 9405 without a new search. The supplier tab reads it when first
  // opened, so it sends 9405, and coming back to it from the buyers sends nothing more.
  expect(sent().map(({ HS_CODE }) => HS_CODE)).toEqual(['9405'])
  await press('搜索')
  expect(sent()).toHaveLength(2)
})

test('a page of companies is saved once, and a blacklisted company disappears', async () => {
  await openScreen(CustomsSearch, { as: 'sales', query: { search: true, hsCode: '441919' } })
  await press('加入黑名单', rowOf('HUERTA VERDE'))
  await press('搜索')
  expect(() => rowOf('HUERTA VERDE')).toThrow()
  const sent = sentTo('Unfamiliar/addList')
  await press('将此页全部保存')
  await see('成功添加 1 条陌生客户')
  await press('将此页全部保存')
  // The first save marks the rows as leads, so the second finds none left to save and sends no
  // request.
  expect(sent()).toHaveLength(1)

  await press('黑名单管理')
  await press('移出黑名单', rowOf('HUERTA VERDE'))
  await press('移出黑名单')
  await press('搜索')
  // The company was hidden while the page was saved, so it comes back without being a lead and can
  // still be saved.
  expect(rowOf('HUERTA VERDE').textContent).toContain('存为陌生客户')
})

test('after a refused search the rows stay, and their dialogs and pages use the search that found them', async () => {
  const page = await openScreen(CustomsSearch, { as: 'sales', query: { search: true, hsCode: '441919' } })
  const sent = sentTo('LocalCustoms/searchData')
  await press('FALKENAU HANDELS GMBH')
  await fill('HS编码', '9405')
  const refused = { kind: 'data', ok: true, data: { data: null, msg: '今天的搜索次数已用完' } } as const
  // One click on search asks twice, for the open tab and for the summary, so two refusals are
  // queued. This needs `post` to be a spy already, which `sentTo` has made it.
  vi.mocked($http.post).mockResolvedValueOnce(refused).mockResolvedValueOnce(refused)
  await press('搜索')
  await see('今天的搜索次数已用完')
  expect(page.text()).toContain('2个采购商，2个供应商')
  await press('FALKENAU HANDELS GMBH')
  // The same row shows its dialog again as it was left, so no second request goes out.
  expect(sent()).toHaveLength(1)
  await press('HUERTA VERDE SL')
  // Another row gets a new dialog. It uses 441919, which found the rows, though the form says 9405
  // by now.
  expect(sent().map(({ HS_CODE }) => HS_CODE)).toEqual(['441919', '441919'])
  await press('搜索')
  expect(() => rowOf('HUERTA VERDE')).toThrow()
})

test('a user without the permission is told so once', async () => {
  const page = await openScreen(CustomsSearch, { as: 'buyer', query: { search: true, goodsName: 'lantern' } })
  await see('没有海关数据搜索权限')
  // The tab and the summary are both refused, but the summary is asked quietly, so one message
  // remains.
  expect(document.querySelectorAll('.el-message')).toHaveLength(1)
  expect(page.text()).toContain('0次交易次数')
})

test('the log shows the answer of an earlier search', async () => {
  await openScreen(SearchLog, { as: 'manager' })
  await getCountries({ HS_CODE: '441919' }, { index: 1, size: 20, sort: 'cnt', order: 'desc' })
  await press('查询')
  await press('查看结果', rowOf('国家/地区分析'))
  // The row's text is its cells run together: the country, then the counts in the order of the
  // columns.
  expect(rowOf('中国').textContent).toBe('中国601')
})
