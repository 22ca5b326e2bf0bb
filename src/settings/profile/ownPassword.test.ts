// @vitest-environment happy-dom
import { fill, openScreen, press, see, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import ProfileScreen from './ProfileScreen.vue'

useOwnService()

test("a new password doesn't ask about unsaved input, and ends the login", async () => {
  await openScreen(ProfileScreen, { as: 'sales' })
  await press('修改密码')
  const field = document.querySelector('[role=dialog] input')!
  // Setting a value from a script raises no key events, so one is sent by hand; it bubbles to
  // listeners above the field.
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'w', bubbles: true }))
  await fill('原密码', 'wrong')
  for (const label of ['新密码', '确认新密码']) await fill(label, 'lantern-27')
  const change = () => press('修改', document.querySelector('[role=dialog]')!)
  // The refused try must leave the dialog open with both new passwords, since only the old one is
  // filled in again.
  await change()
  await see('原密码错误')
  await fill('原密码', 'demo1234')
  await change()
  expect(localStorage.getItem('token')).toBeNull()
})
