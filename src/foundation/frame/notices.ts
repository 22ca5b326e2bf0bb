import { ElNotification, type NotificationHandle, type NotificationOptions } from 'element-plus'
import { onScopeDispose } from 'vue'

interface Notice {
  /** By it all windows of the user know it. */
  id?: number
  options: (close: () => void) => Partial<NotificationOptions>
  box?: NotificationHandle
  /** There was time to read it. */
  read?: boolean
}

/** As many as a laptop's window holds: the newest. An older one steps back, and returns when there is room. */
const room = 4
/** Oldest first. */
let open: Notice[] = []
let windows: BroadcastChannel | undefined

const corner = document.createElement('div')
corner.className = 'notices'

/** The control kit closes them by Escape too, whatever that was meant for: those that stay come back at once. */
let escaping = false
window.addEventListener(
  'keydown',
  ({ key }) => {
    escaping = key === 'Escape'
    setTimeout(() => (escaping = false))
  },
  true,
)

function show(notice: Notice) {
  if (!corner.isConnected) document.body.append(corner)
  const close = () => box.close()
  const options = notice.options(close)
  const box = ElNotification({
    position: 'bottom-right',
    appendTo: corner,
    ...options,
    onClose() {
      // One that has stepped back is still open.
      if (notice.box !== box) return
      if (escaping && options.duration === 0) {
        element.hidden = true
        return show(notice)
      }
      if (notice.id) windows?.postMessage(notice.id)
      remove(notice)
    },
  })
  notice.box = box
  const element = corner.lastElementChild as HTMLElement
  const fold = () => (element.dataset.read = '')
  if (notice.read) fold()
  else setTimeout(() => (fold(), (notice.read = true)), 8000)
}

function stepBack(notice: Notice) {
  const { box } = notice
  notice.box = undefined
  box?.close()
}

function remove(notice: Notice) {
  open = open.filter((one) => one !== notice)
  arrange()
}

function arrange() {
  const newest = open.slice(-room)
  for (const notice of open) if (!newest.includes(notice)) stepBack(notice)
  for (const notice of newest) if (!notice.box) show(notice)
}

export function addNotice(options: Notice['options'], id?: number) {
  if (id && open.some((one) => one.id === id)) return
  open.push({ id, options })
  arrange()
}

export function closeNotice(closed: number) {
  const notice = open.find(({ id }) => id === closed)
  if (!notice) return
  stepBack(notice)
  remove(notice)
}

/** Until the user's work ends: a notice closed in one of his windows is closed in all. */
export function keepNotices() {
  const channel = (windows = new BroadcastChannel('closed notices'))
  channel.onmessage = ({ data }) => closeNotice(data)
  onScopeDispose(() => {
    channel.close()
    // What they tell is for nobody who comes after this user.
    const left = open
    open = []
    left.forEach(stepBack)
  })
}
