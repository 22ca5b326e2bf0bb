/*
 * Serves what the product form and the product page need, and adds or removes a product's units
 * and discounts. The detail action puts its answer together from named parts that the client asks
 * for, while the changing actions check the right to manage products before they touch a row.
 */
import { actions, data, done } from '../actions'
import { chinaCities } from '../customers/cities'
import { productRow, unitsOf } from '../flow/goods'
import { productDiscounts, productUnits } from '../flow/records'
import { currencyList, units } from '../flow/terms'
import { worded } from '../wording'
import { customFieldsOf } from './customFields'
import { partsOf } from './kits'
import { addDiscount, addUnit, checkUnits, productOf } from './save'

actions({
  'product/beforeAddInit': () =>
    data({ unitlist: units.rows, currencylist: currencyList(), areaCascader: worded(chinaCities) }),

  'product/:id/detail'({ id, args, user }) {
    const product = productOf(id)
    // The parts are functions, so only those asked for are worked out.
    const parts: Record<string, () => object> = {
      main: () => ({ product: productRow(product, user) }),
      discount: () => ({ discountlist: productDiscounts.by('productid', id) }),
      unit: () => ({ unitlist: productUnits.by('productid', id) }),
      customfield: () => ({ customfields: customFieldsOf(product.product_group_id, id) }),
      bom: () => ({ bomlist: partsOf(product, user) }),
    }
    // With "main,unit" the answer holds product and unitlist. An unknown name yields undefined,
    // which Object.assign ignores.
    const requested = String(args.include ?? 'main').split(',')
    return data(Object.assign({}, ...requested.map((part) => parts[part]?.())))
  },

  'product/addProductUnit'({ args, need }) {
    need('manageProducts')
    const product = productOf(args.productid)
    // The new name is checked together with the names the product already has, before the unit is
    // stored.
    checkUnits([...unitsOf(product).map(({ cname }) => cname), String(args.cname ?? '')])
    return data(addUnit(product.id, args))
  },
  'product/delProductUnit'({ id, need }) {
    need('manageProducts')
    productUnits.remove(id)
    return done()
  },
  'product/addDiscount'({ args, need }) {
    need('manageProducts')
    return data(addDiscount(productOf(args.productid).id, args))
  },
  'product/removeDiscount'({ id, need }) {
    need('manageProducts')
    productDiscounts.remove(id)
    return done()
  },
})
