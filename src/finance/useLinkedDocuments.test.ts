// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { useLines } from '@/foundation/kit'
import { getOffers, type OfferRow } from '@/sales'
import { getWaybills, type WaybillRow } from '@/shipping'
import { useLinkedDocuments, type LinkedDocument } from './useLinkedDocuments'

vi.mock('@/sales', () => ({ getOffers: vi.fn() }))
vi.mock('@/shipping', () => ({ getWaybills: vi.fn() }))
/**
 * Wraps rows as a successful page; the `as const` parts keep the literal types that the reply type
 * asks for.
 */
const page = <Row>(list: Row[]) => ({ kind: 'data' as const, ok: true as const, data: { list, total: list.length } })

test('counterparts join what stands there when they arrive, and bring nothing themselves', async () => {
  // The order and the first shipment share id 1 on purpose: a row is a duplicate only if its type
  // matches too.
  const [order, first, second] = [{ id: 1 } as OfferRow, { id: 1 } as WaybillRow, { id: 2 } as WaybillRow]
  vi.mocked(getWaybills).mockResolvedValue(page([first, second]))
  vi.mocked(getOffers).mockResolvedValue(page([order]))
  const lines = useLines<LinkedDocument>()
  const { pickOrder, pickWaybill } = useLinkedDocuments({
    lines,
    order: ({ id }) => ({ targetid: id, targetType: '订单' }),
    waybill: ({ id }) => ({ targetid: id, targetType: '出运单' }),
  })
  // Both answers are still under way when the second document is picked.
  expect([pickOrder(order), pickWaybill(second), pickOrder(order)]).toEqual([true, true, false])
  await flushPromises()
  // The two picked rows come first, as they are added at once. The order's answer then adds only
  // shipment 1, because shipment 2 is there already, and the shipment's answer adds nothing,
  // because order 1 is.
  expect(lines.rows.map(({ targetid, targetType }) => `${targetType}${targetid}`)).toEqual([
    '订单1',
    '出运单2',
    '出运单1',
  ])
  // One request each: the repeated pick adds no row and so asks for nothing, and shipment 1, which
  // came as a counterpart, doesn't look for its own orders.
  expect([getWaybills, getOffers].map((call) => vi.mocked(call).mock.calls.length)).toEqual([1, 1])
})

test('counterparts of a document that is gone when they arrive stay away', async () => {
  vi.mocked(getWaybills).mockResolvedValue(page([{ id: 1 } as WaybillRow]))
  const lines = useLines<LinkedDocument>()
  const { pickOrder } = useLinkedDocuments({
    lines,
    order: ({ id }) => ({ targetid: id, targetType: '订单' }),
    waybill: ({ id }) => ({ targetid: id, targetType: '出运单' }),
  })
  // The order's row is there as soon as this returns, while its shipments are still being read.
  pickOrder({ id: 1 } as OfferRow)
  // Removes that row before the answer arrives, so the shipment has no picked document left to
  // join.
  lines.rows = []
  await flushPromises()
  expect(lines.rows).toEqual([])
})
