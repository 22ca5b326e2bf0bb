import type { CustomFieldValue } from '../../src/products/products.types'
import { actions, data, done } from '../actions'
import { customFields, customFieldValues, productGroups } from '../flow/records'
import { productOf, saveCustomValue } from './save'

/** The ids of the group and of all groups above it. */
const groupsAbove = (id: number): number[] => {
  const group = productGroups.get(id)
  return group ? [id, ...groupsAbove(group.parentid)] : []
}

/** A group's custom fields, with the product's values or else their default values. */
export function customFieldsOf(groupId: number, productid?: number): CustomFieldValue[] {
  const groups = groupsAbove(groupId)
  const values = productid ? customFieldValues.by('productid', productid) : []
  return customFields
    .filter(({ targetid, available }) => groups.includes(targetid) && !!available)
    .map(({ id, name, type, alterValue, onlyread, required, value }) => ({
      customFieldid: id,
      productid,
      name,
      type,
      alterValue,
      onlyread,
      required,
      value: values.find(({ customFieldid }) => customFieldid === id)?.value ?? value,
    }))
}

actions({
  'product/getGroupCustomFieldList': ({ args }) => data(customFieldsOf(Number(args.group_id))),
  'product/getProductCustomFieldList'({ id }) {
    return data(customFieldsOf(productOf(id).product_group_id, id))
  },
  'productGroup/updateCustomFiledValue'({ args, need }) {
    const { id, is_del } = productOf(args.productid)
    const hasValue = customFieldValues
      .by('productid', id)
      .some((field) => field.customFieldid === Number(args.customFieldid))
    // Salespeople may add products off the shelf, and their custom values are saved right after the product.
    if (!is_del || hasValue) need('manageProducts')
    saveCustomValue(args, id)
    return done()
  },
})
