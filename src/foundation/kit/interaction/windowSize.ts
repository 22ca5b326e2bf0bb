/**
 * Tells subscribers the new window size and the one before, measured once per animation frame
 * however many resize events arrive, through a single listener that the first subscription or
 * `init` adds.
 */
export interface Size {
  width: number
  height: number
}

type Subscriber = (size: Size, before: Size) => void

const getWindowSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight })

let subscribers: Subscriber[] = []
let last: Size | undefined
let pending = false

function init() {
  if (last) return
  last = getWindowSize()
  window.addEventListener('resize', () => {
    if (pending) return
    pending = true
    requestAnimationFrame(() => {
      pending = false
      const before = last!
      const size = (last = getWindowSize())
      for (const tell of subscribers) tell(size, before)
    })
  })
}

/** Tells its subscribers the window's size, at most once a frame. */
export const windowSize = {
  init,
  getWindowSize,
  /** Returns the function that ends the subscription. */
  subscribe(tell: Subscriber) {
    init()
    // Makes a new array, as the unsubscribing does, so that a subscriber that comes or goes while
    // the others are being told doesn't disturb that loop.
    subscribers = [...subscribers, tell]
    return () => {
      const at = subscribers.indexOf(tell)
      if (at >= 0) subscribers = subscribers.toSpliced(at, 1)
    }
  },
}
