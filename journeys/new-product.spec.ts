/*
 * Adds a product through a dialog using key presses alone, then edits the stored product in its
 * detail pane with the mouse. `tabTo` moves the focus and `enter` types into whatever holds it, so
 * each step starts from where the one before left off. The test passes a refused save, an accepted
 * one and a duplicate, then goes on with the same product, its tax rates and its photos.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { said } from './said'
import { retype } from './type'

/** Presses Tab until the field or button with this name has the focus. */
async function tabTo(page: Page, label: string) {
  const dialog = page.getByRole('dialog')
  const field = dialog.getByLabel(label, { exact: true }).or(dialog.getByRole('button', { name: label, exact: true }))
  // The focus is tested before Tab is pressed, so a field that already has it costs no key. The
  // bound of 80 turns an unreachable field into an error that names it.
  for (let step = 0; step < 80; step++) {
    if (await field.evaluate((element) => element === document.activeElement)) return
    await page.keyboard.press('Tab')
  }
  throw new Error(`the keyboard doesn't come to ${label}`)
}

/** Fills the form from top to bottom. */
async function enter(page: Page, fields: Record<string, string>) {
  for (const [label, text] of Object.entries(fields)) {
    await tabTo(page, label)
    // The role is read from the focused element, because a text field and a select are both found
    // by label but need different keys.
    const chosen = (await page.evaluate(() => document.activeElement!.getAttribute('role'))) === 'combobox'
    if (!chosen) await page.keyboard.type(text)
    else {
      await page.keyboard.press('Enter')
      const option = page.getByRole('option', { name: text, exact: true })
      // Enter has opened the list, and the arrow moves the highlight until it rests on the wanted
      // option. The loop has no limit of its own, so an option that never gets highlighted runs
      // into the test's timeout.
      while (!(await option.evaluate((element) => element.matches('.is-hovering')))) {
        await page.keyboard.press('ArrowDown')
      }
      await page.keyboard.press('Enter')
    }
  }
}

test('a new product, from the keyboard alone', async ({ signIn }) => {
  const page = await signIn('buyer', 'productlist')
  await page.getByRole('button', { name: '新增' }).focus()
  await page.keyboard.press('Enter')
  const dialog = page.getByRole('dialog', { name: '新增产品' })
  const field = (label: string) => dialog.getByLabel(label, { exact: true })

  const save = async () => {
    await tabTo(page, '保存')
    await page.keyboard.press('Enter')
  }

  const valve = {
    中文名: '阀门',
    型号: 'V-1',
    单位: '个/PCS',
    适用市场: '出口',
    价格术语: 'FOB',
    价格类型: '可变价格',
    标准采购价: '10',
    '基本利润率%': '20',
    HS编码: '9405410000',
  }
  await expect(field('中文名')).toBeFocused()
  await enter(page, { ...valve, 销售折扣: '5' })
  // Nobody typed these rates: they follow from the HS code.
  for (const [label, rate] of [
    ['增值税率', '13'],
    ['退税率', '13'],
    ['出口关税', '0'],
  ]) {
    await expect(field(label)).toHaveValue(rate)
  }
  // Only the lowest of the three discounts is filled in, and this is refused. With 5, 10 and 15
  // they rise with the rank, and the save succeeds.
  await save()
  await said(page, '低级权限不可高于高级权限')

  await enter(page, { 中级折扣: '10', 高级折扣: '15' })
  await save()
  await said(page, '添加成功')
  // The dialog stays open after a save, emptied and without error marks, ready for the next
  // product.
  await expect(field('中文名')).toHaveValue('')
  await expect(field('中文名')).toBeFocused()
  await expect(dialog.getByText('CNY', { exact: true })).toBeVisible()
  await expect(dialog.locator('.el-form-item__error')).toHaveCount(0)

  await enter(page, { ...valve, 销售折扣: '5', 中级折扣: '10', 高级折扣: '15' })
  await save()
  await expect(page.getByText('已存在与当前产品相同品名')).toBeVisible()
  await page.keyboard.press('Escape')
  await dialog.getByRole('button', { name: '关闭' }).press('Enter')
  await retype(page.getByLabel('关键词'), '阀门,V-1')
  await page.keyboard.press('Enter')
  await expect(page.getByText('共 1 条')).toBeVisible()
  await expect(page.getByRole('row', { name: /V-1/ })).toBeVisible()

  // The click on "保存" also leaves the field of the new code. Its rates arrive late and are stored, too.
  await page.getByRole('button', { name: '阀门' }).click()
  const detail = page.locator('.product-detail')
  await page.route('**/tool/gethscode*', (route) => setTimeout(() => route.continue(), 400))
  // The 9 makes the final check meaningful: 13 can only come back through the answer for the new
  // code.
  await detail.getByLabel('增值税率', { exact: true }).fill('9')
  await detail.getByLabel('HS编码', { exact: true }).fill('7323930000')
  await detail.getByRole('button', { name: '保存', exact: true }).click()
  await said(page, '编辑成功')
  await expect(detail.getByLabel('增值税率', { exact: true })).toHaveValue('13')

  // The first chosen photo is the main one, even if its upload ends last, until the user moves another one to the top.
  await detail.getByRole('tab', { name: '附件' }).click()
  // `times: 1` holds up only the first upload, so the photo of width 10 is stored last.
  await page.route('**/api/store*', (route) => setTimeout(() => route.continue(), 500), { times: 1 })
  // The width identifies a photo, since `naturalWidth` can be read back from any picture on the
  // page.
  const photo = (width: number) => ({
    name: `${width}.svg`,
    mimeType: 'image/svg+xml',
    buffer: Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="9"/>`),
  })
  // Two bytes of a JPEG header can't be decoded. This file comes first in the choice, yet must
  // neither stop the others nor become the main photo.
  const broken = { name: 'front.jpg', mimeType: 'image/jpeg', buffer: Buffer.from([0xff, 0xd8]) }
  await detail.locator('.pictures input').setInputFiles([broken, ...[10, 20, 30].map(photo)])
  await said(page, '图片“front.jpg”无法读取，请换成JPEG或PNG')
  const widths = (images: HTMLElement[]) => images.map((image) => (image as HTMLImageElement).naturalWidth)
  const [photos, main] = [detail.locator('.thumbnails img'), page.getByRole('row', { name: /V-1/ }).locator('img')]
  await expect.poll(() => photos.evaluateAll(widths)).toEqual([10, 20, 30])
  await expect.poll(() => main.evaluateAll(widths)).toEqual([10])
  // Moving 20 to the top gives 20, 10, 30. The third, 30, is then deleted, and 20 stays the main
  // photo.
  await photos.nth(1).click()
  await detail.getByRole('button', { name: '置顶' }).click()
  await photos.nth(2).click()
  await detail.locator('.pictures').getByRole('button', { name: '删除' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(photos).toHaveCount(2)
  await expect.poll(() => main.evaluateAll(widths)).toEqual([20])
})
