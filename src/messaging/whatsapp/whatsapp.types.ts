/** A WhatsApp account bound to a user of the service. */
export interface WaUser {
  id: number
  /** The account's number, normalised. */
  meid: string
  name: string
  userName: string
  userid: number
  /** 1: disabled. */
  status: 0 | 1
  createTime: string
  headimg: string
}

/** A chat partner of an account. */
export interface WaContact {
  id: number
  /** The account's id. */
  waid: number
  number: string
  name: string
  isDel: boolean
  /** Seconds; 0 without a message. */
  laststamp: number
  headimg: string
}

/** A customer's contact with a WhatsApp number. */
export interface WaCustomerContact {
  id: number
  levelName: string
  whatsapp: string
  name: string
  companyName: string
  companyid: number
  user_id: number
  shareids: string
}

/** A lead with a WhatsApp number. */
export interface WaUnfamiliarContact {
  id: number
  company_name: string
  whatsapp: string
  contact_person: string
  user_id: number
}

/** Further data of a message, besides its text and its file. */
export interface MessageExtra {
  quotedMsgid?: string
  title?: string
  description?: string
  links?: { link: string }[]
  pollName?: string
  pollOptions?: { name: string }[]
}

/** A message as it is converted and sent to the service. */
export interface NewMessage {
  type: string
  /** Seconds. */
  timestamp: number
  fromMe: 0 | 1
  body: string
  hasQuotedMsg: 0 | 1
  messageid: string
  /** JSON of what the message quotes, of its links and its poll. Keep it as it is. */
  rawData: string
  filename?: string
  fileurl?: string
  filesize?: string | number
  mimetype?: string
}

export interface StoredMessage extends NewMessage {
  id: number
  contactid: number
  quotedMsg?: StoredMessage | null
}

export interface WAMessage extends Omit<StoredMessage, 'rawData' | 'quotedMsg'> {
  rawData?: MessageExtra
  quotedMsg?: WAMessage
}

export interface MessageQuery {
  contactid: number
  size: number
  index?: number
  /** Only messages that are older than the one with this id. */
  newid?: string
  /** Back to the message with this id, inclusive. */
  oldid?: string
  keyword?: string
  startDate?: string
  endDate?: string
  hasfile?: 0 | 1
}
