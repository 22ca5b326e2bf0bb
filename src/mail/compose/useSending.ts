import { onScopeDispose, ref } from 'vue'
import { $mMessage, emitBusEvent, t, useBusEvent, useScreenTab } from '@/foundation'
import { confirmed, toastOnError, useReadsBeforeSubmit, useSubmit, type useUnsaved } from '@/foundation/kit'
import { Util } from '@/foundation/util'
import {
  deleteScheduledMail,
  getMail,
  getScheduledMails,
  getTrackingImage,
  moveMails,
  saveDraft,
  scheduleMail,
  sendMail,
} from '../mail.api'
import type { DelayMail, OutgoingMail } from '../mail.types'
import type { ComposeForm, KeptDraft } from './composeForm'
import { draftOf, faultOf, openTokens, outgoing } from './outgoing'
import { takeText, type Suggestion } from './recipients'

interface Letter {
  form: ComposeForm
  account: () => number | undefined
  body: () => string
  book: () => Suggestion[]
  /** Waits for files and pictures on their way; false if one of them could not be stored. */
  settled: () => Promise<boolean>
  typed: ReturnType<typeof useUnsaved>
  /** The draft that the next save replaces. */
  draft?: KeptDraft
  /** The scheduled mail that this one replaces. */
  scheduled?: DelayMail
  done: () => void
}

