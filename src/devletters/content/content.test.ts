// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getVariables, saveValue } from '../devletters.api'
import SubjectSettings from './SubjectSettings.vue'
import VariableSettings from './VariableSettings.vue'

useOwnService()

test('a variable gets several wordings, one after the other, which leave with it', async () => {
  const page = await openScreen(VariableSettings, { as: 'sales' })
  await press('添加')
  const name = document.querySelector<HTMLInputElement>('.el-message-box input')!
  // Setting `value` by script fires no event, so the input event is sent by hand for the box to
  // notice the name.
  name.value = '我司'
  name.dispatchEvent(new Event('input', { bubbles: true }))
  await press('OK')
  expect(page.text()).toContain('我司 0')

  await press('添加文本', rowOf('我司'))
  await press('保存')
  await see('请输入变量值')
  // The second one was copied from a cell.
  for (const text of ['Nordlicht', 'Nordlicht GmbH\n']) {
    // 添加文本 was pressed once only: after a save the field has to be ready for the next wording.
    await fill('备选语句', text)
    await press('保存')
  }
  const stored = (await getVariables()).data!.find(({ name }) => name === '我司')!.child!
  // The line end of the second text is gone, while its inner space stays.
  expect(stored.map(({ value }) => value)).toEqual(['Nordlicht', 'Nordlicht GmbH'])
  expect(page.text()).toContain('我司 2')
  expect(rowOf('我司').textContent).toContain('Nordlicht GmbH')

  // The search for the button is limited to the row's last child, and the question must count both
  // wordings.
  await press('删除', rowOf('我司').lastElementChild!)
  await see('变量名有2个变量值,确定要删除？')
})

test('a wording that was changed in another window meanwhile isn’t written over unseen', async () => {
  const page = await openScreen(VariableSettings, { as: 'sales' })
  await press('修改', rowOf('solar lanterns').querySelector('.wording')!)
  const [value] = (await getVariables()).data!.find(({ name }) => name === '公司产品')!.child!
  // Stored past the screen while its dialog is open, so the dialog still starts from "solar
  // lanterns" when 保存 is pressed.
  await saveValue({ ...value, value: 'solar lamps' })
  await fill('备选语句', 'lanterns')
  await press('保存')
  await see('别人改为“solar lamps”')
  await press('OK')
  // The first 保存 ended in the message about the other change; after OK it takes a second one to
  // store "lanterns".
  await press('保存')
  expect(page.text()).toContain('lanterns')
  expect(page.text()).not.toContain('solar lamps')
})

test('variables go into a subject where its caret is', async () => {
  await openScreen(SubjectSettings, { as: 'sales' })
  await press('添加')
  await press('保存')
  await see('标题不能为空')
  await fill('标题内容', 'Offer for ')
  const field = document.querySelector<HTMLInputElement>('[role=dialog] input')!
  await press('+ 公司名')
  // So far the token went to the end: "Offer for {公司名}". With the caret at 0 the next one goes in
  // front.
  field.setSelectionRange(0, 0)
  await press('添加', rowOf('outdoor lamps'))
  // The caret has to move behind each inserted token: this one lands after {公司产品}, not before it.
  await press('+ 公司名')
  expect(field.value).toBe('{公司产品}{公司名}Offer for {公司名}')
  await press('保存')
  expect(rowOf('{公司产品}{公司名}Offer for {公司名}')).toBeTruthy()
})
