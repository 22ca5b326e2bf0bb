import { ElNotification } from 'element-plus'
import { h, onScopeDispose, watch, type Component } from 'vue'
import { isDesktop } from '../app/bridge'
import type { NoticeRecord } from '../app/area'
import { language, t } from '../i18n'
import { $http } from '../server/http'
import { startSendMails, stopSendMails, type QueuedLetter } from '../server/letterSender'
import { closePush, noticeCode, openPush, useSocketObserver } from '../server/push'
import { refreshSession, session } from '../session/session'

/** Cleans foreign markup, which the start doesn't wait for. It is there before the first box, which is measured once. */
let NoticeText: Component

const letters = 13
const newMail = 17
const renewedRights = 51

/** Notices stay until somebody closes them: as many as the window holds are in sight, the others wait. */
const room = 4
const waiting: NoticeRecord[] = []
let inSight = 0

/** Opens the push channel for the user's work and answers what concerns the whole window. */
export function usePushNotices() {
  useSocketObserver(({ code, msg, data }) => {
    if (code === letters && isDesktop) startSendMails(data as QueuedLetter[])
    if (code === newMail) showNewMail(String(data))
    if (code === noticeCode) showNotice(data as NoticeRecord, msg ?? '')
    if (code === renewedRights) refreshSession(data as Parameters<typeof refreshSession>[0])
  })
  watch(
    () => session.ended,
    (ended) => (ended ? closePush() : openPush()),
    { immediate: true },
  )
  onScopeDispose(() => {
    closePush()
    stopSendMails()
    // What they tell is for nobody who comes after this user.
    waiting.length = 0
    ElNotification.closeAll()
  })
}

function showNewMail(text: string) {
  const title = t('新邮件提醒')
  ElNotification({ type: 'success', title, message: text, position: 'bottom-right' })
  void notifySystem(title, text)
}

/** The service says where a notice appears: "p2" in the window, "p3" on the desktop. */
function showNotice(record: NoticeRecord | null, where: string) {
  if (!record?.title) return
  if (where.includes('p2')) {
    waiting.push(record)
    void import('../kit/files/NoticeText.vue').then(
      (loaded) => {
        NoticeText = loaded.default
        showWaiting()
      },
      (failure) => console.error(failure),
    )
  }
  if (where.includes('p3')) {
    void notifySystem(t('通知'), plainText(record.title), () => {
      if (record.id) $http.post('messagecenter/setSeens', { ids: String(record.id) }).catch(() => {})
    })
  }
}

function showWaiting() {
  if (inSight === room || !waiting.length) return
  const notice = waiting.shift()!
  inSight++
  const box = ElNotification({
    title: t('提示'),
    message: () => h(NoticeText, { notice, onOpened: () => box.close() }),
    duration: 0,
    position: 'bottom-right',
    onClose() {
      inSight--
      showWaiting()
    },
  })
}

const plainText = (markup: string) => new DOMParser().parseFromString(markup, 'text/html').body.textContent

async function notifySystem(title: string, body: string, closed?: () => void) {
  if (!('Notification' in window)) return
  if ((await Notification.requestPermission()) === 'denied') return console.warn('请授权浏览器通知!')
  const shown = new Notification(title, {
    body,
    dir: 'auto',
    lang: language === 'zh' ? 'zh-CN' : 'en',
    tag: 'tag' + Date.now(),
    icon: './favicon.ico',
  })
  if (closed) shown.onclose = closed
}
