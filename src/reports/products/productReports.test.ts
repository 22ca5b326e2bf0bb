// @vitest-environment happy-dom
import { openScreen, press, settled } from '@build/openScreen'
import { expect, test } from 'vitest'
import { YearSelect } from '@/foundation/kit'
import ProductReports from './ProductReports.vue'

type Page = Awaited<ReturnType<typeof openScreen>>

async function chooseYear(page: Page, year: string) {
  const select = page.findComponent(YearSelect)
  await select.trigger('pointerenter')
  await select.find('.el-select__wrapper').trigger('click')
  await settled()
  await press(year)
}
/**
 * Matches the beginning of the row only, because the name is followed by a suffix in brackets when
 * products are shown apart.
 */
const lanterns = (page: Page) => page.findAll('tbody tr').filter((row) => row.text().startsWith('竹编灯笼'))

test('products with the same name are shown together or apart, with the same totals', async () => {
  const page = await openScreen(ProductReports, { as: 'admin' })
  await chooseYear(page, '2023')
  // The footer is kept before the checkbox changes, to be compared with the one shown afterwards.
  const sums = page.find('tfoot').text()
  expect(lanterns(page)).toHaveLength(1)
  await page.find('input[type=checkbox]').setValue(false)
  await settled()
  // The merged row splits into two, each with its own text in brackets after the shared name.
  expect(lanterns(page).map((row) => row.find('td').text())).toEqual([
    expect.stringMatching(/^竹编灯笼 \(.+\)$/),
    expect.stringMatching(/^竹编灯笼 \(.+\)$/),
  ])
  expect(page.find('tfoot').text()).toBe(sums)
})

test('profits are sorted, losses last; users without the right to see profits have no such tab', async () => {
  const page = await openScreen(ProductReports, { as: 'finance' })
  await press('产品年度利润')
  await chooseYear(page, '2023')
  // The cells' texts follow each other without a gap, so the minus right after the bracket belongs
  // to the next cell: the last row is a loss.
  expect(page.findAll('tbody tr').at(-1)!.text()).toMatch(/^竹编灯笼 \(P\d+\)-/)

  expect((await openScreen(ProductReports, { as: 'sales' })).text()).not.toContain('产品年度利润')
})
