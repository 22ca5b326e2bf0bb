// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { test } from 'vitest'
import LeadForm from './LeadForm.vue'
import LeadList from './LeadList.vue'

// A company's own service needn't tell the owner of a lead: answers with the agreed fields leave him out.
useOwnService({ DEMO_ANSWERS: 'whole' })

test("a manager's lead becomes a customer without his staff's leads of the same company", async () => {
  for (const [as, email] of [
    ['sales', 'ann@twin.example'],
    ['manager', 'bob@twin.example'],
  ]) {
    await openScreen(LeadForm, { as })
    await fill('公司名', 'Twin Lanterns')
    await fill('邮箱', email)
    await press('提交')
  }
  await openScreen(LeadList, { as: 'manager' })
  await press('操作', rowOf('bob@twin.example'))
  await press('转成客户')
  await see('1个联系人')
})
