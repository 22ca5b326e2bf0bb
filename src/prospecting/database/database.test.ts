// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { industries, industryName } from './industries'
import DatabaseSearchDialog from './DatabaseSearchDialog.vue'
import DatabaseSearchList from './DatabaseSearchList.vue'
import { conditionsOf } from './searchParams'

useOwnService()

test('industries are known by their three digits', () => {
  // Counts the lines of the table, so a group added to or removed from it needs a new number here.
  expect(industries).toHaveLength(416)
  // Codes are strings and must match in full: '011' is found, but neither '11', which lacks the
  // leading zero, nor '0111', which has a digit more. Turning codes into numbers anywhere would
  // break the first case.
  expect([industryName('011'), industryName('737'), industryName('11'), industryName('0111')]).toEqual([
    '现金粮',
    '计算机程序设计、数据处理和其他计算机相关服务',
    undefined,
    undefined,
  ])
})

test("the conditions of a stored search are shown, also codes that the client doesn't have", () => {
  // The code is in capitals, while the search below stores 'de', so the country is only found if
  // the case of the stored code is ignored.
  const germany = {
    id: 1,
    code: 'DE',
    countryCname: '德国',
    countryEname: 'Germany',
    timeZone: 1,
    allName: '德国 ~ Germany',
  }
  // Mixes codes that have a label with codes that have none: status '6' and revenue '5' are in the
  // lists, whereas industry '9999' and staff size '9' aren't and must appear as they are.
  const param = {
    keyword: 'lamp',
    country: 'de',
    status: '6',
    sic_code: '9999',
    current: 2,
    revenue: '5',
    employee: '9',
  }
  // The keyword comes with an empty label, so joining gives ' lamp' and `trim` removes the space.
  // The order of the lines is the one fixed in `conditionsOf`.
  expect(conditionsOf(param, [germany]).map((line) => line.join(' ').trim())).toEqual([
    ...['lamp', '国家地区: 德国 ~ Germany', '经营状态: Status unknown', '行业: 9999', '页数: 2'],
    ...['营收范围: 50000-*', '员工人数范围: 9'],
  ])
  // Empty strings count as conditions that weren't set; they must not leave a label with nothing
  // behind it.
  expect(conditionsOf({ keyword: '', country: '' }, [germany])).toEqual([])
})

test('a company found by keyword can be saved as a lead and as a customer', async () => {
  // Opens the dialog with its conditions already given, so no form has to be filled in before the
  // company appears.
  await openScreen(DatabaseSearchDialog, {
    as: 'sales',
    props: { type: 1, search: { keyword: 'Nordlicht Tools', country: 'DE' } },
  })
  await see('Nordlicht Tools GmbH')
  await press('挖掘', rowOf('Nordlicht Tools GmbH'))
  await see('全球企业库中搜公司联系人')
  await press('存为陌生客户')
  await press('确认')
  await see('成功添加1条陌生客户')
  // Unlike saving a lead, which ends with a message of success, this leads to the form for a new
  // customer, where the data can still be changed.
  await press('存为新客户')
  await see('新增客户')
  // Label and value stand together without a space because `textContent` joins the text of
  // neighbouring elements. The value is the source that `fromDatabase` gives to a company.
  expect(document.body.textContent).toContain('来源沃岚德智搜')
})

test('an industry is needed for a search', async () => {
  await openScreen(DatabaseSearchList, { as: 'sales2', props: { type: 2 } })
  await press('行业搜')
  await press('搜索')
  // A function, not a list, so that each attempt of `waitFor` reads the messages that are in the
  // document at that moment.
  const messages = () => [...document.querySelectorAll('.el-message')].map(({ textContent }) => textContent)
  // The message may appear a little after the click, so the expectation is repeated until it holds
  // or the time runs out.
  await vi.waitFor(() => expect(messages()).toContain('请选择行业'))
})

test('a search appears in the list even if its dialog was closed before the answer', async () => {
  await openScreen(DatabaseSearchList, { as: 'sales2', props: { type: 1 } })
  await press('公司名搜')
  await fill('关键词', 'Kestrel')
  // A plain DOM click returns at once and nothing is awaited after it, so the dialog is closed
  // while the answer to the search can still be on its way. Waiting for the result here would miss
  // the case that the test is about.
  document.querySelector<HTMLElement>('[role=dialog] [type=submit]')!.click()
  await press('关闭')
  await see('Kestrel Trading')
})

test('a stored search can be run again, and all its companies mined at once', async () => {
  await openScreen(DatabaseSearchList, { as: 'sales2', props: { type: 2 } })
  // The row is found by the text that `conditionsOf` makes of the stored code: the label, a colon
  // and the industry's name, here that of group 525.
  await press('搜索', rowOf('行业: 五金店'))
  await press('批量挖掘')
  await see('已建立批量挖掘任务，稍后可前往客户联系人挖掘菜单查看')
  // Looks the row up again instead of keeping the element from before, since the list may have
  // been drawn anew after the task was created.
  expect(rowOf('五金店').textContent).toContain('查看')
})
