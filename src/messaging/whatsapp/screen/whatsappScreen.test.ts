// @vitest-environment happy-dom
import { fill, openScreen, press, see } from '@build/openScreen'
import { expect, test } from 'vitest'
import WhatsappDialog from '../chat/WhatsappDialog.vue'
import WhatsappScreen from './WhatsappScreen.vue'

test('the first partner’s chat opens with the lists; sending needs the desktop client', async () => {
  const page = await openScreen(WhatsappScreen, { as: 'sales' })
  await see('Of course. The offer is valid until the end of the month.')
  expect(page.text()).toContain('8613857400101 林晓彤')
  await press('Jacob Landry')
  await see('Which finish shall we order?')
  expect(page.text()).toContain('2. Walnut')
  expect(page.text()).not.toContain('valid until the end')
  await fill('输入消息', 'Hello')
  await press('发送')
  await see('仅支持在客户端上发送消息')

  await press('搜索聊天记录')
  await fill('关键词', 'LOOK at')
  await press('搜索')
  await see('Look at https')
  expect(page.find('mark').text()).toBe('Look at')
})

test('for a contact without a chat there is a message, and no dialog opens', async () => {
  let closed = 0
  const props = { contact: { id: 1, name: 'Ann', whatsapp: '+99 1' }, onClosed: () => closed++ }
  await openScreen(WhatsappDialog, { as: 'sales', props })
  await see('找不到whatsapp为+99 1的联系人')
  expect(closed).toBe(1)
})
