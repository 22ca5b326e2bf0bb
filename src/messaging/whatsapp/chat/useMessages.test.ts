// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import * as api from '../whatsapp.api'
import type { StoredMessage, WaContact } from '../whatsapp.types'
import type { ChatPartner } from './partner'
import { useMessages } from './useMessages'

vi.mock('../whatsapp.api', { spy: true })

test('messages that were read for one partner never show under another one without a conversation', async () => {
  setActivePinia(createPinia())
  const message = {
    id: 7,
    contactid: 5,
    messageid: 'm7',
    timestamp: 1,
    body: 'Our price',
    type: 'chat',
  } as StoredMessage
  // Holds back the replies: the first page and loadDownTo each leave one pending for Ann.
  const answers: (() => void)[] = []
  vi.mocked(api.getMessages).mockImplementation(
    () => new Promise((resolve) => answers.push(() => resolve({ kind: 'data', ok: true, data: [message] }))),
  )
  const partner = shallowRef<ChatPartner>({ key: '1-5', name: 'Ann', number: '1', waContact: { id: 5 } as WaContact })
  const scope = effectScope()
  const { messages, complete, loadDownTo } = scope.run(() => useMessages(() => partner.value))!
  void loadDownTo({ id: 7, contactid: 5 })

  // Bob has no waContact, so the contact id becomes 0 and no new request replaces the pending
  // ones. loadDownTo doesn't filter its reply by contact, so Ann's message would appear here if
  // the reply weren't dropped.
  partner.value = { key: '2-9', name: 'Bob', number: '2' }
  await nextTick()
  answers.forEach((answer) => answer())
  // Lets the promise chains behind the replies finish before the list is checked.
  await new Promise((resolve) => setTimeout(resolve))
  expect(messages.value).toEqual([])
  expect(complete.value).toBe(true)
  scope.stop()
})
