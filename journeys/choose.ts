import { expect, type Locator } from '@playwright/test'

/** Chooses an option of the select with this label, by default the first one. */
export async function choose(within: Locator, label: string, option?: string | RegExp) {
  const select = within.getByRole('combobox', { name: new RegExp(`(^|[\\s*])${label}$`) })
  let options = select
  // A dialog that is still opening may move the focus, which closes the list.
  await expect(async () => {
    // The select's value lies over the field, so a normal click would fail.
    if ((await select.getAttribute('aria-expanded')) !== 'true') await select.click({ force: true })
    const list = `[id="${await select.getAttribute('aria-controls')}"]`
    options = within.page().locator(list).getByRole('option')
    await options.first().waitFor({ timeout: 3000 })
  }).toPass({ timeout: 60_000 })
  const wanted = option ? options.filter({ hasText: option }) : options
  // Long lists draw only the options in sight: type to find the others.
  if (option && !(await wanted.count())) await select.fill(option instanceof RegExp ? option.source : option)
  await wanted.first().click()
}
