// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import { deleteUnit, getUnits, saveUnit } from './settings.api'
import UnitList from './UnitList.vue'

vi.mock('./settings.api')

test('units are added, changed, and deleted one after the other however slow the service is', async () => {
  const unit = (id: number, cname: string) => ({ id, cname, ename: '', remark: '' })
  const stored = [unit(1, '个'), unit(2, '套'), unit(3, '箱')]
  vi.mocked(getUnits).mockResolvedValue({ kind: 'data', ok: true, data: stored })
  // The sent unit is spread last, so a changed unit keeps its own id and only a new one gets 4.
  vi.mocked(saveUnit).mockImplementation(async (sent) => ({ kind: 'data', ok: true, data: { id: 4, ...sent } }))
  const list = mount(UnitList, { attachTo: document.body, global: { plugins: [ElementPlus] } })
  await flushPromises()
  const names = () => list.findAll('tbody tr').map((row) => row.find('td').text())
  const press = (row: number, title: string) => list.findAll(`tbody [title="${title}"]`)[row].trigger('click')
  const enter = async (cname: string) => {
    await list.find('input').setValue(cname)
    await list.find('form').trigger('submit')
    await flushPromises()
  }
  // An empty name must add nothing: the names checked below hold just one new row.
  await enter('')
  await enter('盏')
  await press(1, '修改')
  await enter('组')
  expect(names()).toEqual(['个', '组', '箱', '盏'])
  expect(list.find('input').element.value).toBe('')

  // Holds the resolver of each deletion that has reached the service, so the test decides when
  // each one is answered.
  const answers: (() => void)[] = []
  vi.mocked(deleteUnit).mockImplementation(async () => {
    await new Promise<void>((resolve) => answers.push(resolve))
    return { kind: 'done', ok: true }
  })
  // Nothing is answered between these presses, so the rows are still 个, 组, 箱, 盏. Row 2 is 箱 both
  // times, and its second press must not cost another unit.
  for (const row of [0, 2, 2]) await press(row, '删除')
  // The length is read again in every round, because an answer may let a waiting deletion start
  // and add its own resolver.
  for (let answered = 0; answered < answers.length; answered++) {
    answers[answered]()
    await flushPromises()
  }
  expect(names()).toEqual(['组', '盏'])
})

test("text typed while an entry is being saved isn't lost, and a refused entry returns to the field", async () => {
  vi.mocked(getUnits).mockResolvedValue({ kind: 'data', ok: true, data: [] })
  const answers: ((ok: boolean) => void)[] = []
  vi.mocked(saveUnit).mockImplementation(async (sent) => {
    const ok = await new Promise<boolean>((resolve) => answers.push(resolve))
    return ok ? { kind: 'data', ok, data: { ...sent, id: 9 } } : { kind: 'refused', ok, text: '' }
  })
  const list = mount(UnitList, { attachTo: document.body, global: { plugins: [ElementPlus] } })
  const field = list.find('input')
  // Unlike the helper in the test above, this one doesn't wait for the save, so "plate" is typed
  // while "candle" is still unanswered.
  const enter = async (cname: string) => {
    await field.setValue(cname)
    await list.find('form').trigger('submit')
  }
  await enter('candle')
  await enter('plate')
  answers[0](true)
  await flushPromises()
  // The second resolver must exist by now, whether its save started at once or only after the
  // first answer.
  answers[1](false)
  await flushPromises()
  expect(list.findAll('tbody tr').map((row) => row.find('td').text())).toEqual(['candle'])
  expect(field.element.value).toBe('plate')
})
