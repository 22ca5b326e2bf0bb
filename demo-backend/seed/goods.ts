import { offerStates } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { moveStock, takeBack } from '../flow/moves'
import { dispatchProducts, products, returnGoods, returnProducts } from '../flow/records'
import { daysAgo } from '../time'
import { addOrder, addWaybill, linesOf, unix } from './documents'

const [sales, merchandiser] = [3, 5]

/** Costs, batches, returns and customs data in states that `seedFlow` doesn't give. */
export function seedGoods() {
  const company_id = companies.filter(({ user_id, isOpen }) => user_id === sales && !isOpen)[4].id
  const orderFields = { company_id, gmt_create: daysAgo(8, '09:40') }

  // An order of a merchandiser, who has to confirm its costs himself.
  const costs = [{ salemoney: 260, saleremark: '含内陆拖车费' }]
  const ownOrder = {
    ...orderFields,
    gmt_create: daysAgo(0, '00:05'),
    user_id: merchandiser,
    approve_state: offerStates.costsWait,
  }
  addOrder('own costs', ownOrder, [{ product_id: 3, amount: 240 }], costs)

  const returned = { productid: 4, batch: 'ZH-2', batchdesc: '展会退回，外箱有磨损', price: 96, vatrate: 13 }
  moveStock(returned, 36, { shelfNum: 'B-07', user_id: merchandiser, createTime: unix(daysAgo(12)) })

  const [line, other] = dispatchProducts.filter(({ warebatchid }) => !!warebatchid).slice(-2)
  const back = { code: 'TH-0412', createTime: daysAgo(2, '14:05'), remark: '客户拒收破损品', user_id: merchandiser }
  const { id: returngoodsid } = returnGoods.add(back)
  for (const { id } of [line, other]) {
    takeBack(dispatchProducts.get(id)!, 2, { id: merchandiser })
    returnProducts.add({ returngoodsid, dispatchProductid: id, count: 2, reason: '外箱受潮' })
  }

  // Two shipments: one with products that have the same name for customs, one with a product that has none yet.
  const unnamed = products.rows.at(-1)!
  products.save({ id: unnamed.id, clearanceName: '' })
  for (const [key, product] of Object.entries({
    alike: { product_id: 1, price: 6.2 },
    unnamed: { product_id: unnamed.id },
  })) {
    const order = addOrder(key, orderFields, [
      { product_id: 1, amount: 400 },
      { ...product, amount: 150 },
    ])
    addWaybill(key, { created: daysAgo(3, '16:10') }, linesOf(order).map((line) => ({ line }))) // prettier-ignore
  }
}
