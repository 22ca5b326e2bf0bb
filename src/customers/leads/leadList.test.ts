// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { test } from 'vitest'
import LeadForm from './LeadForm.vue'
import LeadList from './LeadList.vue'

// Not every service says whose a lead is.
useOwnService({ DEMO_ANSWERS: 'whole' })

test("a leader's own lead becomes a customer without those that his people have of the same company", async () => {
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
