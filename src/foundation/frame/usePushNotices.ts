import { h, onScopeDispose, watch } from 'vue'
import { isDesktop } from '../app/bridge'
import type { NoticeRecord } from '../app/area'
import { language, t } from '../i18n'
import { $http } from '../server/http'
import { startSendMails, stopSendMails, type QueuedLetter } from '../server/letterSender'
import { closePush, openPush, useSocketObserver } from '../server/push'
import { refreshSession, session } from '../session/session'
import { addNotice, closeNotice, syncNotices } from './notices'

/** Keeps the push channel open while the user is logged in, and handles the messages that concern the whole window. */
export function usePushNotices() {
  syncNotices()
  useSocketObserver(({ kind, msg, data }) => {
    if (kind === 'letters' && isDesktop) startSendMails(data as QueuedLetter[])
    if (kind === 'newMail') showNewMail(String(data))
    if (kind === 'notice') showNotice(data as NoticeRecord, msg ?? '')
    if (kind === 'renewedRights') refreshSession(data as Parameters<typeof refreshSession>[0])
  })
  watch(
    () => session.ended,
    (ended) => (ended ? closePush() : openPush()),
    { immediate: true },
  )
  onScopeDispose(() => {
    closePush()
    stopSendMails()
    window.removeEventListener('click', askPermission)
  })
}

function showNewMail(text: string) {
  const title = t('新邮件提醒')
  addNotice(() => ({ type: 'success', title, message: text }))
  void notifySystem(title, text, `${text} ${new Date().getMinutes()}`)
}

/**
 * Shows a notice. `where` contains "p2" for notices in the window and "p3" for those of the operating system. Without a
 * title, the notice has been dealt with and is closed.
 */
function showNotice(record: NoticeRecord | null, where: string) {
  if (!record?.title) {
    if (record?.id) closeNotice(record.id)
    else if (record) console.warn('A notice without a title is not shown:', record)
    return
  }
  if (!/p[23]/.test(where)) console.warn('A notice without "p2" or "p3" in its "msg" is not shown:', record)
  if (where.includes('p2')) {
    void import('../kit/files/NoticeText.vue').then(
      ({ default: NoticeText }) =>
        addNotice(
          (close) => ({
            type: 'primary',
            title: t('提示'),
            message: () => h(NoticeText, { notice: record, plain: true, onOpened: close }),
            duration: 0,
          }),
          record.id,
        ),
      (failure) => console.error(failure),
    )
  }
  if (where.includes('p3')) {
    void notifySystem(t('通知'), record.title, record.id, () => {
      if (record.id) $http.post('messagecenter/setSeens', { ids: String(record.id) }).catch(() => {})
    })
  }
}

const askPermission = () => void Notification.requestPermission()

/** Whether notifications may be shown. Safari and Firefox ask the user only at a click: the next click asks, for later notifications. */
async function isPermitted() {
  const start = performance.now()
  // Safari answers "denied" without having asked: only the property is right.
  await Notification.requestPermission()
  const { permission } = Notification
  if (permission === 'denied') console.warn('请授权浏览器通知!')
  // So quick an answer isn't the user's: the browser hasn't shown the question.
  if (permission === 'default' && performance.now() - start < 1000)
    window.addEventListener('click', askPermission, { once: true })
  return permission === 'granted'
}

/**
 * Shows a notification of the operating system. All windows call this, but only the first one shows a notification with
 * this `id`: a second one would close the first, which would look as if the user had closed it.
 */
async function notifySystem(title: string, body: string, id: unknown, onClosed?: () => void) {
  if (!('Notification' in window)) return
  if (!(await isPermitted())) return
  const tag = `velmora ${id ?? Date.now()}`
  const options = { body, tag, dir: 'auto', lang: language === 'zh' ? 'zh-CN' : 'en', icon: './favicon.ico' } as const
  await navigator.locks.request(tag, { ifAvailable: true }, async (lock) => {
    if (!lock) return
    const shown = new Notification(title, options)
    const { type } = await new Promise<Event>((end) => (shown.onclose = shown.onerror = end))
    if (type === 'close') onClosed?.()
  })
}
