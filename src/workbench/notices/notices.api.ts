import { $http } from '@/foundation'
import type { Page, PageQuery } from '@/foundation/kit'

export interface NoticeFile {
  id: number
  name: string
  url: string
  size: number
}

export interface Notice {
  id?: number
  title: string
  content: string
  user_name: string
  gmt_create: string
  filelist: NoticeFile[]
  /** 2: the reader may change it. */
  type: number
}

export interface NoticeQuery extends PageQuery {
  keyword: string
  date: string | null
  userid: number | null
}

export const getNotices = (query: NoticeQuery) => $http.post<Page<Notice>>('notice/getlist', query)
export const saveNotice = (notice: Partial<Notice>, filelist: Omit<NoticeFile, 'id'>[]) =>
  $http.post<Notice>('notice/addNotice', { notice, filelist })
export const deleteNotice = (id: number) => $http.get(`notice/delNotice?id=${id}`)
export const deleteNoticeFile = (id: number) => $http.get(`notice/delNoticeFile?id=${id}`)
