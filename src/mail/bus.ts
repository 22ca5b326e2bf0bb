import type { MailTitle } from './mail.types'

/** Keep mail lists up to date with what happens in other tabs. */
declare module '@/foundation/app/bus' {
  interface BusEvents {
    /** A mail was answered, or read in a tab of its own: the lists follow. */
    editFlag: { add: boolean; titleid: number; flag: 'Answered' | 'Seen' | 'star' }
    /** A draft was stored, perhaps in place of an older one. */
    draftSaved: { draft: MailTitle; replaced?: number }
    /** A mail was moved or deleted where it was read. */
    removeEmailFromDetail: { title_id: number }
    /** Somebody who had written became a customer's contact. */
    senderSaved: void
  }
}