/** Sends, schedules or saves a mail. If that isn't possible, the user hears why, and the letter stays as it is. */
export function useSending({ form, account, body, book, settled, typed, done, draft, scheduled }: Letter) {
  function passes(asDraft: boolean) {
    for (const field of [form.to, form.cc, form.bcc]) takeText(field)
    const fault = faultOf(form, account(), asDraft)
    if (fault) $mMessage(fault, 'error')
    return !fault
  }

  async function build(asDraft = false) {
    if (!passes(asDraft)) return
    if (!(await settled())) return void $mMessage('有文件未上传成功，请重试或将其移除', 'error')
    // The user may have changed the form meanwhile.
    if (passes(asDraft)) return outgoing(form, account()!, body(), asDraft)
  }

  /** A scheduled mail that has failed; it is deleted once this letter has left in its place. */
  let failed: DelayMail | undefined

  const gone = '原邮件已被删除，或已在另一个窗口中发出。仍要发送吗？'

  /** Asks the user if the draft or scheduled mail that this letter replaces was sent, changed or deleted meanwhile. */
  async function mayReplace() {
    if (draft && (await getMail(draft.id)).data?.box_cn !== '草稿箱') {
      if (!(await confirmed(t(gone)))) return false
      draft = undefined
    }
    if (!scheduled) return true
    const { id } = scheduled
    const { data } = await getScheduledMails({ index: 1, size: 1000 })
    if (!data) return false
    const original = data.list.find((mail) => mail.id === id)
    if (!original && data.total > data.list.length) return true
    const waits = original?.status === 0
    const question = waits
      ? original.content !== scheduled.content && t('延时邮件已在另一个窗口中修改，将被此邮件替换。是否继续？')
      : original
        ? original.status === 1 && t('原邮件已于{}发出，收件人会收到两封。仍要发送吗？', original.sendTime)
        : t(gone)
    if (question && !(await confirmed(question))) return false
    if (!waits) scheduled = undefined
    if (original && !waits && original.status !== 1) failed = original
    return true
  }

  async function isReadable(mail: OutgoingMail) {
    const { tokens, readers } = await openTokens(mail, book())
    if (!tokens.length) return true
    const apart = await openTokens({ ...mail, mode: 'single' }, book())
    const open = tokens.join(' ')
    const named = readers.slice(0, 10).join(', ') + (readers.length > 10 ? ' …' : '')
    const question =
      apart.tokens.length < tokens.length || apart.readers.length < readers.length
        ? t(
            '收件人不止一位，{}不会被替换。勾选“群发单显”（不勾选“追踪邮件”），每位会收到替换好的邮件。仍要这样发送吗？',
            open,
          )
        : t('{}没有内容可以替换，{}位收件人会原样看到：{}。仍要发送吗？', open, readers.length, named)
    return confirmed(question)
  }

  /** Adds the tracking image; without an answer the mail leaves untracked. */
  async function track(mail: OutgoingMail) {
    const image = form.traceable && (await getTrackingImage().catch(() => undefined))?.data
    const [text] = mail.parts
    if (!image || text.type !== 'text/html') return
    text.content += image.imgtag
    mail.header.message_id = image.message_id
  }

  /** The mail is on its way, and the form takes no more input. */
  const leaving = ref(false)
  let sent = false
  useScreenTab().guard(() => leaving.value && !sent)
  let closing: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(closing))

  /** Moves the draft to the deleted mails once its letter was sent. */
  async function clearDraft() {
    if (!draft) return
    const { id, account_id } = draft
    const reply = await moveMails({ account_id, ids: [id] }, '已删除').catch(() => undefined)
    if (reply?.ok) emitBusEvent('removeEmailFromDetail', { title_id: id })
  }

  /**
   * Sends or schedules by `way`, which is true once the service has taken the mail; closes the tab after `delay`. Both
   * ways share this submit: a mail whose sending got no answer isn't scheduled unasked.
   */
  const { busy: sending, submit: leave } = useSubmit(
    async (way: (mail: OutgoingMail) => Promise<boolean>, delay?: number) => {
      const mail = await build()
      if (!mail || !(await isReadable(mail))) return
      leaving.value = true
      try {
        // Checked last, as files and questions take their time.
        if (!(await mayReplace())) return
        await track(mail)
        sent = await way(mail)
        if (!sent) return
        typed.saved()
        void clearDraft()
        if (failed) await deleteScheduledMail(failed).catch(() => undefined)
        await new Promise((resolve) => (closing = setTimeout(resolve, delay)))
        done()
      } finally {
        leaving.value = false
      }
    },
  )

  const send = () =>
    leave(async (mail) => {
      const { ok, data } = await sendMail(mail)
      const fault = data?.errmsg && data.errmsg !== 'success'
      if (fault) $mMessage(data.errmsg, 'error')
      if (fault || !ok) return false
      $mMessage('已发送')
      // The scheduled mail would leave again at its time.
      if (scheduled && !(await toastOnError(deleteScheduledMail(scheduled)))?.ok)
        $mMessage('原延时邮件未能删除，请手动删除，以免重复发送', 'warning')
      const { cmd, titleid } = mail.header
      if (cmd && titleid) {
        emitBusEvent('editFlag', { add: true, titleid, flag: 'Answered' })
        // The answered mail counts as read, even if the client had opened it by itself.
        const read = ({ ok }: { ok: boolean }) => ok && emitBusEvent('editFlag', { add: true, titleid, flag: 'Seen' })
        void getMail(titleid).then(read, () => {})
      }
      return true
    }, 1000)

  const schedule = (datetime: string) =>
    leave(async (mail) => {
      const { ok } = await scheduleMail({ ...mail, datetime, ...(scheduled && { id: scheduled.id }) })
      if (ok) $mMessage('已创建延时发信任务')
      return ok
    })

  const { busy: saving, submit: keep } = useSubmit(async () => {
    const mail = await build(true)
    if (!mail) return
    const written = typed.state()
    const { ok, data } = await saveDraft(draftOf(mail, draft?.id))
    // The draft may have been deleted: the next click stores a new one.
    if (!ok) return void (draft = undefined)
    if (data) emitBusEvent('draftSaved', { draft: data, replaced: draft?.id })
    draft = data?.box_cn === '草稿箱' ? data : undefined
    $mMessage('已保存至草稿箱')
    if (scheduled && scheduled.sendTime > Util.dateFormat(new Date()))
      $mMessage(t('原延时邮件仍会在{}发出', scheduled.sendTime), 'warning')
    if (mail.receivers.bcc) $mMessage('草稿不保存密送人', 'warning')
    else typed.saved(written)
  })
  const readBeforeSubmit = useReadsBeforeSubmit()
  /** Sending waits for this: a draft that is stored afterwards would stay behind. */
  const save = () => readBeforeSubmit(Symbol(), keep())

  // Another tab has replaced the draft: this letter is then stored as a new one.
  useBusEvent('draftSaved', ({ replaced }) => {
    if (replaced === draft?.id) draft = undefined
  })

  return { leaving, sending, send, schedule, saving, save }
}
