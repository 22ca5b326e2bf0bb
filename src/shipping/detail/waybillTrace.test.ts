// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { OptionSelect } from '@/foundation/kit'
import { getTrace, saveTraceField, type Trace } from './detail.api'
import WaybillTrace from './WaybillTrace.vue'

// Mounts the trace form against a small in-memory service and checks when fields are sent and what
// each answer may overwrite. Without a factory, the mocked functions return undefined, so getTrace
// needs its implementation before the mount.
vi.mock('./detail.api')
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))

test('each field saves itself; answers leave alone what is being typed and what waits to be stored', async () => {
  const service = { id: 7, step: 1, huodainame: 'old', socode: '', fahuoRemark: 'kept' } as Trace
  const reply = <T>(data: T) => ({ kind: 'data', ok: true, data }) as const
  vi.mocked(getTrace).mockImplementation(async () => reply({ waybill: { ...service } }))
  // Each save stays pending until the test calls its resolver. The service object changes only at
  // that moment, so an answer contains the saves answered so far and nothing of those still
  // waiting.
  const answers: (() => void)[] = []
  vi.mocked(saveTraceField).mockImplementation(
    (_id, key, value) =>
      new Promise((resolve) => answers.push(() => resolve(reply({ ...Object.assign(service, { [key]: value }) })))),
  )
  const tab = mount(WaybillTrace, { props: { id: 7 }, global: { plugins: [ElementPlus, createPinia()] } })
  await flushPromises()
  const field = (label: string) =>
    tab
      .findAll('.el-form-item')
      .find((item) => item.find('label').text() === label)!
      .find('input')
  const type = async (label: string, text: string) => {
    await field(label).trigger('focus')
    await field(label).setValue(text)
  }

  await type('货代', 'new')
  await field('货代').trigger('blur')
  await type('订舱号', ' S1\t')
  await field('订舱号').trigger('blur')
  await type('备注', 'still typ')
  // This answer has the new 货代 but still an empty socode and the old note, so the form itself must
  // keep "S1" and the unfinished text.
  answers.shift()!()
  await flushPromises()
  const shown = () => ['货代', '订舱号', '备注'].map((label) => field(label).element.value)
  expect(shown()).toEqual(['new', 'S1', 'still typ'])
  answers.shift()!()
  await flushPromises()

  // An emptied field isn't sent: the next answer brings back what is stored.
  await type('备注', '')
  await field('备注').trigger('blur')
  await type('货代', 'newer')
  await field('货代').trigger('blur')
  await flushPromises()
  answers.shift()!()
  await flushPromises()
  expect(shown()).toEqual(['newer', 'S1', 'kept'])
  expect(vi.mocked(saveTraceField).mock.calls.map(([, key]) => key)).toEqual(['huodainame', 'socode', 'huodainame'])

  // Back to the stored value while another one is under way.
  const choice = tab.findAllComponents(OptionSelect)[0]
  // The second round leaves 是 for 否 and returns at once. If the return were dropped because 是 is
  // what the service last stored, 否 would remain.
  for (const values of [['是'], ['否', '是']]) {
    for (const value of values) choice.vm.$emit('update:modelValue', value)
    await flushPromises()
    // Looking at the queue again after each flush also answers a save that is sent only once the
    // previous one is done.
    while (answers.length) {
      answers.shift()!()
      await flushPromises()
    }
  }
  expect([service.bgdNeedback, (choice.props() as unknown as { modelValue: string }).modelValue]).toEqual(['是', '是'])
})
