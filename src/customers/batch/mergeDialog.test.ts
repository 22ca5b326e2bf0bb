// @vitest-environment happy-dom
import { openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { $http } from '@/foundation'
import { getCompany, getCompanyList } from '../customers.api'
import MergeDialog from './MergeDialog.vue'

useOwnService()

test('what a colleague corrects while two customers are compared isn’t lost in their merger', async () => {
  // The real pair is known only from the list requested next, so the dialog opens with bare ids
  // here and again with full rows below.
  await openScreen(MergeDialog, { as: 'admin', props: { pair: [{ id: 1 }, { id: 2 }] } })
  const { data } = await getCompanyList({ index: 1, size: 60 } as never)
  const [first, ...others] = data!.list
  // Both customers must have the same owner; the `!` relies on such a second one being among the
  // 60 requested.
  const second = others.find(({ user_id }) => user_id === first.user_id)!
  await openScreen(MergeDialog, { as: 'admin', props: { pair: [first, second] } })

  // Stored without the dialog's knowledge, which makes the `first` it was opened with outdated.
  const company = { ...(await getCompany(first.id!)).data!, phone: '+49 40 123' }
  await $http.post('company/addCompanyandContacts', { company, contacts: [] })
  // This press must only warn; the second one merges, and the new phone has to survive it.
  await press('合并')
  await see('客户资料刚有修改，请核对后再次合并')
  await press('合并')
  await see('+49 40 123')
  expect((await getCompany(first.id!)).data).toMatchObject({ phone: '+49 40 123' })
})
