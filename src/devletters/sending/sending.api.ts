import { $http, $pyapi, currentUser, ensureLists, queryText } from '@/foundation'
import type { StoredLead } from '@/customers'
import type { ContactPageRow } from '@/mail'
import type { SendingType } from '../devletters.types'

/** A mailing as it is handed to the service. */
export interface SendingTask {
  name: string
  type: SendingType
  /** The user's mailbox; what the service sends comes from the address that gets the answers. */
  from: string
  replyto: string
  /** The templates' names, joined by commas; a comma within a name is written "douhao". */
  sence: string
  /** The same by their ids, as a colleague may share one under a name that the user has, too. */
  templateids?: string
  isValid: 0 | 1
  ignoreRisky: 0 | 1
  isUnsubscribe: 0 | 1
  isTrace: 0 | 1
  list: {
    extendinfo: string
    to: string
    /** Seconds after the letter before it. */
    intervaltime: number
  }[]
}

/** Whom a task, or some letters, went to: those who are still there. */
export interface FormerRecipients {
  task: Pick<SendingTask, 'sence' | 'type' | 'name'>
  contact: ContactPageRow[]
  unfamilier: StoredLead[]
}

export const getMailboxes = () =>
  $pyapi.ask<{ id: number; account: string }[]>('login', { user_id: currentUser().id, has_box: 0 })
export const createTask = (task: SendingTask) => $http.post('emailTemplate/sentRandomEmail2', task)
/** Has the service hand over what is due. */
export const pushLetters = () => $http.do('emailTemplate/mailPushOnce')
export const getTaskRecipients = (id: number) =>
  ensureLists($http.get<FormerRecipients>('email/getTasktos' + queryText({ id })), 'contact', 'unfamilier')
export const getLetterRecipients = (ids: number[]) =>
  ensureLists($http.ask<FormerRecipients>('email/getTasktos', { ids: ids.join() }), 'contact', 'unfamilier')
