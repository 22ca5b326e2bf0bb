import { $http } from '@/foundation'
import type { Page, PageQuery, UploadResult } from '@/foundation/kit'

export const projectTypes = ['样品', '拜访', '询盘', '其他']

/** The fields of a project that users edit. */
export interface ProjectForm {
  id?: number
  name: string
  /** "样品", "拜访", "询盘" or "其他". */
  type: string
  /** 1 not begun, 2 under way, 3 finished, 4 paused, 5 cancelled. */
  state?: number
  preFinishDate: string
  desc: string
  filelist: UploadResult[]
  /** The members. */
  pitchuselist: number[]
}
export const newProject = (): ProjectForm => ({
  name: '',
  type: '',
  preFinishDate: '',
  desc: '',
  filelist: [],
  pitchuselist: [],
})

/** A note on the progress of a project. */
export interface Progress {
  id: number
  projectid: number
  content: string
  filelist: UploadResult[]
  userName: string
  createTime: string
}
export type NewProgress = Pick<Progress, 'content' | 'filelist'>

export interface Project extends ProjectForm {
  id: number
  code: string
  userName: string
  createTime: string
  lastProgress?: Progress
}

export interface ProjectDetail {
  detail: Project & { pitchuseHeadimgList: { id: number; name: string; headimg: string }[] }
  progresslist: Progress[]
}

export interface ProjectQuery extends PageQuery {
  keyword: string
  state?: number | ''
  type?: string
  startDate?: string | null
  endDate?: string | null
  /** 1: created by the user. */
  isCreater?: 0 | 1
  /** 1: the user is a member. */
  isPitchin?: 0 | 1
  /** The sorted field: `createTime`, with `order` as the direction. Empty: the newest come first. */
  prop?: string
  order?: 'ascending' | 'descending' | null
}

export const getProjects = (query: ProjectQuery) => $http.ask<Page<Project>>('project/list', query)
export const getProject = (id: number) => $http.ask<ProjectDetail>('project/detail', { id })
export const saveProject = (project: ProjectForm) => $http.post('project/add', project)
export const addProgress = (projectid: number, content: string, filelist: UploadResult[]) =>
  $http.post('project/addProgress', { projectid, content, filelist })
