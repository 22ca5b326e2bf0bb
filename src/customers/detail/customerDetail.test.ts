// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, settled, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { useRootStore } from '@/foundation'
import { thisYear } from '@/foundation/util'
import { getCompanyAndContactList, getDynamics, saveCompany, saveDynamic } from '../customers.api'
import type { Summary } from '../customers.types'
import CustomerDetail from './CustomerDetail.vue'
import { addComments, editComment, getComments } from './files/files.api'

// Set up for the whole file, because the tests save records and read them back through the same
// API functions that the page uses.
useOwnService()

test('when the user returns to a customer, he sees colleagues’ changes and still has his own text', async () => {
  const page = await openScreen(CustomerDetail, { as: 'sales', query: { id: 1 } })
  const store = useRootStore()
  const [tab] = store.tabList
  expect(tab.record).toBe('Harbour & Pine Trading Ltd')
  // Plays a colleague's part: another tab comes to the front, the change goes straight to the
  // service, and a click on the customer's tab brings the page back. `settled` is awaited last so
  // that the expectations don't run before the page has caught up.
  const elsewhere = async (change: () => Promise<unknown>) => {
    store.commontab({ name: '', route: 'customerlist' })
    await change()
    store.handleCommontabClick(tab)
    await settled()
  }
  // Finds an input by the exact text of its label. A label that isn't there ends the test with a
  // TypeError.
  const field = (label: string) =>
    page
      .findAll('input')
      .find(({ element }) => [...(element.labels ?? [])].some(({ textContent }) => textContent === label))!.element
      .value

  await press('资料')
  await fill('其他', 'typed')
  await elsewhere(async () => {
    const { company, customerList } = (await getCompanyAndContactList(1)).data!
    // Ann goes before the stored contacts, so `customerList[0]` shows later whether the user's own
    // save kept her.
    await saveCompany({ company: { ...company, product: 'Parasols' }, contacts: [{ name: 'Ann' }, ...customerList] })
  })
  expect([field('产品'), field('其他')]).toEqual(['Parasols', 'typed'])
  await press('保存客户资料')
  // Read from the service again, since the page could show both changes without having stored
  // them.
  const { company, customerList } = (await getCompanyAndContactList(1)).data!
  expect([company.product, company.other, customerList[0].name]).toEqual(['Parasols', 'typed', 'Ann'])

  await press('附件')
  await elsewhere(() => addComments({ companyid: 1, content: 'New marks', filelist: [] }))
  expect(page.text()).toContain('New marks')
})

test('a new note is shown, whatever year and keyword were chosen before', async () => {
  const page = await openScreen(CustomerDetail, { as: 'sales', query: { id: 2 } })
  await fill('关键词', 'nothing like it')
  await press('写动态')
  await fill('内容', 'Met at the fair')
  // This date is in last year and the text lacks the keyword, so either earlier choice would hide
  // the note if it still applied.
  await fill('时间', `${thisYear() - 1}-12-28 10:00`)
  await press('提交')
  expect(page.text()).toContain('Met at the fair')
  // Shows that the year does filter the list; otherwise the expectation before would prove little.
  await press(`查看${thisYear() - 2}年`)
  expect(page.text()).not.toContain('Met at the fair')
})

test('a colleague’s change of a note is not overwritten before the user has seen it', async () => {
  const page = await openScreen(CustomerDetail, { as: 'sales', query: { id: 2 } })
  await saveDynamic({ companyid: 2, content: 'Called' }, [])
  const query = { companyid: 2, year: thisYear(), showType: 'year', range: 'all', num: 0, keyword: '' } as const
  const [{ data: note }] = (await getDynamics(query)).data!
  await addComments({ companyid: 2, content: 'Old marks', filelist: [] })

  await press('附件')
  await press('修改', rowOf('Old marks'))
  const [{ id }] = (await getComments(2)).data!
  // Must come after the form was opened with the old text. In the other order the form would start
  // with the new text and there would be no conflict to test.
  await editComment({ id, companyid: 2, content: 'New marks', filelist: [] })
  await press('提交')
  expect(page.text()).toContain('New marks')

  await press('来往动态')
  await press('修改', page.find('.timeline-card').element)
  await saveDynamic({ id: (note as Summary).id, companyid: 2, content: 'Called twice' }, [])
  await press('提交')
  expect(page.text()).toContain('Called twice')
})
