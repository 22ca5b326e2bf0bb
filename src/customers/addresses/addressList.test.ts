// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import AddressList from './AddressList.vue'

useOwnService()

// The steps build on each other: the entry added first is the one that is later changed, searched
// for and deleted.
test('an address is added, changed, found and deleted', async () => {
  const page = await openScreen(AddressList, { as: 'sales' })
  await press('添加')
  await press('确定')
  await see('请输入姓名')
  await fill('姓名', 'Ida Holm')
  await fill('公司', 'Nordlys')
  await press('确定')
  await press('修改', rowOf('Ida Holm'))
  await fill('公司', 'Polar')
  await press('确定')
  expect(rowOf('Ida Holm').textContent).toContain('Polar')

  // The entry's company is "Polar" by now, so this search must match the company as well as ignore
  // the case of letters.
  await fill('关键词', 'polar')
  await press('搜索')
  expect(page.findAll('tbody tr')).toHaveLength(1)
  await press('修改', rowOf('Ida Holm'))
  await fill('公司', 'Boreal')
  await press('确定')
  // "boreal" was stored only a moment ago, so the search has to work on the changed entry.
  await fill('关键词', 'boreal')
  await press('搜索')
  await press('删除', rowOf('Ida Holm'))
  await press('删除')
  expect(page.text()).not.toContain('Ida Holm')
})
