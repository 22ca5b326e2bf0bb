/*
 * Reads, saves and deletes notices and their files through `$http`.
 */
import { $http } from '@/foundation'
import type { Page, PageQuery, StoredFile } from '@/foundation/kit'

export interface NoticeFile extends StoredFile {
  /**
   * Required here, unlike in `Notice`, because `deleteNoticeFile` needs it.
   */
  id: number
}

export interface Notice {
  /**
   * Optional, so a caller must make sure that it is there before `deleteNotice`.
   */
  id?: number
  title: string
  content: string
  // Set by the service.
  user_name?: string
  gmt_create?: string
  filelist?: NoticeFile[]
  /** 2: the user may change the notice. */
  type?: number
}

export interface NoticeQuery extends PageQuery {
  keyword: string
  date: string | null
  userid: number | null
}

export const getNotices = (query: NoticeQuery) => $http.ask<Page<Notice>>('notice/getlist', query)
/**
 * The files go beside the notice as `StoredFile`, so they need no `id` yet.
 */
export const saveNotice = (notice: Notice, filelist: StoredFile[]) =>
  $http.post<Notice>('notice/addNotice', { notice, filelist })
export const deleteNotice = (id: number) => $http.do(`notice/delNotice?id=${id}`)
export const deleteNoticeFile = (id: number) => $http.do(`notice/delNoticeFile?id=${id}`)
