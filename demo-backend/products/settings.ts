/*
 * Registers the actions that read, save and delete product groups, units and custom fields. Groups
 * are stored flat, each with the `parentid` of the one above, and `groupNodes` builds the nested
 * tree anew for each answer, starting from parent 0. The saving and deleting actions call `need`
 * before they touch a record.
 */
import type { CustomField, ProductGroupNode } from '../../src/products/products.types'
import { actions, data, done, refuse } from '../actions'
import { existingId, parseForm } from '../flow/forms'
import { groupsBelow } from '../flow/goods'
import { customFields, customFieldValues, productGroups, products } from '../flow/records'
import { units } from '../flow/terms'
import { departmentNodes } from '../organisation'
import { textIn } from '../texts'
import { now } from '../time'

/** `productCount` leaves out products off the shelf, as the product list does. */
const groupNodes = (parentid: number, above: number[] = []): ProductGroupNode[] =>
  productGroups.by('parentid', parentid).map(({ parentid: _, ...group }) => {
    // The ids from this group up to the top: group 7 within top-level group 3 gets `pids` "7,3".
    // Each level hands its path down to its children.
    const path = [group.id, ...above]
    const groupProducts = groupsBelow(group.id).flatMap((id) => products.by('product_group_id', id))
    const productCount = groupProducts.filter(({ is_del }) => !is_del).length
    return { ...group, pids: path.join(','), productCount, children: groupNodes(group.id, path) }
  })

const fieldRow = (field: (typeof customFields.rows)[number]) => ({
  ...field,
  groupName: productGroups.get(field.targetid)?.name ?? '',
})

const emptyField: Omit<CustomField, 'id' | 'createTime'> = {
  name: '',
  type: '文本框',
  value: '',
  alterValue: '',
  available: 0,
  onlyread: 0,
  required: 0,
  targetid: 0,
  targetType: '产品',
}
function saveField(args: { id?: unknown }) {
  const id = existingId(customFields, args.id)
  const field = parseForm(emptyField, args)
  if (!field.name.trim()) refuse('名称不能为空')
  if (!productGroups.get(field.targetid)) refuse('请选择一个产品组')
  // The order of the spreads matters: a stored field keeps its own `createTime` instead of the new
  // one, and the form then replaces the stored contents.
  return fieldRow(customFields.save({ createTime: now(), ...customFields.get(id), ...field, id }))
}

actions({
  'productGroup/getTree': () => data(groupNodes(0)),
  'productGroup/beforeInit': () => data({ productGroupTreeList: groupNodes(0), organizationtree: departmentNodes(0) }),

  'productGroup/add'({ args, need }) {
    need('manageProducts', 'administer')
    const id = existingId(productGroups, args.id)
    const group = parseForm({ name: '', key_words: '', parentid: 0, depidlist: [] as number[] }, args)
    if (!group.name) refuse('请输入名称')
    existingId(productGroups, group.parentid)
    // Such a loop would cut the groups off from parent 0. If group 3 has the child 7 and moves
    // below it, `groupNodes(0)` reaches neither.
    if (id && groupsBelow(id).includes(group.parentid)) refuse('产品组不能放在自己或其子产品组之下')
    return data(productGroups.save({ ...group, id }))
  },

  'productGroup/del'({ id, args, need, language }) {
    need('manageProducts', 'administer')
    const { parentid } = productGroups.get(id) ?? refuse('该记录不存在或已被删除')
    const [subgroups, groupProducts] = [productGroups.by('parentid', id), products.by('product_group_id', id)]
    // Without `withconfirm`, or with 0, the answer is the question and nothing changes. A group
    // with neither subgroups nor products goes at once.
    if ((subgroups.length || groupProducts.length) && !Number(args.withconfirm)) {
      const question = '此产品组有{}个产品和{}个子产品组，删除后它们上移一级，确定要删除吗？'
      return data(textIn(language, question, groupProducts.length, subgroups.length))
    }
    // Subgroups, products and custom fields move up before the group is removed, so none of them
    // keeps the id of a deleted group. Deeper subgroups stay below their own parents.
    for (const group of subgroups) productGroups.save({ id: group.id, parentid })
    for (const product of groupProducts) products.save({ id: product.id, product_group_id: parentid })
    for (const field of customFields.by('targetid', id)) customFields.save({ id: field.id, targetid: parentid })
    productGroups.remove(id)
    return done()
  },

  'product/getUnitDict': () => data(units.rows),
  'product/addUnitDict'({ args, need }) {
    need('manageProducts', 'administer')
    const unit = parseForm({ cname: '', ename: '', remark: '' }, args)
    if (!unit.cname) refuse('请输入名称')
    return data(units.save({ ...unit, id: existingId(units, args.id), updateTime: now() }))
  },
  'product/delUnitDict'({ id, need }) {
    need('manageProducts', 'administer')
    units.remove(id)
    return done()
  },

  'productGroup/getCustomFiledList': () =>
    data({ customfieldList: customFields.rows.map(fieldRow), groupTree: groupNodes(0) }),
  'productGroup/addCustomFiled'({ args, need }) {
    need('manageProducts', 'administer')
    // Without the sent `id`, adding can't overwrite a stored field.
    return data(saveField({ ...args, id: undefined }))
  },
  'productGroup/updateCustomFiled'({ args, need }) {
    need('manageProducts', 'administer')
    return data(saveField(args))
  },
  'productGroup/delCustomFiled'({ id, need }) {
    need('manageProducts', 'administer')
    // The values hang on the field's id, so they go with it.
    customFieldValues.remove(customFieldValues.by('customFieldid', id).map((value) => value.id))
    customFields.remove(id)
    return done()
  },
})
