import { ElNotification, type NotificationHandle, type NotificationOptions } from 'element-plus'
import { onScopeDispose } from 'vue'

interface Notice {
  /** The notice's id in the message centre; all windows of the user have the same one. */
  id?: number
  options: (close: () => void) => Partial<NotificationOptions>
  box?: NotificationHandle
  /** Shown for 8 seconds: from then on, the notice is only an icon until the pointer is on it. */
  read?: boolean
}

/** As many notices as fit into a laptop's window. Older ones are hidden until another one is closed. */
const maxShown = 4
/** All open notices, also hidden ones; the oldest comes first. */
let open: Notice[] = []
let otherWindows: BroadcastChannel | undefined

const corner = document.createElement('div')
corner.className = 'notices'

/**
 * True while Escape is handled. Element Plus closes notifications on Escape, though the user meant something else:
 * those that should stay are shown again.
 */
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
      // Closed by `hide`: the notice is still open.
      if (notice.box !== box) return
      if (escaping && options.duration === 0) {
        element.hidden = true
        return show(notice)
      }
      if (notice.id) otherWindows?.postMessage(notice.id)
      remove(notice)
    },
  })
  notice.box = box
  const element = corner.lastElementChild as HTMLElement
  const shrink = () => (element.dataset.read = '')
  if (notice.read) shrink()
  else setTimeout(() => (shrink(), (notice.read = true)), 8000)
}

function hide(notice: Notice) {
  const { box } = notice
  notice.box = undefined
  box?.close()
}

function remove(notice: Notice) {
  open = open.filter((other) => other !== notice)
  showNewest()
}

function showNewest() {
  const newest = open.slice(-maxShown)
  for (const notice of open) if (!newest.includes(notice)) hide(notice)
  for (const notice of newest) if (!notice.box) show(notice)
}

export function addNotice(options: Notice['options'], id?: number) {
  if (id && open.some((notice) => notice.id === id)) return
  open.push({ id, options })
  showNewest()
}

export function closeNotice(id: number) {
  const notice = open.find((notice) => notice.id === id)
  if (!notice) return
  hide(notice)
  remove(notice)
}

/** Closes a notice in all windows when the user closes it in one, and all notices when he logs out. */
export function syncNotices() {
  const channel = (otherWindows = new BroadcastChannel('closed notices'))
  channel.onmessage = ({ data }) => closeNotice(data)
  onScopeDispose(() => {
    channel.close()
    // The next user mustn't see them.
    const remaining = open
    open = []
    remaining.forEach(hide)
  })
}
