// @vitest-environment happy-dom
import { openScreen, press, see, useOwnService } from '@build/openScreen'
import { beforeEach, expect, test, vi } from 'vitest'
import { LostRequest } from '@/foundation/server/send'
import { getGroupFields, saveFieldValue, saveOffShelf, saveProduct } from './editor.api'
import GeneralFields from './GeneralFields.vue'
import ProductEditor from './ProductEditor.vue'

vi.mock('./editor.api', { spy: true })
useOwnService()
beforeEach(() => void vi.clearAllMocks())

async function openNew(product: object) {
  const general = (await openScreen(ProductEditor)).findComponent(GeneralFields)
  Object.assign(general.props('product'), product)
  return general
}

test('while a product is saved, the other button stores no second one', async () => {
  const price = { price_type: 1, price: 5, currency: 'USD', price_term: 'FOB', VAT_rate: 13 }
  await openNew({ cname: '球阀', model_number: 'B-1', unitCname: '个', market: '内销', ...price })
  vi.mocked(saveProduct).mockReturnValueOnce(new Promise(() => {}))
  await press('保存')
  await vi.waitFor(() => expect(saveProduct).toHaveBeenCalledOnce())
  await press('保存为下架产品')
  expect(saveOffShelf).not.toHaveBeenCalled()
})

test('a product whose custom fields get lost is stored once, and the user is told', async () => {
  const general = await openNew({ cname: '闸阀', product_group_id: 1 })
  const field = { customFieldid: 1, name: '认证', value: 'CE', alterValue: '' }
  vi.mocked(getGroupFields).mockResolvedValueOnce({ kind: 'data', ok: true, data: [field as never] })
  general.vm.$emit('grouped')
  await see('认证')
  vi.mocked(saveFieldValue).mockRejectedValueOnce(new LostRequest('', 0))
  await press('保存为下架产品')
  await see('部分自定义字段未能保存')
  await press('保存为下架产品')
  expect(saveOffShelf).toHaveBeenCalledOnce()
})
