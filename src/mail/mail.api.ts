import { $http, $pyapi, queryText } from '@/foundation'
import type { Page, UploadResult } from '@/foundation/kit'
import { cloneWithNulls } from '@/foundation/util'
import type {
  BigFile,
  BigFileQuery,
  ComposeLists,
  ContactPage,
  ContactPageQuery,
  ContactRow,
  DelayMail,
  EmailLabel,
  EmailSign,
  FolderQuery,
  LetterTemplates,
  MailAccount,
  MailBox,
  MailDetail,
  MailDraft,
  MailSearch,
  MailTitle,
  MailTrace,
  MailTraceLog,
  MessageTemplate,
  OutgoingMail,
  OverviewQuery,
  ScheduledMail,
  SearchHits,
  SupplierContactRow,
  TextElement,
  TextElementType,
  TitleLabel,
  UserClock,
  VariableEntry,
  WrittenMail,
} from './mail.types'

/** Tells the service that the days and times of a request are those of the user's clock. */
const byUserClock = <Request extends UserClock>(request: Request): Request => ({
  ...request,
  timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
})

const joined = (ids: number[]) => ids.join(',')

// Accounts and folders

/** `me`: the user's own mailboxes; `other`: for administrators, those of all colleagues. */
export const getAccountList = () =>
  $http.ask<{ me: MailAccount[]; other: MailAccount[] }>('email/getAccountList', { source: 2, hasbox: 1, hasall: 1 })
export const deleteAccount = (id: number) => $http.do(`email/delAccount?account_id=${id}`)
export const pinAccount = (id: number) => $http.post('email/set2top', { id })

const providerTimeout = 20000
/** Answer `status` 3, with the `errmsg` "success" and the new mailbox, or why the provider refuses the login. */
export const addAccount = (account: Partial<MailAccount>) =>
  $pyapi.post<{ errmsg: string; data: MailAccount }>(
    'auth_login',
    { data: JSON.stringify(account) },
    { timeout: providerTimeout },
  )
/** `code` 2: saved; 1: refused, `errmsg` says why. */
export const changeAccount = (account: Partial<MailAccount>) =>
  $pyapi.post<{ code: number; errmsg: string }>(
    'edit_setting_pwd',
    { data: JSON.stringify(account) },
    { timeout: providerTimeout },
  )

/** Reads the folders anew from the provider. */
export const updateBoxes = (account_id: number) => $pyapi.ask<MailBox[]>('update_boxlist', { account_id })
/** `name`: with the path of the folder in which it shall lie. */
export const addBox = (account_id: number, name: string) => $pyapi.post<MailBox>('add_box', { account_id, name })
export const renameBox = ({ account_id, id: box_id }: MailBox, name: string) =>
  $pyapi.post('rename_box', { account_id, box_id, name })
export const deleteBox = ({ account_id, id: box_id }: MailBox) => $pyapi.post('del_box', { account_id, box_id })
/** Empties the spam folder; answers how many mails were in it. */
export const purgeSpam = (account_id: number) => $pyapi.post<{ count: number }>('del_all_trash', { account_id })
/** Fetches the next batch of new mail from the provider; the answer is how many came. */
export const fetchNewMail = ({ account_id, en: box_en }: MailBox) =>
  $pyapi.ask<number>('back_get_mail_title', { account_id, box_en })

// Titles

export const getFolderTitles = (query: FolderQuery) => $http.askList<MailTitle>('email/getLocalMailList', query)
export const getOverviewTitles = (query: OverviewQuery) => $http.askList<MailTitle>('email/getLocalAllMailList', query)
export const searchMail = (query: MailSearch) =>
  $http.ask<Record<string, SearchHits>>('email/selectFromAll', byUserClock(query))

type TitleIds = { account_id: number; ids: number[] }
const about = ({ account_id, ids }: TitleIds) => ({ account_id, title_ids: joined(ids) })

export type FlagChange = 'seen' | 'unseen' | 'addstar' | 'removestar'
export const flagMails = (mails: TitleIds, op: FlagChange) => $pyapi.post('tag', { ...about(mails), op })
/** `to_box`: the folder's Chinese name; "已删除" deletes. */
export const moveMails = (mails: TitleIds, to_box: string) => $pyapi.post('move_mail', { ...about(mails), to_box })
/** Deletes mails for good, also at the provider. */
export const deleteMails = (mails: TitleIds) => $pyapi.post('del_mail', about(mails))
/** `box`: the archive folder, when it had to be made ("新建并归档"). */
export const archiveMails = (mails: TitleIds) =>
  $pyapi.post<{ type: string; box?: MailBox }>('archive_mail', about(mails))

export const getLabels = () => $http.getList<EmailLabel>('email/getAllLabelList')
export const saveLabel = (label: EmailLabel) => $http.post<EmailLabel>('email/addLabel', label)
export const deleteLabel = (label: EmailLabel) => $http.post('email/delLabel', label)
export const moveLabelUp = (label: EmailLabel) => $http.post('email/uplabel', label)
export const moveLabelDown = (label: EmailLabel) => $http.post('email/dwonlabel', label)
export const labelMails = (ids: number[], label_id: number) =>
  $http.post<TitleLabel[]>('email/addTitleLabel', { title_ids: joined(ids), label_id })
export const unlabelMail = (id: number) => $http.post('email/delTitleLabel', { id })

// Reading

/**
 * `reload`: fetches the mail again from the provider. "auto": the client opens the mail by itself, so it stays unread.
 */
export const getMail = (title_id: number, mode: 'click' | 'auto' = 'click', reload = false) =>
  $pyapi.ask<MailDetail>('get_mail_content', { title_id, reload: reload ? 1 : 0, mode })
