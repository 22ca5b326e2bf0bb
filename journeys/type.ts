import { expect, type Locator } from '@playwright/test'

/** Types as soon as a dialog is there, as users do: its first field has the keyboard by itself. */
export async function typeInto(dialog: Locator, text: string) {
  await expect(dialog.locator('input:focus, textarea:focus')).toBeEditable()
  await dialog.page().keyboard.type(text)
}
