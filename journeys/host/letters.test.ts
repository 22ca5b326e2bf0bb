import { afterAll, beforeAll, test } from 'vitest'
import { said } from '../said'
import { expect, startClient, startDemo, type Client } from './client'

let service: Awaited<ReturnType<typeof startDemo>>
let client: Client

beforeAll(async () => {
  service = await startDemo()
  client = await startClient({ service: service.origin, account: 'sales' })
})

afterAll(async () => {
  await client.stop()
  await service.stop()
})

test('three letters leave the salesperson’s mailbox, one after the other', async () => {
  const { page } = client
  const call = (path: string, body: object) =>
    page.evaluate(
      async ({ address, content }) => {
        const headers = { token: localStorage.getItem('token')!, 'content-type': 'application/json' }
        return (await (await fetch(address, { method: 'POST', headers, body: content })).json()).Data
      },
      { address: `${service.origin}/api/${path}`, content: JSON.stringify(body) },
    )
  const dialog = page.getByRole('dialog')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const tab = (name: string) => page.getByRole('tab', { name, exact: true }).click()
  const close = async () => {
    await page.keyboard.press('Escape')
    await expect(dialog).toHaveCount(0)
  }

  const lead = { company_name: 'Fjordlys AS', contact_person: 'Ida' }
  for (const email of ['a@fjordlys.example', 'b@fjordlys.example', '']) await call('Unfamiliar/add', { ...lead, email })
  const people = ['a@fjordlys.example', 'c@fjordlys.example'].map((email) => ({ name: 'Nils', email }))
  await call('company/addCompanyandContacts', { company: { name: 'Fjordlys Trading' }, contacts: people })

  await page.getByRole('navigation').getByText('客户开发').click()
  await page.getByRole('navigation').getByText('开发信', { exact: true }).click()
  await tab('变量设置')
  await page.getByRole('tabpanel').getByText('添加', { exact: true }).first().click()
  await dialog.getByRole('textbox').fill('我司')
  await dialog.getByRole('button', { name: '确定' }).click()
  // The help assistant must not cover the last row.
  const added = page.getByRole('row', { name: /^我司/ })
  await added.getByText('我司').hover()
  await page.mouse.wheel(0, 500)
  await added.getByText('添加文本').click()
  await dialog.getByRole('textbox').last().fill('Nordlicht')
  await dialog.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('我司 1')).toBeVisible()
  await close()
  await tab('标题设置')
  await button('添加').click()
  await dialog.getByLabel('标题内容').fill('Offer from ')
  await dialog.getByRole('row', { name: /^我司/ }).getByText('添加').click()
  await expect(dialog.getByLabel('标题内容')).toHaveValue('Offer from {我司}')
  await dialog.getByRole('button', { name: '保存' }).click()
  await expect(dialog).toHaveCount(0)
  await tab('模板设置')
  await button('添加').click()
  await dialog.getByLabel('名称').fill('Spring')
  await dialog.getByText('邮件标题，多选').click({ force: true })
  await page.getByRole('option', { name: 'Offer from {我司}' }).click()
  await page.keyboard.press('Escape')
  await dialog.locator('iframe').contentFrame().locator('body').click()
  await dialog.getByRole('button', { name: /^我司 1/ }).click()
  await dialog.getByRole('button', { name: '预览' }).click()
  await expect(page.getByRole('dialog', { name: '预览正文' })).toContainText('Nordlicht')
  await page.keyboard.press('Escape')
  await expect(dialog).toHaveCount(1)
  await dialog.getByRole('button', { name: '保存' }).click()
  await expect(dialog).toHaveCount(0)

  await tab('发送开发信')
  await button('选择模板').click()
  await dialog.getByRole('row', { name: 'Spring' }).getByRole('checkbox').check()
  await dialog.getByRole('row', { name: 'Spring' }).getByText('预览').click()
  await expect(page.getByRole('dialog', { name: 'Offer from Nordlicht' })).toContainText('Nordlicht')
  await page.keyboard.press('Escape')
  await button('确认').click()

  await button('选择陌生客户').click()
  await dialog.getByPlaceholder(/公司名/).fill('Fjordlys')
  await dialog.getByRole('button', { name: '查询' }).click()
  await dialog.getByRole('checkbox', { name: '全选' }).check()
  await dialog.getByRole('button', { name: '加至收信人' }).click()
  await said(page, '增加2个陌生客户,总2个收件人')
  await close()
  await button('选择联系客户').click()
  await dialog.getByPlaceholder(/^公司名/).fill('Fjordlys')
  await dialog.getByRole('button', { name: '搜索' }).click()
  await dialog.getByRole('checkbox', { name: '全选' }).check()
  await dialog.getByRole('button', { name: '加至收信人' }).click()
  await said(page, '增加1个已有客户,总3个收件人')
  await close()

  await page.getByRole('spinbutton').last().fill('2')
  const posted = page.waitForRequest(/sentRandomEmail2/)
  await button('创建任务').click()
  const { list } = (await posted).postDataJSON()
  expect(list.map((letter: { intervaltime: number }) => letter.intervaltime)).toEqual([0, 120, 120])
  await said(page, '已建立发送任务')
  await button('创建任务').click()
  await said(page, '请选择客户')
  await expect(page.getByText('邮件发送成功')).toBeVisible()
  await expect(page.getByText(/Offer from Nordlicht 已发送至/)).toBeVisible()

  await tab('发信记录')
  const task = page.getByRole('row').nth(1)
  await expect(task.getByRole('cell').nth(5)).toHaveText('3')
  await expect(task.getByRole('cell').nth(6)).toHaveText('1')
  await task.getByRole('button').first().click()
  await expect(dialog.getByRole('button', { name: /待发/ })).toHaveText(/2/)
  await close()
  await task.getByText('暂停').click()
  await expect(task).toContainText('已暂停')
  await task.getByText('继续').click()
  await expect(task).toContainText('排队发送')

  await task.getByText('重建').click()
  await expect(page.getByRole('row')).toContainText([/邮箱/, /c@/, /b@|a@/, /a@|b@/])
  await expect(button('选择模板')).toBeVisible()
})
