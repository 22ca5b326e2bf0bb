/*
 * Checks how two yearly product reports name their rows, first while the products of one name
 * share a unit, then after one of them got another. Admin reads in Chinese, finance in English.
 */
import { expect, test } from 'vitest'
import { products } from '../flow/records'
import { useDemoService } from '../useDemoService'

const [admin, finance] = [1, 8]
const { ask } = useDemoService({ english: [finance] })

test('products of one name are added up as far as they are counted in the same unit', async () => {
  const [lantern] = products.by('cname', '竹编灯笼')
  const names = async (user: number, call: string) =>
    (await ask(user, `report/${call}&year=2023&groupid=0`))
      .map(({ productCname }: { productCname: string }) => productCname)
      .filter((name: string) => /^(竹编灯笼|Bamboo Lantern)/.test(name))
      .sort()
  const calls = ['getProductSalebyYear?', 'getProductLirunbyYear?mergename=1']
  for (const call of calls) expect(await names(admin, call)).toEqual(['竹编灯笼'])
  // Without an English unit name, the English report falls back on the Chinese one.
  products.save({ id: lantern.id, unitCname: '捆', unitEname: '' })
  for (const call of calls) {
    expect(await names(admin, call)).toEqual(['竹编灯笼 (个)', '竹编灯笼 (捆)'])
    expect(await names(finance, call)).toEqual(['Bamboo Lantern (PCS)', 'Bamboo Lantern (捆)'])
  }
})
