// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus from 'element-plus'
import { expect, test, vi } from 'vitest'
import { getSuppliers } from '../purchasing.api'
import type { SupplierRow } from '../purchasing.types'
import SupplierInput from './SupplierInput.vue'

vi.mock('../purchasing.api')

test('Enter takes the first supplier that is found for the text in the field, also before it is there', async () => {
  vi.useFakeTimers()
  vi.mocked(getSuppliers).mockImplementation(async ({ keyword }) => {
    const list = [{ id: keyword === '永康' ? 1 : 2, companyName: `${keyword}公司` }] as SupplierRow[]
    return { kind: 'data', ok: true, data: { list, total: 1 } }
  })
  const field = mount(SupplierInput, {
    props: { modelValue: '', 'onUpdate:modelValue': (modelValue: string) => field.setProps({ modelValue }) },
    global: { plugins: [ElementPlus] },
    attachTo: document.body,
  })
  const wait = async () => {
    await vi.advanceTimersByTimeAsync(600)
    await flushPromises()
  }
  // Coming near builds the field that suggests.
  await field.find('input').trigger('focus')
  const input = field.find('input')
  await input.setValue('永康')
  await wait()
  await input.setValue('永康恒沃')
  await input.trigger('keydown', { key: 'Enter', code: 'Enter' })
  await wait()
  expect(field.emitted('pick')).toMatchObject([[{ id: 2 }]])
  expect(field.props('modelValue')).toBe('永康恒沃公司')
  vi.useRealTimers()
})
