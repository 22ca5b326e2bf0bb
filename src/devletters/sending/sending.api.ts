import { $http, $pyapi, currentUser, queryText } from '@/foundation'
import type { StoredLead } from '@/customers'
import type { ContactPageRow } from '@/mail'
import type { SendingType } from '../devletters.types'

/** A mailing as it is handed to the service. */
export interface SendingTask {
  name: string
  type: SendingType
  /** The user's mailbox; for "代发" the address that gets the answers. */
  from: string
  replyto: string
  /** The templates' names, joined by commas; a comma within a name is written "douhao". */
  sence: string
  /** The templates' ids: a colleague may share one that has the same name as one of the user's. */
  templateids?: string
  isValid: 0 | 1
  ignoreRisky: 0 | 1
  isUnsubscribe: 0 | 1
  isTrace: 0 | 1
  list: {
    extendinfo: string
    to: string
    /** The pause after the previous letter, in seconds. */
    intervaltime: number
  }[]
}

/** The recipients of a task or of some letters, as far as they still exist. */
export interface FormerRecipients {
  task: Pick<SendingTask, 'sence' | 'type' | 'name'>
  contact: ContactPageRow[]
  unfamilier: StoredLead[]
}

export const getMailboxes = () =>
  $pyapi.ask<{ id: number; account: string }[]>('login', { user_id: currentUser().id, has_box: 0 })
export const createTask = (task: SendingTask) => $http.post('emailTemplate/sentRandomEmail2', task)
/** Asks the service to push the letters that are due. */
export const pushLetters = () => $http.do('emailTemplate/mailPushOnce')
export const getTaskRecipients = (id: number) => $http.get<FormerRecipients>('email/getTasktos' + queryText({ id }))
export const getLetterRecipients = (ids: number[]) =>
  $http.ask<FormerRecipients>('email/getTasktos', { ids: ids.join() })
