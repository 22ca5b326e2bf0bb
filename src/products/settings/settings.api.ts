import { $http, queryText } from '@/foundation'
import type { CustomField, ProductGroup, ProductGroupNode } from '../products.types'

export interface Department {
  id: number
  name: string
  child?: Department[] | null
}

export const getGroupsAndDepartments = () =>
  $http.get<{ productGroupTreeList: ProductGroupNode[]; organizationtree: Department[] }>('ProductGroup/beforeInit')
/** With an id it changes that group. */
export const saveGroup = (group: ProductGroup) => $http.post<ProductGroup>('ProductGroup/add', group)
/** Unless it is confirmed, the answer may be a question, and nothing is deleted. */
export const deleteGroup = (id: number, withconfirm: 0 | 1) =>
  $http.do<string>('ProductGroup/del' + queryText({ id, withconfirm }))

export interface UnitEntry {
  id?: number
  cname: string
  ename: string
  remark: string
  updateTime?: string
}

export const getUnits = () => $http.getList<UnitEntry>('product/getUnitDict')
/** With an id it changes that unit. */
export const saveUnit = (unit: UnitEntry) => $http.post<UnitEntry>('product/addUnitDict', unit)
export const deleteUnit = (id: number) => $http.do(`product/delUnitDict?id=${id}`)

export type CustomFieldForm = Omit<CustomField, 'createTime'>
export interface CustomFieldRow extends CustomField {
  groupName: string
}
/** Some services leave out `targetid` and send only `pids`, the ids from the group upwards. */
type SentField = CustomFieldRow & { pids?: string }
const withGroupId = ({ pids = '', ...field }: SentField) => ({
  ...field,
  targetid: field.targetid ?? parseInt(pids),
})

export async function getCustomFields() {
  const reply = await $http.get<{ customfieldList: SentField[] }>('productGroup/getCustomFiledList')
  return { ...reply, data: reply.data?.customfieldList.map(withGroupId) }
}
export const saveCustomField = (field: CustomFieldForm) =>
  $http.post<CustomFieldRow>(`productGroup/${field.id ? 'updateCustomFiled' : 'addCustomFiled'}`, field)
export const deleteCustomField = (field: CustomField) => $http.post('productGroup/delCustomFiled', field)
