import { expect, type Locator } from '@playwright/test'

/** Types into the first field of a dialog, without a click: the dialog has to focus it itself. */
export async function typeInto(dialog: Locator, text: string) {
  await expect(dialog.locator('input:focus, textarea:focus')).toBeEditable()
  await dialog.page().keyboard.type(text)
}

/** Replaces a field's text by keys. Playwright's `fill` isn't taken for typing in Firefox: a quick Enter after it would count as a double. */
export async function retype(field: Locator, text: string) {
  await field.selectText()
  await field.press('Delete')
  await field.page().keyboard.type(text)
}

/** Presses Tab until this field or button has the focus. */
export async function reach(target: Locator, key = 'Tab') {
  await target.waitFor()
  for (let steps = 0; !(await target.evaluate((element) => element === document.activeElement)); steps++) {
    if (steps > 120) throw new Error(`the keyboard doesn't reach ${target}`)
    await target.page().keyboard.press(key)
  }
}
