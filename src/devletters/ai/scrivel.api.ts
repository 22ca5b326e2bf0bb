import { $http } from '@/foundation'
import type { LetterContent, WrittenLetter } from '../devletters.types'

/** A variable or, within it, one of its wordings. */
export interface VariableNode {
  id: number
  label: string
  children?: VariableNode[]
  /** How a wording reads once it is chosen; it may hold a picture. */
  chooseLabel?: string
  /** Of one with a picture: its address, and what it is called. */
  image?: string
  tag?: string
}

export interface MailBrief {
  /** From 0 to 1: how freely it is written, and how strictly words are chosen. */
  temperature: number
  topP: number
  useHtml: boolean
  language: '中文' | '英文'
  textLength: number
  /** One a line. */
  variables: string
}

export const getVariablesTree = () => $http.getList<VariableNode>('AiEmail/getVariablesTree')
export const writeMail = (brief: MailBrief) =>
  $http.ask<WrittenLetter>('AiEmail/generateEmailWithVariables', brief, { timeout: 0 })
/** Answers the subject's id. */
export const saveWrittenSubject = (subject: string) =>
  $http.post<number>('AiEmail/saveTemplateSubject', { subject }, { lost: '保存标题出错' })
/** Own ones, and those of the templates that colleagues share. */
export const getTemplateSubjects = () =>
  $http.get<Pick<LetterContent, 'subjectlist'>>('emailTemplate/beforeTemplateInit')
