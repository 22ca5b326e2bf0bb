import { $http, currentUser, queryText } from '@/foundation'
import type {
  EmailSubject,
  EmailTemplate,
  LetterContent,
  Variate,
  VariateValue,
  WrittenLetter,
} from './devletters.types'

export const getSubjects = () => $http.getList<EmailSubject>('emailTemplate/getEmailTitleList')
/** Changes a subject; without an id, or with 0, adds one. */
export const saveSubject = (subject: Partial<EmailSubject>) =>
  $http.post<EmailSubject>('emailTemplate/postEmailSubject', subject)
export const deleteSubject = (id: number) => $http.do(`emailTemplate/delSubject?id=${id}`)

/** Subjects, templates and variables at once; `varnamelist` may come without values. */
export const getLetterContent = () => $http.get<LetterContent>('emailTemplate/beforeTemplateInit2')
/** The user's own templates and those that colleagues share. */
export const getTemplates = (keyword?: string) =>
  $http.askList<EmailTemplate>('emailTemplate/getEmailTemplateList', { keyword })
/** Whether the user owns a template: only its owner can change it. */
export const isOwn = ({ user_id }: EmailTemplate) => Number(user_id) === Number(currentUser().id)
/** `id` 0: a new one. */
export const saveTemplate = (template: Omit<EmailTemplate, 'user_id'>, lost?: string) =>
  $http.post<EmailTemplate>('emailTemplate/postEmailTemplate', template, { lost })
export const deleteTemplate = (id: number) => $http.post('emailTemplate/delTemplate', { id })
/** Copies a colleague's template, with its subjects and variables, for the user. */
export const copyTemplate = (id: number) => $http.post('emailTemplate/EmailTemplateSaveMine', { id })

/** Fills in the variables of `user_id`, not those of the customer. */
export const fillVariables = (content: string, user_id?: number) =>
  $http.ask<string>('emailTemplate/replaceSelfVariate2', { content, user_id })
/** An example of a letter made of the template. */
export const previewTemplate = (id: number) =>
  $http.get<WrittenLetter>('email/getPreviewEmail' + queryText({ id, rv: 1 }))

export const getVariables = () => $http.getList<Variate>('emailTemplate/getVariateList')
export const addVariable = (name: string) => $http.post<Variate>('emailTemplate/addVarName', { name })
export const renameVariable = (id: number, name: string) => $http.post('emailTemplate/editVarName', { id, name })
/** Deletes a variable with all its values. */
export const deleteVariable = (variable: Variate) => $http.post('emailTemplate/delVarName', variable)
/** `id` 0: a new one. */
export const saveValue = (value: Pick<VariateValue, 'id' | 'value' | 'nameid'>) =>
  $http.post<VariateValue>('emailTemplate/addVariate', value)
export const deleteValue = (value: VariateValue) => $http.post('emailTemplate/delVarValue', value)
/** Replaces the values of the named variables, and adds those that are missing. */
export const saveStandardVariables = (data: { name: string; valuelist: string[] }[]) =>
  $http.post('email/addStandardVariate', { data })
