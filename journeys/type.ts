import { expect, type Locator } from '@playwright/test'

/** Types as soon as a dialog is there, as users do: its first field has the keyboard by itself. */
export async function typeInto(dialog: Locator, text: string) {
  await expect(dialog.locator('input:focus, textarea:focus')).toBeEditable()
  await dialog.page().keyboard.type(text)
}

/** Goes on by Tab until this field or button has the keyboard. */
export async function reach(target: Locator, key = 'Tab') {
  await target.waitFor()
  for (let steps = 0; !(await target.evaluate((element) => element === document.activeElement)); steps++) {
    if (steps > 120) throw new Error(`the keyboard doesn't reach ${target}`)
    await target.page().keyboard.press(key)
  }
}
