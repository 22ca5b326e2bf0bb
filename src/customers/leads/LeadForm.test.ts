// @vitest-environment happy-dom
import { fill, openScreen, press, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import LeadForm from './LeadForm.vue'

useOwnService()

test('a lead is stored with its rating, and without the blanks pasted around its address', async () => {
  const page = await openScreen(LeadForm, { as: 'sales' })
  await fill('邮箱', ' ida@nordlys.example ')
  // Index 3 is the fourth star. The mouse move has to come before the click, since it sets whether
  // half or all of the star counts: here half, which gives 3.5.
  const star = page.findAll('.el-rate__item')[3]
  await star.trigger('mousemove')
  await star.trigger('click')
  await press('提交')
  expect(page.findComponent(LeadForm).emitted('saved')).toMatchObject([[{ email: 'ida@nordlys.example', star: '3.5' }]])
})
