// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { lastInvalidation } from '@/foundation/server/lastInvalidation'
import { LostRequest } from '@/foundation/server/send'
import {
  deleteEntry,
  getDictionary,
  getHoldingLimits,
  getPoolRules,
  saveEntry,
  saveHoldingLimit,
  savePoolSwitch,
  type PoolRules as Rules,
} from './customers/customers.api'
import DictionaryEntries from './customers/DictionaryEntries.vue'
import HoldingLimits from './customers/HoldingLimits.vue'
import PoolRules from './customers/PoolRules.vue'
import { getCodes, grant, type Person } from './people/people.api'
import RightsDialog from './people/RightsDialog.vue'
import type { MessageType } from './settings.types'
import MessageTypes from './system/MessageTypes.vue'
import { getMessageTypes, saveMessageType } from './system/system.api'

// Without a factory, the mocked functions return undefined until a test gives them an answer, so
// each test sets up the calls its screen makes.
vi.mock('./customers/customers.api')
vi.mock('./people/people.api')
vi.mock('./system/system.api')
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))

/**
 * With teleport stubbed, a dialog's content stays inside the mounted wrapper, where get and find
 * can reach it.
 */
const global = { plugins: [ElementPlus], stubs: { teleport: true } }
const listed = <T>(data: T) => ({ kind: 'data', ok: true, data }) as const
const done = { kind: 'done', ok: true } as const

test('a limit is stored while another one is still being stored', async () => {
  const rows = ['Lin', 'Zhao'].map((cname, id) => ({ id, cname, companyCount: 3, maxCompany: '' }))
  vi.mocked(getHoldingLimits).mockResolvedValue(listed(rows))
  let finish = () => {}
  // This save stays pending until finish is called. The promise runs its callback at once, so
  // finish is already replaced when the buttons are clicked.
  const first = new Promise<typeof done>((end) => (finish = () => end(done)))
  vi.mocked(saveHoldingLimit).mockReturnValueOnce(first).mockResolvedValue(done)
  const screen = mount(HoldingLimits, { global })
  await flushPromises()
  // Awaiting a click waits for the next rendering, not for the save, so Zhao's button is clicked
  // while Lin's limit is still pending.
  for (const button of screen.findAll('tbody button')) await button.trigger('click')
  finish()
  await flushPromises()
  expect(vi.mocked(saveHoldingLimit).mock.calls.map(([{ cname }]) => cname)).toEqual(['Lin', 'Zhao'])
})

test('a typed limit stays while a message has the list read again', async () => {
  const row = { cname: 'Lin', companyCount: 3, maxCompany: '' }
  // Each read answers a fresh copy of the row. With one shared object, the typed limit could
  // survive just because the same object came back.
  vi.mocked(getHoldingLimits).mockImplementation(async () => listed([{ ...row }]))
  const screen = mount(HoldingLimits, { global })
  await flushPromises()
  await screen.get('input').setValue('50')
  await screen.get('input').trigger('blur')
  // This has the list read again. The new answer has an empty maxCompany, which must not replace
  // the typed 50.
  lastInvalidation.value = { noticeAbout: true }
  await flushPromises()
  expect(screen.get('input').element.value).toBe('50')
})

test('the next word can be typed while the last one is being added', async () => {
  vi.mocked(getDictionary).mockResolvedValue(listed([]))
  let answer!: (reply: Awaited<ReturnType<typeof saveEntry>>) => void
  vi.mocked(saveEntry).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const screen = mount(DictionaryEntries, { props: { type: 1 }, global })
  await flushPromises()
  const field = screen.get('input')
  await field.setValue('Toys')
  await screen.get('form').trigger('submit')
  await field.setValue('Tools')
  // The answer for Toys comes when the field already holds Tools. Emptying the field on every
  // success would lose the second word.
  answer(listed({ id: 1, type: 1, name: 'Toys' }))
  await flushPromises()
  expect([screen.get('li').text(), field.element.value]).toEqual(['Toys', 'Tools'])
})

