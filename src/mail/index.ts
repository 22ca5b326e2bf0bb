import { useRootStore } from '@/foundation'
import { lazy, lazyDialog } from '@/foundation/kit'
import type { ComposeRequest } from './mail.types'

/** The parts of the mail that other areas use. */
export type { ContactPageRow, MailTrace, TextElement, VariableEntry } from './mail.types'

export { canAnswerTo, splitAddresses } from './address'
export { escaped, productBlocks } from './blocks'
export { useTextLength } from './compose/useTextLength'

/** Begins a new mail in a tab. */
export const openCompose = (request: ComposeRequest) =>
  useRootStore().newTabEvent({
    name: request.cmd === 'editDelaySendMailContent' && !request.entry.status ? '修改邮件内容' : '写邮件',
    route: 'writeemail',
    query: request,
  })

/** Shows a mail in a tab; `reload` fetches it again from the mailbox. Only the id stands in the page's address. */
export const openMail = (id: number, { reload }: { reload?: boolean } = {}) =>
  useRootStore().newTabEvent({ name: '邮件详情', route: 'emaildetail', query: { id, ...(reload && { reload: 1 }) } })

/** Finds customers' contacts; what its slot does with the ticked ones goes through `act`. */
export const ContactChooser = lazy(() => import('./contacts/ContactChooser.vue'))
/** Phrases or variables to put into a text. */
export const PhraseLibrary = lazy(() => import('./phrases/PhraseLibrary.vue'))
/** Every opening of a sent mail or letter: `trace`; emits `closed`. */
export const TraceLogDialog = lazyDialog(() => import('./tracing/TraceLogDialog.vue'))
