// @vitest-environment happy-dom
import { choose, fill, openScreen, press, rowOf, see, settled, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { $http } from '@/foundation'
import MiningDialog from './mining/MiningDialog.vue'
import CompanySearchDialog from './names/CompanySearchDialog.vue'
import ProductSearches from './products/ProductSearches.vue'
import MinedSites from './records/MinedSites.vue'
import NameSearches from './records/NameSearches.vue'

// Called at module level, so it applies to every test below; they drive whole screens and send
// their requests through the real `$http`.
useOwnService()

/** The bodies of all requests to an action since this call. */
function sentTo(action: string) {
  // A bare `spyOn` records calls and still runs the real method, so requests are answered as
  // usual. The returned function filters when it is called, so it also sees requests sent after
  // this line; call `sentTo` before the action under test.
  const post = vi.spyOn($http, 'post')
  return () => post.mock.calls.filter(([path]) => path === action).map(([, body]) => body as Record<string, unknown>)
}
/**
 * Clicks the first input of the row, which is its checkbox, and waits so that the selection has
 * taken effect before the next step.
 */
async function tick(row: string) {
  rowOf(row).querySelector<HTMLInputElement>('input')!.click()
  await settled()
}
const text = () => document.body.textContent

test('found websites can be reported, and the confirmed one is mined', async () => {
  await openScreen(CompanySearchDialog, { as: 'sales', props: { keyword: 'Fern & Lark', gl: 'gb' } })
  await see('fern-lark-shop.example')
  await press('上报为黄页', rowOf('fern-lark-shop.example'))
  await press('OK')
  // A reported site must not offer the report a second time.
  expect(rowOf('fern-lark-shop.example').textContent).not.toContain('上报')
  await press('确认网址并挖掘', rowOf('fern-lark.example'))
  await see('个有效邮箱')
  expect(rowOf('official website').textContent).toContain('已确认')

  await openScreen(NameSearches, { as: 'sales' })
  // The pattern needs a digit directly before the addresses' label, so it holds only if the mining
  // above has left its count in the stored search. The code "gb" has to appear as a country name.
  expect(rowOf('Fern & Lark').textContent).toMatch(/国家地区 英国.*\d 邮箱/)
  // This stored search has no confirmed website, so mining it must end in a hint.
  await press('挖掘联系人', rowOf('Terrassenwelt Brandt'))
  await see('请先点击确认网址')
})

test("a colleague's customer can't be saved, and the user's own gets only data that he lacks", async () => {
  await openScreen(MiningDialog, { as: 'sales', props: { address: 'wrenfold-garden.example' } })
  // Waiting for this label comes first: on a screen that is still loading, the negative check
  // below would pass without proving anything.
  await see('同事客户')
  expect(text()).not.toContain('保存至')

  await openScreen(MiningDialog, { as: 'sales', props: { address: 'harbour-pine.example' } })
  expect(text()).not.toContain('保存至新客户')
  const sent = sentTo('company/addCompanyandContacts')
  await press('保存至已有客户')
  await press('保存客户资料')
  await press('保存至已有客户')
  await press('保存客户资料')
  // Both saves go to the same customer, one after the other, so the second shows what is sent once
  // the first has added its data.
  const [first, second] = sent() as { company: { phone: string; bgInfo: string }; contacts: object[] }[]
  expect(first.company.phone.split(';')).toHaveLength(3)
  expect(first.company.bgInfo).toContain('Harbour & Pine')
  // Equal phones and background text mean that nothing was appended twice; the equal number of
  // contacts says the same for people.
  expect(second.company).toMatchObject({ phone: first.company.phone, bgInfo: first.company.bgInfo })
  expect(second.contacts).toHaveLength(first.contacts.length)
})

test('a customer whose save takes long is shown for the site that it came from', async () => {
  await openScreen(MiningDialog, { as: 'sales', props: { address: 'fernhill-tools.example' } })
  // Removes any spy that an earlier test has left, so that `post` below is bound to the real
  // method and not to a wrapper.
  vi.restoreAllMocks()
  const post = $http.post.bind($http)
  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  // Only the save is held back until `answer` is called. All other requests pass straight through,
  // so the second site can be mined while the first one's save is pending.
  vi.spyOn($http, 'post').mockImplementation(async (path, ...rest) => {
    if (path === 'company/addCompanyandContacts') await late
    return post(path, ...rest) as never
  })
  await press('保存至新客户')
  await choose('级别', 'D 意向客户')
  await choose('来源', '展会')
  await press('保存客户资料')
  await press('关闭')
  await fill('网址', 'mapleyard.example')
  await press('挖掘')
  // The save of the first site is answered only now, with the second site on the screen.
  answer()
  await see('客户Fernhill Tools已保存')
  const buttons = document.querySelector('form.toolbar')!
  // The second site still offers a new customer: the late answer must not be attached to whichever
  // site happens to be open.
  expect(buttons.textContent).toContain('保存至新客户')
  await fill('网址', 'fernhill-tools.example')
  await press('挖掘')
  // Back at the first site, the button is gone, because the saved customer is known there.
  expect(buttons.textContent).not.toContain('保存至新客户')
  vi.restoreAllMocks()
})

test("a batch mines only sites that weren't mined yet, and competitors leave the results", async () => {
  await openScreen(ProductSearches, { as: 'sales' })
  await press('详情', rowOf('solar lantern'))
  const sent = sentTo('CustomerDevelop/createDomainsearchTask')
  // This row already has a contact count, so a batch with it alone has nothing to mine.
  await tick('8联系人')
  await press('批量挖掘联系人')
  await see('请先选中要挖掘的域名！')
  await tick('hollweg-lantern-store.example')
  await press('批量挖掘联系人')
  // The mined row is still ticked but left out. As the list has exactly one request, this also
  // proves that the first press sent none.
  expect(sent()).toEqual([{ data: ['hollweg-lantern-store.example'] }])

  await press('设为竞品', rowOf('seidler-lantern-trading.example'))
  // `rowOf` throws when no row matches, which is why the call is wrapped in a function.
  expect(() => rowOf('seidler-lantern-trading.example')).toThrow()
  await press('竞品设置')
  expect(rowOf('seidler-lantern-trading.example')).toBeTruthy()

  await fill('产品名称或描述', 'rattan basket')
  await press('搜索', document.querySelector('[role=dialog]')!)
  await see('brandner-basket')
  await press('详情', rowOf('产品名：solar lantern'))
  expect(rowOf('8联系人')).toBeTruthy()
})

test('only contacts of sites that belong to no customer become leads', async () => {
  await openScreen(MinedSites, { as: 'sales' })
  await press('公海客户，点击领取', rowOf('thistledown-imports.example'))
  await press('OK')
  // The customer matches by name and by website, so one claim has to change both labels; the
  // pattern therefore asks for the label twice.
  expect(rowOf('thistledown-imports.example').textContent).toMatch(/我的客户.*我的客户/)
  await tick('wrenfold-garden.example')
  await press('批量存为陌生客户')
  await press('保存')
  // The only ticked site belongs to a colleague's customer, so no contacts remain to be saved. The
  // dialog stays open for the second attempt.
  await see('没有需要保存的挖掘记录')
  await tick('terra-verde-giardini.example')
  await press('保存')
  // Both sites are ticked now, yet the four leads come only from the one without a customer.
  await see('成功添加4个陌生客户')
})
