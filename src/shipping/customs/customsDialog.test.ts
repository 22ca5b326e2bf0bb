// @vitest-environment happy-dom
import { choose, openScreen, press, useOwnService } from '@build/openScreen'
import { expect, test } from 'vitest'
import { getConsignees } from '@/customers'
import { saveConsignee } from '@/customers/detail/addresses/consignees.api'
import { getWaybills } from '../shipping.api'
import { getCustomsData } from './customs.api'
import CustomsDialog from './CustomsDialog.vue'

useOwnService()

test('goods go to the customer himself although another address is kept of him, and the papers remember it', async () => {
  await openScreen({ render: () => null })
  const [{ id, companyName }] = (await getWaybills({ index: 1, size: 1 })).data!.list
  const receiver = async () => (await getCustomsData(id)).data!.data
  const [kept] = (await getConsignees(Number((await receiver()).companyid))).data!
  await saveConsignee({ ...kept, consignee: 'Harbour Depot', address: 'Pier 4' })

  const open = () => openScreen(CustomsDialog, { props: { waybillId: id } })
  await open()
  await choose('收货人', companyName)
  await press('保存')
  const { 收货地址, 客户地址 } = await receiver()
  expect(收货地址).toContain(客户地址)
  await open()
  await press('保存')
  expect(await receiver()).toMatchObject({ 收货人: companyName, 收货地址 })
})