test('the last right that was granted shows in the list, even if the dialog is closed before the answer', async () => {
  vi.mocked(getCodes).mockResolvedValue(listed({ roles: [], auths: [] }))
  let answer!: (reply: typeof done) => void
  vi.mocked(grant).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  // The person is reactive and shared with the dialog, as a row of the list would be; the test
  // later reads the result from this object.
  const person = reactive({ userid: 7, cname: 'Lin', roles: [], auths: [] }) as unknown as Person
  const configurable = { roles: [], auths: [{ code: 305, name: 'Sales' }] }
  const dialog = mount(RightsDialog, { props: { person, configurable }, global })
  await flushPromises()
  await dialog.get('input').setValue(true)
  // The dialog is gone before the answer comes, so the right has to reach the person without the
  // dialog being mounted.
  dialog.unmount()
  answer(done)
  await flushPromises()
  // The entry changes its shape on the way: code 305 of the configurable rights becomes authCode
  // 305 of the person.
  expect(person.auths).toEqual([{ authCode: 305, name: 'Sales' }])
})

test('ticks set quickly one after the other are all stored, and stay', async () => {
  const type: MessageType = { type: 1, name: 'News', desc: '', p1: 1, p2: 1, p3: 0 }
  vi.mocked(getMessageTypes).mockResolvedValue(listed([type]))
  // Collects one function per save, so that the test decides when each answer arrives.
  const answers: (() => void)[] = []
  vi.mocked(saveMessageType).mockImplementation((sent) => {
    // The copy is taken when the save is called. Changes made to the row afterwards don't slip
    // into the answer.
    const reply = listed({ ...sent })
    return new Promise((resolve) => answers.push(() => resolve(reply)))
  })
  const screen = mount(MessageTypes, { global })
  await flushPromises()
  const boxes = screen.findAll<HTMLInputElement>('tbody input')
  await boxes[1].setValue(false)
  await boxes[2].setValue(true)
  // The first save is answered after the third box was ticked. What it answers may be older than
  // the screen, and must not clear that tick.
  answers[0]()
  await flushPromises()
  await boxes[0].setValue(false)
  // Settles the saves still pending. Calling the first function again has no effect, as a promise
  // resolves only once.
  for (const answer of answers) answer()
  await flushPromises()
  // The last save must carry all three changes: p1 and p2 go from 1 to 0, p3 from 0 to 1.
  expect(vi.mocked(saveMessageType).mock.lastCall![0]).toMatchObject({ p1: 0, p2: 0, p3: 1 })
  expect(boxes.map(({ element }) => element.checked)).toEqual([false, false, true])
})

test('a switch shows the stored value, even if the settings can’t be read afterwards', async () => {
  const rules = { showtab: 1, showphone: 1, showcontact: 1 } as Rules
  // Only the first read succeeds. Every later one is rejected, so the screen can't get the new
  // value by reading again.
  vi.mocked(getPoolRules).mockResolvedValueOnce(listed(rules)).mockRejectedValue(new LostRequest('x', 404))
  // The first switch that is clicked is stored; the save of the second one fails.
  vi.mocked(savePoolSwitch).mockResolvedValueOnce(done).mockRejectedValue(new LostRequest('x', 404))
  const screen = mount(PoolRules, { global })
  await flushPromises()
  const shown = () => screen.findAll('[role=switch]').map((one) => one.attributes('aria-checked'))
  for (const name of [1, 2]) {
    await screen.findAll('.el-switch')[name].trigger('click')
    await flushPromises()
  }
  // The second switch was stored and turns to false. The third goes back to true because its save
  // was lost, and the first was never clicked.
  expect(shown().slice(0, 3)).toEqual(['true', 'false', 'true'])
})

test('a word that is deleted while it is being changed leaves the line empty', async () => {
  vi.mocked(getDictionary).mockResolvedValue(listed([{ id: 1, type: 1, name: 'Toys' }]))
  vi.mocked(deleteEntry).mockResolvedValue(done)
  const screen = mount(DictionaryEntries, { props: { type: 1 }, global })
  await flushPromises()
  // Skips the first button of the line and takes the two for changing and deleting.
  const [, change, remove] = screen.findAll('li button')
  await change.trigger('click')
  expect(screen.get('input').element.value).toBe('Toys')
  await remove.trigger('click')
  await flushPromises()
  // The button reads '添加' (add) again. Otherwise the next word would be sent as a new name for the
  // deleted entry 1.
  expect([screen.get('input').element.value, screen.get('form button').text()]).toEqual(['', '添加'])
})
