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
  await (option ? options.filter({ hasText: option }) : options).first().click()
}
