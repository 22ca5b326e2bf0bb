// @vitest-environment happy-dom
import { openScreen, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getWaybillDetail, getWaybills } from '../shipping.api'
import { transferWaybills } from './list.api'

useOwnService()

test('a shipment or its order is given to another salesperson: nobody else of it changes', async () => {
  await openScreen({ render: () => null })
  // Reads the first three shipments anew on each call, with the name of the creator and that of
  // the order's salesperson, so that both transfers can be compared with the state before.
  const people = async () => {
    const { data } = await getWaybills({ index: 1, size: 3 })
    const details = await Promise.all(data!.list.map(({ id }) => getWaybillDetail(id)))
    return details.map(({ data }) => ({
      id: data!.waybill.id,
      of: [data!.waybill.userName, data!.waybill.offerUserName],
    }))
  }
  const [{ id, of }, ...others] = await people()
  const [admin, manager] = [1, 2]
  // The id is that of the shipment, even though its order changes hands. Only the second name may
  // differ afterwards, and the next transfer changes only the first.
  await transferWaybills('order', [id], admin)
  expect(await people()).toEqual([{ id, of: [of[0], '沈嘉禾'] }, ...others])
  await transferWaybills('waybill', [id], manager)
  expect(await people()).toEqual([{ id, of: ['陆文博', '沈嘉禾'] }, ...others])
})
