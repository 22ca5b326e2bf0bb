import { $http, roleCodes } from '@/foundation'
import { getUsersWith, type PageQuery, type UploadResult } from '@/foundation/kit'
import type { ArrivalRow } from '../purchasing.types'

/** Conditions for lines of arrival notices; "" doesn't filter. */
export interface ArrivalQuery extends PageQuery {
  code?: string
  deliveryNoticeCode?: string
  purchaseCode?: string
  qualityRequired: string
  hasQualityCheckProductid: string
  qualityCheckState: string
}

/** A file of an inspection. `share2order`: a new file is also copied to the notes of the sales orders. */
export type ReportFile = UploadResult & { id?: number; share2order?: boolean }
/** A line of an inspection. `state` is missing until the inspector has chosen a result. */
export type CheckedLine = Partial<Omit<ArrivalRow, 'state'>> &
  Pick<ArrivalRow, 'deliverynoticeproductid' | 'productCname' | 'qualityRequired' | 'count' | 'remark'> & {
    state?: 0 | 1
  }

export interface QualityCheck {
  data: { id: number; code: string; remark: string }
  productlist: CheckedLine[]
  filelist: ReportFile[]
}
export const saveCheck = (check: QualityCheck) => $http.post('purchase/addQualityCheck', check)
export const deleteResults = (productlist: ArrivalRow[]) => $http.post('purchase/delQualityCheck', { productlist })

export const getInspectors = () => getUsersWith({ includeRoles: `${roleCodes.inspector}` })
export const appointInspector = (rows: ArrivalRow[], targetid: number) =>
  $http.post('purchase/AppointInspector', {
    deliverynoticeproductidlist: rows.map(({ deliverynoticeproductid }) => deliverynoticeproductid),
    targetid,
  })
