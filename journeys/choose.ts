import { expect, type Locator } from '@playwright/test'

/** Takes an option of the select with this label; the first one if none is named. */
export async function choose(within: Locator, label: string, option?: string | RegExp) {
  const select = within.getByRole('combobox', { name: new RegExp(`(^|[\\s*])${label}$`) })
  let options = select
  // A dialog that is still opening may take the keyboard back, which closes the list.
  await expect(async () => {
    // The select draws its value over the field that takes the click.
    if ((await select.getAttribute('aria-expanded')) !== 'true') await select.click({ force: true })
    const list = `[id="${await select.getAttribute('aria-controls')}"]`
    options = within.page().locator(list).getByRole('option')
    await options.first().waitFor({ timeout: 3000 })
  }).toPass({ timeout: 60_000 })
  const wanted = option ? options.filter({ hasText: option }) : options
  // Of many options only those in sight are there.
  if (option && !(await wanted.count())) await select.fill(option instanceof RegExp ? option.source : option)
  await wanted.first().click()
}
