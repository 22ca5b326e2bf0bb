import { shallowRef } from 'vue'

/** Rows are drawn for so many milliseconds at a time. In between, the browser shows them and handles keys and clicks. */
const sliceLength = 20

const slice = shallowRef(0)
let end = 0
let isAwaited = false

function next() {
  end = 0
  if (isAwaited) slice.value++
  isAwaited = false
}

/** Whether there is time to draw one more row. If not, its component is drawn again in the next time slice. */
export function hasTime() {
  const now = performance.now()
  if (!end) {
    end = now + sliceLength
    requestAnimationFrame(() => setTimeout(next))
  }
  if (now < end) return true
  isAwaited = true
  // By reading this ref, the component depends on it and is drawn again when it changes.
  void slice.value
  return false
}
