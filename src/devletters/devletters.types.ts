/** A subject line; it may hold tokens: names of variables in braces. */
export interface EmailSubject {
  id: number
  subject: string
}

export interface EmailTemplate {
  id: number
  name: string
  /** The ids of its subjects, joined by commas; each letter gets one of them. */
  subjectids: string
  /** HTML with tokens. */
  content: string
  /** 1: colleagues may use and copy it. */
  shared_state?: 0 | 1
  /** The owner, who alone can change the template. */
  user_id: number
}

/** A variable with its wordings; each letter gets one of them. */
export interface Variate {
  id: number
  name: string
  child?: VariateValue[]
}

export interface VariateValue {
  id: number
  /** HTML if it contains `<br>`, `</p>`, `</div>` or `</img>`, otherwise plain text. */
  value: string
  nameid: number
  createTime: string
}

export interface LetterContent {
  subjectlist: EmailSubject[]
  templatelist: EmailTemplate[]
  varnamelist: Variate[]
}

export interface WrittenLetter {
  subject: string
  /** HTML. */
  content: string
}

export type SendingType = 'smtp' | '代发'
export type RecipientType = '已有客户' | '陌生客户'
export type SentStatus = '待发送' | '已发送' | '发送成功' | '发送失败' | '取消发送'

/** One letter of a sending task. */
export interface Devlog {
  id: number
  from: string
  to: string
  subject: string
  /** Empty in lists. */
  content: string
  replyto: string
  message_id: string
  /** "已发送": a client has claimed it and is sending it. */
  sent_status: SentStatus
  /** Why it could not be sent. */
  remark: string
  /**
   * By which the letter finds its recipient: "customerid=12&type=已有客户" for a contact of a customer,
   * "customerid=12&type=陌生客户" for a lead.
   */
  extendinfo: string
  valid_status: string
  reason: string
  openNum: number
  gmtLastOpen: string
  address: string
  gmt_send: string
}

/** The result of an analysis, or how far it has come. */
export type AnalysisStatus = 'success' | 'analysisSuccess' | 'elementSuccess' | 'failed'

/** A part of a pasted mail, which becomes a variable. */
export interface AnalysisSegment {
  /** The variable's name. */
  topic: string
  content: string
  /** A value of the service, sent back unchanged. */
  common: unknown
}

export interface AnalysisRecord {
  id: number
  /** The pasted mail. */
  analysisRaw: string
  /** The subject of the pasted mail. */
  analysisRawTheme: string
  analysisStart: string
  status: AnalysisStatus
  /** JSON of `{ message: AnalysisSegment[], template }`. */
  analysisResult: string | null
  /** JSON of `{ message }`, whose first entry holds the elements that were found. */
  analysisCommon: string | null
  product: string
}

export type GenerationStep = 'start' | 'generateVariable' | 'generateTheme' | 'saveVariable' | 'manualStop'

/** A task that makes a template of an analysis, step by step. */
export interface GenerateTask {
  id: number
  taskUUID: string
  taskStartTime: string
  currentTaskStep: GenerationStep
  finishedCount: number
  taskStepsCount: number
  finished: boolean
}