export const getEml = (title_id: number) => $pyapi.download(`get_eml?title_id=${title_id}`)
export const translateHtml = (html: string) => $http.ask<string>('email/translateHtml', { html }, { timeout: 0 })

export const getContactEmails = () => $http.getList<ContactRow>('company/getAllContactEmails')
export const getSupplierEmails = () => $http.getList<SupplierContactRow>('supplier/getAllContactEmails')

// Openings of sent mails

export const getTrace = (message_id: string) =>
  $http.get<MailTrace>('email/getSendMessageTrace' + queryText({ message_id }))
export const getTraceLog = (message_id: string) =>
  $http.getList<MailTraceLog>('email/getTraceLog2' + queryText({ message_id }))
export const excludeIp = (opening: MailTraceLog) => $http.post('email/excludeip2', cloneWithNulls(opening))

/** Mails from before the tracking ids are found by subject and addresses. */
export const getOldTrace = (mail: { subject: string; from: string; to: string }) =>
  $http.ask<MailTrace>('emailTemplate/getMailTrace', mail)
export type OldTraceLog = Omit<MailTraceLog, 'create_time' | 'user_agent'> & { createTime: string; header: string }
export const getOldTraceLog = (id: number) => $http.askList<OldTraceLog>('email/getTraceLog', { id })
export const excludeOldIp = (opening: MailTraceLog) => $http.post('email/excludeip', cloneWithNulls(opening))

// Writing

export const getComposeLists = () => $http.get<ComposeLists>('email/beforeWriteEmailInit')
export const uploadAttachment = (file: File, onProgress?: (percent: number) => void, signal?: AbortSignal) => {
  const body = new FormData()
  body.set('file', file)
  return $pyapi.ask<{ url: string }>('upload', body, {
    signal,
    onUploadProgress: ({ loaded, total }) => onProgress?.(total ? (loaded / total) * 100 : 0),
  })
}
/** Answer `status` 3, with the `errmsg` "success" or why the mail was refused. Put the mail into the folder 已发送. */
export const sendMail = ({ parts, header, receivers, ...mail }: OutgoingMail) =>
  $pyapi.post<{ status: number; errmsg: string }>(
    'send_mail',
    {
      ...mail,
      parts: JSON.stringify(parts),
      header: JSON.stringify(header),
      receivers: JSON.stringify(receivers),
    },
    { timeout: 600_000 },
  )
export const scheduleMail = (mail: ScheduledMail) => $http.post('email/sendDelay', byUserClock(mail))
/** The answer is the draft's title. */
export const saveDraft = (draft: MailDraft) => $http.post<MailTitle>('email/addDraft', draft)
/** `imgtag`: the picture as HTML. */
export const getTrackingImage = () => $http.get<{ imgtag: string; message_id: string }>('email/getTraceImg')

export const getLetterTemplates = () => $http.get<LetterTemplates>('emailTemplate/beforeTemplateInit')
/** A template with its variables filled in. */
export const renderTemplate = (id: number) => $http.get<WrittenMail>('email/getPreviewEmail' + queryText({ id, rv: 2 }))
export const writeByAi = (brief: MessageTemplate) =>
  $http.ask<WrittenMail>('AiEmail/QuickGenerate', brief, { timeout: 0 })

/** The salespeople whose customers a manager can choose among. */
export const getSaleUsers = () => $http.getList<{ id: number; name: string }>('user/getSaleUserList')
export const getContactPage = (query: ContactPageQuery) => $http.ask<ContactPage>('company/getContactPageList', query)

// Signatures, scheduled mails, big files, phrases

export const getSignatures = () => $http.getList<EmailSign>('email/getallemailsign')
export const saveSignature = (signature: EmailSign) => $http.post<EmailSign>('email/addsign', signature)
export const deleteSignature = (id: number) => $http.do(`email/delemailsign?id=${id}`)

export const getScheduledMails = (query: UserClock & { index: number; size: number; total?: number }) =>
  $http.ask<Page<DelayMail>>('email/getDelayList', byUserClock(query))
export const changeSendTime = (change: UserClock & Pick<DelayMail, 'id' | 'sendTime'>) =>
  $http.post<DelayMail>('email/editDelayTime', byUserClock(change))
export const deleteScheduledMail = (mail: DelayMail) => $http.post('email/delDelay', cloneWithNulls(mail))

export const getBigFiles = (query: Partial<BigFileQuery>) => $http.ask<Page<BigFile>>('bigfile/getPageList', query)
export const addBigFile = (file: UploadResult) => $http.post<BigFile>('bigfile/add', file)
export const renewBigFiles = (ids: number[]) =>
  $http.do<[BigFile, ...BigFile[]]>(`bigfile/resetExpireTime?ids=${joined(ids)}`)
export const deleteBigFiles = (ids: number[]) => $http.do(`bigfile/del?ids=${joined(ids)}`)
/** `value`: the new name, without its ending. */
export const renameBigFile = (id: number, value: string) => $http.post('bigfile/rename', { id, value })

export const getPhraseTypes = () => $http.getList<TextElementType>('textElement/getTextElementTypeList')
export const getPhrasesAndVariables = () =>
  $http.get<{ list: TextElement[]; results: VariableEntry[] }>('textElement/getTextElementList')
export const getPhrases = () => $http.getList<TextElement>('textElement/getTextElementListAlone')
export const addPhrase = (phrase: Omit<TextElement, 'id'>) => $http.post('textElement/addTextElement', phrase)
export const deletePhrase = (id: number) => $http.delete(`textElement/deleteTextElement?id=${id}`)
export const addPhraseType = (typeName: string) => $http.post('textElement/newElementType' + queryText({ typeName }))
export const deletePhraseType = (id: number) => $http.delete(`textElement/deleteType?id=${id}`)
