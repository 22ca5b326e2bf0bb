// @vitest-environment happy-dom
import { fill, openScreen, press, see, settled } from '@build/openScreen'
import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import type { NewCustomer } from '../customers.types'
import NewCustomerDialog from './NewCustomerDialog.vue'

test('a half-typed customer gives way to the next one only if the user agrees', async () => {
  const host = reactive({ modelValue: false, start: {} as NewCustomer })
  const closed = { 'onUpdate:modelValue': (open: boolean) => (host.modelValue = open) }
  await openScreen({ setup: () => () => h(NewCustomerDialog, { ...host, ...closed }) })
  const begin = async (product: string) => {
    Object.assign(host, { modelValue: true, start: { company: { product } } })
    await settled()
  }
  const products = () =>
    [...document.querySelectorAll<HTMLInputElement>('[type=text]')].map(({ value }) => value).filter(Boolean)

  await begin('Parasols')
  await fill('品牌简称', 'Nordlys')
  await press('关闭')
  await begin('Lanterns')
  await see('有内容尚未保存')
  await press('Cancel')
  expect(products()).toEqual(['Nordlys', 'Parasols'])
  await press('关闭')
  await begin('Lanterns')
  await press('OK')
  expect(products()).toEqual(['Lanterns'])
})
