// @vitest-environment happy-dom
import { fill, openScreen, press, see, settled } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { saveCompany } from '../customers.api'
import type { NewCustomer } from '../customers.types'
import CustomerForm from './CustomerForm.vue'
import NewCustomerDialog from './NewCustomerDialog.vue'

// Only `saveCompany` is replaced; the other calls keep their real code.
vi.mock('../customers.api', async (original) => ({ ...(await original<object>()), saveCompany: vi.fn() }))

test('the next customer only replaces an unsaved one if the user agrees', async () => {
  const host = reactive({ modelValue: false, start: {} as NewCustomer })
  // Writes the dialog's closing back to `host`, as `v-model` would; otherwise `modelValue` would
  // stay true and the next `begin` couldn't open it again.
  const closed = { 'onUpdate:modelValue': (open: boolean) => (host.modelValue = open) }
  await openScreen({ setup: () => () => h(NewCustomerDialog, { ...host, ...closed }) })
  const begin = async (product: string) => {
    Object.assign(host, { modelValue: true, start: { company: { product } } })
    await settled()
  }
  // Searches the whole document and skips empty fields, so the result is what the form currently
  // holds, in document order.
  const products = () =>
    [...document.querySelectorAll<HTMLInputElement>('[type=text]')].map(({ value }) => value).filter(Boolean)

  await begin('Parasols')
  await fill('品牌简称', 'Nordlys')
  await press('关闭')
  await begin('Lanterns')
  await see('有内容尚未保存')
  await press('Cancel')
  // After "Cancel" the first customer is still there, with both the typed name and the product he
  // started with.
  expect(products()).toEqual(['Nordlys', 'Parasols'])
  await press('关闭')
  await begin('Lanterns')
  await press('OK')
  // After "OK" nothing of the former customer is left, not even the typed name.
  expect(products()).toEqual(['Lanterns'])
})

// The first case has no data at all, the second has a record but no `code`. Neither tells whether
// the customer was stored.
test.each([
  ['data', undefined],
  ['a code', { company: { id: 5, name: 'Nordlys Handel' }, contactfials: [], customerList: [] }],
])(
  'after an answer without %s, the customer stays in the form and is sent again only if the user agrees',
  async (_, data) => {
    // Both cases share this mock, so its calls are cleared first; the count at the end would
    // otherwise include those of the case before.
    vi.mocked(saveCompany)
      .mockClear()
      .mockResolvedValue(data ? { kind: 'data', ok: true, data } : { kind: 'done', ok: true })
    const company = { name: 'Nordlys Handel', country_id: 164, levelid: 1, source: '展会' }
    const page = await openScreen(CustomerForm, { props: { start: { company } } })
    const save = () => press('保存客户资料')
    await save()
    await see('可能已经保存')
    expect([...page.element.querySelectorAll('input')].map(({ value }) => value)).toContain(company.name)
    await save()
    await see('再次提交可能会重复')
    // The second press has only raised the question. As nobody answers it, the count stays at 1.
    expect(saveCompany).toHaveBeenCalledTimes(1)
  },
)

test('a customer counts as stored if the answer has no list of refused contacts', async () => {
  // Code 7 alone means stored: `showSaveResult` takes a missing `contactfials` as an empty list.
  // The cast is needed to pass an answer of this shape.
  const data = { code: 7, company: { id: 5, name: 'Nordlys Handel' }, customerList: [] }
  vi.mocked(saveCompany).mockResolvedValue({ kind: 'data', ok: true, data: data as never })
  const onSaved = vi.fn()
  const company = { name: 'Nordlys Handel', country_id: 164, levelid: 1, source: '展会' }
  await openScreen(CustomerForm, { props: { start: { company }, onSaved } })
  await press('保存客户资料')
  expect(onSaved).toHaveBeenCalledOnce()
})
