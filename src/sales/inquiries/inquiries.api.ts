import { $http, queryText } from '@/foundation'
import type { Page, PageQuery, UploadResult } from '@/foundation/kit'
import { cloneWithNulls, type Numeric } from '@/foundation/util'
import type { Inquiry, InquiryComment, InquiryFile, InquiryLine, InquiryLineRow } from '../sales.types'

export type InquiryForm = Partial<Inquiry> & { anUsername?: string }
/** A line in the editor. A stored line keeps all fields that the service has answered. */
export type LineForm = Partial<Omit<InquiryLineRow, 'count'>> & { count?: Numeric }

interface InquiryStart {
  /** The colleagues who can be asked for prices. */
  buyerlist: { id: number; cname: string }[]
  lastUserid?: number
}
export const getInquiryStart = () => $http.get<InquiryStart>('inquiry/beforeAddInit')

export interface InquiryDetail {
  inquiry: InquiryForm
  productlist: LineForm[]
  attachmentlist: UploadResult[]
}
/** A price inquiry to the buyers, with its lines and files. */
export const getInquiry = (id: number) => $http.get<InquiryDetail>('inquiry/getInquiryDetail' + queryText({ id }))

/** Adds the fields by which the service knows the files of inquiries. */
const attachment = (file: UploadResult) => ({ status: 'success', type: '附件', ...file })

/** Stores a price inquiry to the buyers, with its lines and files. */
export const saveInquiry = (form: InquiryForm, list: LineForm[], files: UploadResult[]) =>
  $http.post(`inquiry/${form.id ? 'edit' : 'add'}Inquiry`, { form, list, attachmentlist: files.map(attachment) })

export interface InquiryQuery extends PageQuery {
  keyword: string
  inquiryCode: string
  reply: 'yes' | 'no' | ''
  anUserid: number | ''
  productid?: number
  /**
   * 1 and 2: asked by the user, without and with an answer. 3 and 4: to be answered by the user, without and with one.
   */
  type: '1' | '2' | '3' | '4' | ''
}
export const getInquiryLines = (query: InquiryQuery) =>
  $http.ask<Page<InquiryLineRow>>('Inquiry/getInquiryProductList', query)
export const getBuyers = () => $http.getList<{ id: number; cname: string }>('user/getUsersbyRole?code=7')

/**
 * `data`: the whole line. `overrideproduct`: the answer also replaces the product's own price, validity and VAT rate.
 */
export const reply = (data: InquiryLine, overrideproduct: 'yes' | 'no') =>
  $http.post<InquiryLineRow>('inquiry/replyInquiryProduct', { data: cloneWithNulls(data), overrideproduct })

export type Comment = Required<InquiryComment> & { userName: string }
export const getComments = (line: number) =>
  $http.getList<Comment>('Inquiry/getInquiryComment' + queryText({ id: line }))
/** The message's files are added to those of the whole inquiry. */
export const addComment = ({ id, inquiryid }: InquiryLineRow, content: string, files: UploadResult[]) =>
  $http.post<Comment>('Inquiry/addInquiryComment2', {
    q: { content, inquiryid: id },
    atthlist: files.map((file) => ({ ...attachment(file), source_id: inquiryid })),
  })

export type StoredInquiryFile = Required<InquiryFile>
export const getFiles = (inquiryid: number) =>
  $http.getList<StoredInquiryFile>('inquiry/getAttmentList' + queryText({ inquiryid }))
export const addFile = (source_id: number, file: UploadResult) =>
  $http.post<StoredInquiryFile>('inquiry/addAtth', { ...attachment(file), source_id })
export const removeFile = (id: number) => $http.do('inquiry/delAtth' + queryText({ id }))

export interface InquiryStat {
  userName: string
  inquiryCount: number
  offerCount: number
  unofferCount: number
  /** In seconds. */
  averageReplyTime: number
}
export const getInquiryStat = (year: number) => $http.askList<InquiryStat>('inquiry/inquiryStat', { year })
