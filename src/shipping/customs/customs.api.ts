import { $http } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { DocTemplate, Letterhead } from '@/settings'

/**
 * Fields by the names in the document templates. Fields that no screen shows are sent back unchanged. `报关单位换算关系` is the
 * size of the declared unit by which `报关数量` was calculated.
 */
export type CustomsFields = Record<string, Numeric>

export interface CustomsData {
  data: CustomsFields
  productList: CustomsFields[]
  /** The shipment has changed since the data was saved, and the service has updated the data. */
  outdated?: boolean
  /** The company header of the shipment's orders; if they have several, that of the first order. */
  headid?: number
}
/** The saved data; without it, data from the order, the products and the customer. */
export const getCustomsData = (waybillId: number) =>
  $http.get<CustomsData>(`waybill/getClearanceProduct?id=${waybillId}`)
/** The dispatched products, split by supplier. */
export const getSplitProducts = (id: Numeric) => $http.getList<CustomsFields>(`waybill/getClearanceProduct3?id=${id}`)
export const saveCustomsData = (data: CustomsFields, productlist: CustomsFields[]) =>
  $http.post('waybill/saveClearanceInfo', { data, productlist })
/** Makes documents and adds them to the shipment's notes. */
export const makeDocuments = (content: {
  data: CustomsFields
  productlist: CustomsFields[]
  templist: DocTemplate[]
  head: Letterhead
}) => $http.ask('waybill/exportClearanceInfo', content)
