import { $http } from '@/foundation'
import type { AnalysisRecord, AnalysisSegment, GenerateTask } from '../devletters.types'

export interface Analysis {
  message: AnalysisSegment[]
  /** The mail with the variables' names in it. */
  template: string
}

export interface GenerationRequest {
  variableItems: AnalysisSegment[]
  product: string
  mailTheme: string
  raw: string
  template: string
}

export interface RecordPage<Row> {
  data: Row[]
  /** The number of records on all pages. */
  size: number
}

export const analyseMail = (mail: { content: string; theme: string }) =>
  $http.post<{ analysis: Analysis; product: string }>('AiEmail/analysisTask', mail, { timeout: 0 })
/** Starts a task; answers a text for the user at once. */
export const generateTemplate = (request: GenerationRequest) =>
  $http.post<string>('AiEmail/generatingTask', request, { timeout: 0, lost: '提交生成出错' })
export const getRunningTasks = () => $http.getList<GenerateTask>('AiEmail/getRunningTask')
/** Stops a task; answers a text for the user. */
export const stopTask = (taskUUID: string) => $http.do<string>(`AiEmail/stopGenerateTask?taskUId=${taskUUID}`)

export const getAnalyses = (page: number) =>
  $http.get<RecordPage<AnalysisRecord>>(`AiEmail/getResultRecords?page=${page}`)
export const getGenerations = (page: number) =>
  $http.get<RecordPage<GenerateTask>>(`AiEmail/getGenerateRecords?page=${page}`)
export const deleteAnalysis = (id: number) => $http.do(`AiEmail/deleteAnalysisRecord?id=${id}`)
export const deleteGeneration = (id: number) => $http.do(`AiEmail/deleteGenerateRecord?id=${id}`)
