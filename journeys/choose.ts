import type { Locator } from '@playwright/test'

/** Takes an option of the select with this label; the first one if none is named. */
export async function choose(within: Locator, label: string, option?: string | RegExp) {
  const select = within.getByRole('combobox', { name: new RegExp(`(^|\\s)${label}$`) })
  // The select draws its value over the field that takes the click.
  await select.click({ force: true })
  const options = within
    .page()
    .locator(`[id="${await select.getAttribute('aria-controls')}"]`)
    .getByRole('option')
  await options.first().waitFor()
  const wanted = option ? options.filter({ hasText: option }) : options
  // Of many options only those in sight are there.
  if (option && !(await wanted.count())) await select.fill(option instanceof RegExp ? option.source : option)
  await wanted.first().click()
}
