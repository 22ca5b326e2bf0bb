import { $http } from '@/foundation'
import type { LetterContent, WrittenLetter } from '../devletters.types'

/** A variable or, within it, one of its wordings. */
export interface VariableNode {
  id: number
  label: string
  children?: VariableNode[]
  /** The text of a wording once it is chosen; may contain a picture. */
  chooseLabel?: string
  /** The picture's address, for a wording with a picture. */
  image?: string
  /** The picture's name. */
  tag?: string
}

export interface MailBrief {
  /** From 0 to 1: how freely the text is written. */
  temperature: number
  /** From 0 to 1: how strictly words are chosen. */
  topP: number
  useHtml: boolean
  language: '中文' | '英文'
  textLength: number
  /** The chosen wordings, one a line. */
  variables: string
}

export const getVariablesTree = () => $http.getList<VariableNode>('AiEmail/getVariablesTree')
export const writeMail = (brief: MailBrief) =>
  $http.ask<WrittenLetter>('AiEmail/generateEmailWithVariables', brief, { timeout: 0 })
/** Stores a subject; answers its id. */
export const saveWrittenSubject = (subject: string) =>
  $http.post<number>('AiEmail/saveTemplateSubject', { subject }, { lost: '保存标题出错' })
/** The subjects of the user and of the templates that colleagues share. */
export const getTemplateSubjects = () =>
  $http.get<Pick<LetterContent, 'subjectlist'>>('emailTemplate/beforeTemplateInit')
