import { $http } from '@/foundation'
import type { Numeric } from '@/foundation/util'
import type { DocTemplate, Head } from '@/settings'

/** Named as the templates name them; what no screen shows passes through. */
export type CustomsFields = Record<string, Numeric>

export interface CustomsData {
  data: CustomsFields
  productList: CustomsFields[]
  /** The shipment has changed since it was saved: what follows from that is prepared anew. */
  outdated?: boolean
}
/** As it was saved, else as order, products and customer say. */
export const getCustomsData = (waybillId: number) =>
  $http.get<CustomsData>(`waybill/getClearanceProduct?id=${waybillId}`)
/** The products by supplier, once they have been dispatched. */
export const getSplitProducts = (id: Numeric) => $http.getList<CustomsFields>(`waybill/getClearanceProduct3?id=${id}`)
export const saveCustomsData = (data: CustomsFields, productlist: CustomsFields[]) =>
  $http.post('waybill/saveClearanceInfo', { data, productlist })
/** The documents stand among the shipment's notes then. */
export const makeDocuments = (content: {
  data: CustomsFields
  productlist: CustomsFields[]
  templist: DocTemplate[]
  head: Head
}) => $http.ask('waybill/exportClearanceInfo', content)
