/*
 * Plays an administrator who sets up a company, and checks that each setting takes effect where it
 * is used: in the dialog itself, in another dialog, or in a colleague's menu. The first test goes
 * through the dialogs in turn on one page and holds an upload back to answer it late. The second
 * one holds back a deletion, to see that a click meant for one row doesn't reach the row that
 * moves into its place.
 */
import type { Locator, Route } from '@playwright/test'
import { delays } from '../src/foundation/kit/interaction/delays'
import { choose } from './choose'
import { expect, test } from './fixtures'
import { said } from './said'

const picture = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')

test('an administrator sets the company up: header and stamp, template, numbers, base currency and menu', async ({
  signIn,
}) => {
  const page = await signIn('admin', 'setting')
  // Works because each button and the dialog that it opens have the same name.
  async function open(name: string) {
    await page.getByRole('button', { name }).click()
    return page.getByRole('dialog', { name })
  }
  async function close(dialog: Locator) {
    await dialog.getByRole('button', { name: '关闭' }).click()
    await expect(dialog).toBeHidden()
  }

  const heads = await open('公司抬头')
  await heads.getByRole('button', { name: '添加' }).click()
  // A locator is looked up anew at each use, so this means whichever header is open at that
  // moment, also after a change of tabs.
  const shown = heads.getByRole('tabpanel').filter({ visible: true })
  await shown.getByLabel('抬头名').fill('华南分公司')
  await shown.getByText('默认').click()
  // The stamp is stored only after the user has opened another header.
  let arrive = () => {}
  const late = async (route: Route) => {
    // Holds the upload until the test calls `arrive`. Before a request gets here, `arrive` does
    // nothing, so the test waits for `asked` first.
    await new Promise<void>((resolve) => (arrive = resolve))
    await route.continue()
  }
  await page.route('**/uploadfile/upload', late, { times: 1 })
  // Starts to wait before the click, or the event could pass unnoticed; the same goes for `asked`.
  const chooser = page.waitForEvent('filechooser')
  await shown.getByRole('button', { name: '本公司合同章' }).click()
  const asked = page.waitForRequest('**/uploadfile/upload')
  await (await chooser).setFiles({ name: 'stamp.gif', mimeType: 'image/gif', buffer: picture })
  await asked
  await heads.getByRole('tab', { name: '沃岚德进出口' }).click()
  arrive()
  // The late answer belongs to the header for which the file was chosen: the open one keeps its
  // name and its own stamp.
  await expect(shown.getByLabel('抬头名')).toHaveValue('沃岚德进出口')
  await expect(shown.getByRole('img', { name: '本公司合同章' })).toHaveAttribute('src', /contract-stamp/)
  await heads.getByRole('tab', { name: '华南分公司' }).click()
  // Documents can't show a GIF.
  await expect(shown.getByRole('img', { name: '本公司合同章' })).toHaveAttribute('src', /\.png$/)
  await shown.getByRole('button', { name: '提交' }).click()
  await said(page, '修改成功')
  await heads.getByRole('tab', { name: '沃岚德进出口' }).click()
  // There is one default header: marking the new one has taken the mark from this one.
  await expect(shown.getByRole('checkbox', { name: '默认' })).not.toBeChecked()
  await close(heads)

  const templates = await open('PI订单模板')
  await templates.getByRole('button', { name: '添加模板' }).click()
  const form = page.getByRole('dialog', { name: '新增模板' })
  // The content is no real workbook; the name decides. Old.XLS is refused, and from
  // invoice.2026.xlsx just the last ending is removed for the template's name.
  const sheet = { mimeType: 'application/zip', buffer: Buffer.from('PK') }
  await form.locator('input[type=file]').setInputFiles({ ...sheet, name: 'Old.XLS' })
  await said(page, '只能选择xlsx文件')
  await form.locator('input[type=file]').setInputFiles({ ...sheet, name: 'invoice.2026.xlsx' })
  await expect(form.getByLabel('名称')).toHaveValue('invoice.2026')
  await form.getByRole('button', { name: '提交' }).click()
  await expect(templates.getByRole('row', { name: /invoice\.2026 自定义/ })).toBeVisible()
  await close(templates)

  const rates = await open('汇率调整')
  await expect(rates.locator('[aria-busy=true]')).toHaveCount(0)
  // Wait until the message of the former change has gone.
  await expect(page.getByText('修改成功')).toHaveCount(0)
  // The choice is saved at once, without a button to submit it.
  await choose(rates, '默认基准币种', 'USD')
  await said(page, '修改成功')
  await close(rates)
  const approvals = await open('审核设置')
  await expect(approvals.getByText('USD')).toHaveCount(2)
  await close(approvals)

  const numbers = await open('自定义单号')
  await numbers.getByLabel('PI单号').fill('PI')
  // The button inserts its placeholder and leaves the focus in the field, so the "-" typed next
  // lands behind it, and Enter submits the whole pattern.
  await numbers.getByRole('button', { name: '人员简称' }).first().click()
  await page.keyboard.type('-')
  await numbers.getByRole('button', { name: '序号' }).first().click()
  await page.keyboard.press('Enter')
  await said(page, '修改成功')
  await expect(numbers.getByLabel('PI单号')).toHaveValue('PI{人员简称}-{序号}')
  await close(numbers)

  await (await open('菜单设置')).getByText('Facebook').click()
  // Signs in after the change, so this menu is built with the new setting.
  const colleague = await signIn('sales')
  await colleague.getByText('客户管理').click()
  await expect(colleague.getByText('WhatsApp')).toBeVisible()
  await expect(colleague.getByText('Facebook')).toHaveCount(0)
})

test('where a late answer moves the rows, no click meets the next one', async ({ signIn }) => {
  const page = await signIn('admin', 'setting')
  const remove = page.getByRole('dialog', { name: '付款方式' }).getByRole('button', { name: '删除' })
  const question = page.getByRole('dialog', { name: '提示' })
  async function deleteSlowly() {
    await page.getByRole('button', { name: '付款方式' }).click()
    // Remembers where the second row's button is while the first row still exists. After the
    // deletion, the rows below move up and another button comes to lie there.
    const { x, y } = (await remove.nth(1).boundingBox())!
    // Resolves with the held request itself, so the test decides when the answer may come.
    const asked = new Promise<Route>((resolve) => void page.route(/delPayment/, resolve, { times: 1 }))
    await remove.first().click()
    await question.getByRole('button', { name: '删除' }).click()
    await question.waitFor({ state: 'hidden' })
    await page.mouse.move(x + 5, y + 5)
    // The user doesn't expect the answer any more.
    await page.waitForTimeout(delays.glance)
    // Starts watching before the request goes on, because the protection may be brief: for a time,
    // the element under the pointer must not be part of a table row.
    const guarded = page.waitForFunction(([x, y]) => !document.elementFromPoint(x, y)?.closest('tr'), [x + 5, y + 5])
    await (await asked).continue()
    await guarded
    // The protection has to end by itself: this click must get through and open the question
    // again.
    await remove.nth(1).click()
    await expect(question).toBeVisible()
  }
  await deleteSlowly()
  // Only Chromium reports what has moved.
  await page.addInitScript(() => Object.defineProperty(PerformanceObserver, 'supportedEntryTypes', { value: [] }))
  // The script takes effect when a page loads, so the second round, without reports of moved
  // elements, needs this reload.
  await page.reload()
  await deleteSlowly()
})
