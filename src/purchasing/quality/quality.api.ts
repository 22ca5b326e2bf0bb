import { $http, roleCodes } from '@/foundation'
import { getUsersWith, type PageQuery, type UploadResult } from '@/foundation/kit'
import type { ArrivalRow } from '../purchasing.types'

/** "" stands for any. */
export interface ArrivalQuery extends PageQuery {
  code?: string
  deliveryNoticeCode?: string
  purchaseCode?: string
  qualityRequired: string
  hasQualityCheckProductid: string
  qualityCheckState: string
}

/** A file of the report; a new one may go to the notes of the sales orders too. */
export type ReportFile = UploadResult & { id?: number; share2order?: boolean }
/** An inspected line; the result stands open at first. */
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
