// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus, { ElMessageBox } from 'element-plus'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { LostRequest } from '@/foundation/server/send'
import { $tmMessage } from '@/foundation/util/toast'
import { getPurchaseLines, type PurchaseLineRow } from '@/purchasing'
import { getPurchasePrices, stockIn } from './stockin.api'
import StockIn from './StockIn.vue'

vi.mock('./stockin.api')
vi.mock('@/purchasing', () => ({ getPurchaseLines: vi.fn() }))
// Both pickers are replaced by components that render nothing; their names stay, so that a test
// can find them and emit `pick` as if a user had chosen something.
vi.mock('@/products', () => ({ ProductPicker: { name: 'ProductPicker', emits: ['pick'], render: () => null } }))
vi.mock('./PurchaseLinePicker.vue', () => ({ default: { name: 'LinePicker', emits: ['pick'], render: () => null } }))
vi.mock('@/foundation/util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
/**
 * Each question is answered with a cancel, so a submission that asks stops before `stockIn`.
 */
const ask = vi.spyOn(ElMessageBox, 'confirm').mockRejectedValue('cancel')

test('goods that may be in stock already are stored again only after a question', async () => {
  const screen = mount(StockIn, { global: { plugins: [ElementPlus, createPinia()] } })
  for (const id of [1, 2]) screen.findComponent({ name: 'ProductPicker' }).vm.$emit('pick', { id, cname: `P${id}` })
  await flushPromises()
  for (const field of screen.findAll('[aria-label="入库数量"]')) await field.setValue('5')
  // Both numbers are totals since the start of the test: the first grows when lines are sent, the
  // second when the client asks.
  const submit = async () => {
    await screen.findAll('button').at(-1)!.trigger('click')
    await flushPromises()
    return [vi.mocked(stockIn).mock.calls.length, ask.mock.calls.length]
  }

  const refusal = { kind: 'refused', ok: false, text: '' } as const
  // The first refusal names P1, the first line; the later ones have no text, so they don't tell
  // which line was refused.
  vi.mocked(stockIn)
    .mockResolvedValue(refusal)
    .mockResolvedValueOnce({ ...refusal, text: 'P1：数量必须大于0' })
  expect(await submit()).toEqual([1, 0])
  // Nothing is in stock if the first line was refused.
  expect(await submit()).toEqual([2, 0])
  // The first line is if the second one was refused, or nobody knows which.
  expect(await submit()).toEqual([2, 1])
  await screen.find('[title="删除"]').trigger('click')
  expect(await submit()).toEqual([3, 1])
  // Nothing of a single refused line is.
  vi.mocked(stockIn).mockRejectedValueOnce(new LostRequest('ware/inProStock', 0))
  expect(await submit()).toEqual([4, 1])
  // A lost request may still have reached the server, so even a single line could be in stock and
  // the client asks.
  expect(await submit()).toEqual([4, 2])
})

// The goods are sent as S, M, L, XL. A refusal of S means that nothing is in stock, one of L that
// S and M are; `Shirt` without a code fits all four lines, so the position of the refused one
// stays open.
test.each([
  ['Shirt (S)：数量必须大于0', undefined],
  ['Shirt (L)：数量必须大于0', '被拒绝产品之前的产品已经入库'],
  ['Shirt：数量必须大于0', '部分产品可能已经入库'],
])('after the refusal "%s", the client says what is in stock of several sizes: %s', async (text, said) => {
  const screen = mount(StockIn, { global: { plugins: [ElementPlus, createPinia()] } })
  for (const productCode of ['S', 'M', 'L', 'XL'])
    screen.findComponent({ name: 'ProductPicker' }).vm.$emit('pick', { id: 1, cname: 'Shirt', productCode })
  await flushPromises()
  for (const field of screen.findAll('[aria-label="入库数量"]')) await field.setValue('5')
  vi.mocked(stockIn).mockResolvedValue({ kind: 'refused', ok: false, text })
  // The spy is shared with the test before. `mockClear` forgets its calls but keeps the cancelling
  // answer.
  ask.mockClear()
  const submit = async () => {
    await screen.findAll('button').at(-1)!.trigger('click')
    await flushPromises()
  }
  await submit()
  await submit()
  expect(ask.mock.calls.map(([question]) => question)).toEqual(said ? [expect.stringContaining(said)] : [])
})

test('bought goods are stored with all their prices, as these are by then', async () => {
  const screen = mount(StockIn, { global: { plugins: [ElementPlus, createPinia()] } })
  const prices: (() => void)[] = []
  const priced = { kind: 'data', ok: true, data: { 1: { Item1: 1, Item2: 1 }, 2: { Item1: 1, Item2: 1 } } } as const
  // Each request for prices stays open until the test calls its function in `prices`, so that the
  // goods can be submitted while one of two answers is still missing.
  vi.mocked(getPurchasePrices).mockImplementation(async () => {
    await new Promise<void>((go) => prices.push(go))
    return priced
  })
  const bought = (id: number, exchangeRate = 1) => ({ id, count: 5, dispatchCount: 0, batchCount: 0, exchangeRate })
  const list = [bought(1, 7), bought(2)] as PurchaseLineRow[]
  vi.mocked(getPurchaseLines).mockResolvedValue({ kind: 'data', ok: true, data: { list, total: 2 } })
  vi.mocked(stockIn).mockReset().mockResolvedValue({ kind: 'done', ok: true })
  await screen.findAll('button')[1].trigger('click')
  const picker = await vi.waitFor(() => screen.getComponent({ name: 'LinePicker' }))
  for (const id of [1, 2]) picker.vm.$emit('pick', bought(id))
  prices.shift()!()
  await flushPromises()
  await screen.findAll('button').at(-1)!.trigger('click')
  expect(stockIn).not.toHaveBeenCalled()
  // This answers later requests at once; the second one from above still waits for its release.
  vi.mocked(getPurchasePrices).mockResolvedValue(priced)
  prices.shift()!()
  await vi.waitFor(() => expect($tmMessage).toHaveBeenCalled())
  expect(stockIn).not.toHaveBeenCalled()
  // The price of a batch is rounded: its purchase order hasn't changed.
  screen.findAllComponents({ name: 'SuggestInput' })[1].vm.$emit('select', { batch: 'CG1', price: 0.999999 })
  await screen.findAll('button').at(-1)!.trigger('click')
  await vi.waitFor(() => expect(stockIn).toHaveBeenCalled())
  expect(vi.mocked(stockIn).mock.calls[0][0].map(({ price }) => price)).toEqual([7, 0.999999])
})
