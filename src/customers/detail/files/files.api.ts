import { $http } from '@/foundation'
import type { StoredFile, UploadResult } from '@/foundation/kit'

/** A note of a customer with at most one file. */
export interface CompanyComment {
  id: number
  content: string
  file?: UploadResult | null
  gmt_create: string
}

interface CommentBody {
  companyid: number
  content: string
  filelist: UploadResult[]
}

export const getComments = (id: number) => $http.getList<CompanyComment>(`CompanyComment/gets?company_id=${id}`)
/** Makes a record of each file. */
export const addComments = (body: CommentBody) => $http.post<CompanyComment[]>('CompanyComment/add2', body)
export const editComment = (body: CommentBody & { id: number }) =>
  $http.post<CompanyComment>('CompanyComment/add', body)
export const deleteComment = (id: number) => $http.post(`CompanyComment/del?id=${id}`)

/** Files of the mails that were exchanged with the customer. */
export const getMailFiles = (id: number) => $http.askList<StoredFile & { id: number }>('email/getCompanyAtth', { id })
