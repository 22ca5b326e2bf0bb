// @vitest-environment happy-dom
import { fill, openScreen, press, rowOf, see } from '@build/openScreen'
import { expect, test } from 'vitest'
import type { GenerateTask } from '../devletters.types'
import { progressOf } from './steps'
import TemplateGenerator from './TemplateGenerator.vue'

// Covers the way from a pasted mail to an ordered template, then checks that the record still
// holds the mail as it was analysed.
test('a pasted mail is cut up, its parts are renamed, and a template is ordered', async () => {
  const page = await openScreen(TemplateGenerator, { as: 'sales2' })
  await press('分析')
  await see('请填写邮件内容')
  await fill('邮件内容', 'Dear Emma,\nWe make solar lanterns.\nMay I send you our catalogue?')
  await fill('邮件主题', 'Solar lanterns')
  await press('分析')
  expect(page.text()).toContain('May I send you our catalogue?')

  await press('编辑变量名', page.element.querySelector('article')!)
  await fill('变量名', '问候')
  await press('确定')
  expect(page.find('article').text()).toContain('问候')
  await press('编辑变量名', page.element.querySelector('article:last-of-type')!)
  // This name is left without 确定: ordering the template has to take it over from the open editor.
  await fill('变量名', '请求')

  // Corrected before it becomes a template.
  await fill('邮件内容', 'Dear Emma,\nWe make solar torches.\nMay I send you our catalogue?')
  await press('生成并保存模板')
  // The `s` flag lets `.*` run over line breaks between a part's name and its text. The third
  // article may hold anything.
  expect(page.findAll('article').map((part) => part.text())).toEqual([
    expect.stringMatching(/^问候.*We make solar torches\.$/s),
    expect.stringMatching(/^请求.*May I send you our catalogue\?$/s),
    expect.anything(),
  ])
  await see('开始')
  expect(page.text()).toContain('停止')

  await press('记录')
  // The record was stored by the analysis, before "lanterns" became "torches", so loading it
  // brings the first wording back.
  await press('加载', rowOf('solar lanterns'))
  expect(page.text()).toContain('We make solar lanterns.')
})

test('a task tells how far it has come', () => {
  const percent = (task: Partial<GenerateTask>) =>
    progressOf({ taskStepsCount: 3, ...task } as GenerateTask)?.percentage
  // Shares are rounded down: 2 of 3 is 66, not 67.
  expect(percent({ currentTaskStep: 'generateVariable', finishedCount: 2 })).toBe(66)
  // In this step one is taken off the count first, so 1 of 3 gives 0.
  expect(percent({ currentTaskStep: 'generateTheme', finishedCount: 1 })).toBe(0)
  expect(percent({ currentTaskStep: 'manualStop' })).toBe(100)
  // A step that the switch doesn't know yields no props at all, hence undefined and not 0.
  expect(percent({ currentTaskStep: 'another' as 'start' })).toBeUndefined()
})
