// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { ElFormItem } from 'element-plus'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref, useTemplateRef } from 'vue'
import { useSubmit } from '../index'
import FormGrid from './FormGrid.vue'
import LaterPart from './LaterPart.vue'

/**
 * Vitest lifts `vi.mock` above the imports, so this ref may be read only inside the inner
 * function, which runs later.
 */
const hasTime = ref(false)
vi.mock('../lists/timeSlices', () => ({ hasTime: () => hasTime.value }))

test('a form that is submitted before its lower part is drawn is checked whole', async () => {
  let submit = async () => {}
  const valid = vi.fn()
  const Form = defineComponent(() => {
    const form = useTemplateRef<InstanceType<typeof FormGrid>>('form')
    ;({ submit } = useSubmit(async () => valid(await form.value!.valid())))
    const lower = () => h(ElFormItem, { prop: 'price', rules: { required: true, message: 'no price' } })
    return () => h(FormGrid, { ref: 'form', model: {} } as object, () => h(LaterPart, lower))
  })
  const page = mount(Form, { attachTo: document.body })
  // Not awaited here: the submission can't end until `hasTime` turns true, so awaiting it would
  // block the test.
  const submitted = submit()
  await flushPromises()
  // Neither is the field drawn nor has the check given a result yet.
  expect([page.find('.el-form-item').exists(), valid.mock.calls]).toEqual([false, []])
  hasTime.value = true
  await submitted
  // The model is empty, so the required price fails. True would mean that the check ran without
  // the lower part.
  expect(valid).toHaveBeenCalledWith(false)
})
