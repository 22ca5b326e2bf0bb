// @vitest-environment happy-dom
import { choose, fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getTemplates, saveSubject, saveTemplate } from '../devletters.api'
import LetterWorkspace from '../workspace/LetterWorkspace.vue'
import { lettersTo, newRecipients, type Recipient } from './recipients'

const recipient = (id: number, email: string) => ({ id, email, type: '陌生客户' }) as Recipient

test('recipients need an address that nobody had before; those of one choice are not compared', () => {
  const added = ['a@x.example', 'B@x.example', 'b@x.example', 'b@x.example', ''].map((email, id) =>
    recipient(id, email),
  )
  // The ids are positions in the list. 0 has a former address and 4 has none; 2 and 3 stay
  // although they are equal, as added ones are checked against former ones only.
  expect(newRecipients([recipient(9, 'a@x.example')], added).map(({ id }) => id)).toEqual([1, 2, 3])
})

test('letters leave within the interval, the first one at once', () => {
  const many = Array.from({ length: 500 }, (_, id) => recipient(id, `${id}@x.example`))
  const [first, ...others] = lettersTo(many, [2, 3]).map(({ intervaltime }) => intervaltime)
  expect(first).toBe(0)
  // 2 to 3 minutes are 120 + round(random * 60) seconds, so both ends can occur.
  expect(others.every((wait) => Number.isInteger(wait) && wait >= 120 && wait <= 180)).toBe(true)
  // 499 draws from 61 possible values; a constant pause would leave a single one.
  expect(new Set(others).size).toBeGreaterThan(20)
  expect(lettersTo(many).every(({ intervaltime }) => intervaltime === 0)).toBe(true)
  expect(lettersTo([recipient(7, 'a@x.example')])[0].extendinfo).toBe('customerid=7&type=陌生客户')
})

useOwnService()

test('the chosen mailbox outlasts a look elsewhere', async () => {
  const page = await openScreen(LetterWorkspace, { as: 'sales', query: { cmd: 'sendmail' } })
  await choose('发件邮箱', 'newsletter@velmora-trade.example')
  await press('发信记录')
  await press('发送开发信')
  expect(page.text()).toContain('newsletter@velmora-trade.example')
})

/**
 * A click toggles, so a second call on the same row would clear the tick.
 */
const tick = (row: HTMLElement) => row.querySelector<HTMLInputElement>('input[type=checkbox]')!.click()

test('a mailing outlasts a look elsewhere, and its recipients can be written to again', async () => {
  const page = await openScreen(LetterWorkspace, { as: 'sales', query: { cmd: 'sendmail' } })
  await press('创建任务')
  await see('请前往客户端使用')
  await press('发信记录')
  await press('重建', rowOf('买家集团'))
  await see('增加30个陌生客户,总30个收件人')
  await press('创建任务')
  await see('请选择模板')

  await press('选择模板')
  tick(rowOf('节日问候'))
  const search = async (name: string) => {
    await fill('名称', name)
    await press('搜索')
  }
  await search('展会')
  // The ticked row has left the list here. The count after the empty search shows that its tick
  // was kept, along with the one set in between.
  expect(document.body.textContent).not.toContain('节日问候')
  tick(rowOf('展会邀请'))
  await search('')
  expect(document.querySelectorAll('[role=dialog] td :checked')).toHaveLength(2)
  await press('确认')
  await press('发信记录')
  await press('发送开发信')
  expect(page.text()).toContain('已选择2个模板')

  // Pasted.
  await fill('回复至', ' sales@demo.example')
  await press('创建任务')
  // A template without subjects stops the whole mailing, even though another one is chosen beside
  // it.
  await see('模板“节日问候”没有邮件标题')
  await press('Cancel')

  // Another window gives it one.
  const template = (await getTemplates('节日问候')).data!.find(({ name }) => name === '节日问候')!
  const { data: subject } = await saveSubject({ subject: 'Happy holidays' })
  // Spreading the template keeps its id, so it is changed and not added anew.
  await saveTemplate({ ...template, subjectids: String(subject!.id) })
  // Nothing was chosen again in between: the subject must be found although the template was
  // picked without one.
  await press('创建任务')
  await see('已建立发送任务')
})
