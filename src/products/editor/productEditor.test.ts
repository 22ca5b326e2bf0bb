// @vitest-environment happy-dom
import { choose, fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { beforeEach, expect, test, vi } from 'vitest'
import { LostRequest } from '@/foundation/server/send'
import type { ProductForm } from './productForm'
import { getGroupFields, saveFieldValue, saveOffShelf, saveParts, saveProduct } from './editor.api'
import GeneralFields from './GeneralFields.vue'
import PartsDialog from './PartsDialog.vue'
import ProductEditor from './ProductEditor.vue'
import UnitLines from './UnitLines.vue'

vi.mock('./editor.api', { spy: true })
useOwnService()
beforeEach(() => void vi.clearAllMocks())

async function openNew(product: object) {
  const page = await openScreen(ProductEditor)
  const form = () => page.findComponent(GeneralFields).props('product') as ProductForm
  Object.assign(form(), product)
  return { page, form }
}
/** Looks for the message while pressing: on a busy machine it may be gone before the next form is drawn. */
const pressAndSee = (name: string, message: string) => Promise.all([see(message), press(name)])

const price = { price_type: 1, price: 5, currency: 'USD', price_term: 'FOB', VAT_rate: 13 }
const valve = { cname: '球阀', model_number: 'B-1', unitCname: '个', market: '内销', ...price }

test("while a product is being saved, the other save button doesn't store it again", async () => {
  await openNew(valve)
  vi.mocked(saveProduct).mockReturnValueOnce(new Promise(() => {}))
  await press('保存')
  await vi.waitFor(() => expect(saveProduct).toHaveBeenCalledOnce())
  await press('保存为下架产品')
  expect(saveOffShelf).not.toHaveBeenCalled()
})

test('a product whose custom fields fail to be saved is stored once, and the user is told', async () => {
  const field = { name: '认证', type: '文本框', value: 'CE', alterValue: null }
  vi.mocked(getGroupFields)
    .mockRejectedValueOnce(new LostRequest('', 0))
    .mockResolvedValueOnce({ kind: 'data', ok: true, data: [field as never] })
  await openNew({ cname: '闸阀', product_group_id: 1 })
  await see('自定义字段')
  await press('重试')
  await see('认证')
  vi.mocked(saveFieldValue).mockRejectedValueOnce(new LostRequest('', 0))
  const standard = () => [...document.querySelectorAll('input')].find(({ value }) => value === 'CE')
  const input = standard()!
  input.value = 'UL'
  input.dispatchEvent(new Event('input'))
  await pressAndSee('保存为下架产品', '部分自定义字段未能保存')
  expect(standard()).toBeDefined()
  await press('保存为下架产品')
  expect(saveOffShelf).toHaveBeenCalledOnce()
})

test('once the late parts of a new kit are stored, the form is emptied for the next product', async () => {
  const { page, form } = await openNew({ ...valve, cname: '阀门套装' })
  const part = (child_product_id: number) => ({ child_product_id, quantity: 1, sort: 1 })
  await press('配置产品 BOM')
  page.findComponent(PartsDialog).vm.$emit('update:waiting', [part(1), part(3)])
  page.findComponent(PartsDialog).vm.$emit('closed')

  vi.mocked(saveParts).mockRejectedValueOnce(new LostRequest('', 0))
  await press('保存')
  await see('BOM尚未保存')
  const { id } = form()
  expect(id).toBeGreaterThan(0)

  // The parts are stored but other changes aren't: the kit stays in the form, marked as saved already.
  await press('配置产品 BOM')
  form().ename = 'Valve kit'
  page.findComponent(PartsDialog).vm.$emit('update:waiting', [])
  await see('修改尚未保存')
  page.findComponent(PartsDialog).vm.$emit('update:waiting', [part(1), part(3)])
  page.findComponent(PartsDialog).vm.$emit('closed')

  await pressAndSee('保存', 'BOM保存成功')
  expect(vi.mocked(saveParts).mock.calls.map(([kit]) => kit)).toEqual([id, id])
  await vi.waitFor(() => expect(form()).toEqual({ purchaseCurrency: 'CNY' }))
})

test('parts that were put in another order can be corrected right after they were saved', async () => {
  await openScreen(PartsDialog, { props: { productid: 9, waiting: [] } })
  await fill('排序', '9', rowOf('太阳能花园灯'))
  for (const quantity of ['5', '6']) {
    await fill('数量', quantity)
    await press('保存 BOM')
  }
  expect(saveParts).toHaveBeenCalledTimes(2)
  expect(document.body.textContent).not.toContain('别人')
})

test('the size of a unit that could only be typed rounded is made exact, if the user says so', async () => {
  const { page } = await openNew({ ...valve, unitCname: '打' })
  const add = async (unit: string, size: string, answer?: string) => {
    await press('添加')
    await choose('多单位', unit)
    await fill('换算关系', size)
    const stored = press('提交')
    if (answer) await press(answer)
    await stored
  }
  await add('个/PCS', '0.0833', '是')
  await add('套/SET', '0.0455', '否')
  await add('米/M', '0.25')
  const sizes = page
    .findComponent(UnitLines)
    .props('lines')
    .rows.map(({ beishu }) => beishu)
  expect(sizes).toEqual([1 / 12, 0.0455, 0.25])
})
