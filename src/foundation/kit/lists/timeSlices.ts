import { shallowRef } from 'vue'

/** So many milliseconds rows are drawn at a stretch: then the browser shows them, and keys and clicks get their turn. */
const length = 20

const turn = shallowRef(0)
let end = 0
let isAwaited = false

function next() {
  end = 0
  if (isAwaited) turn.value++
  isAwaited = false
}

/** Whether there is time to draw one more row. One that is refused is drawn in the next stretch. */
export function hasTime() {
  const now = performance.now()
  if (!end) {
    end = now + length
    requestAnimationFrame(() => setTimeout(next))
  }
  if (now < end) return true
  isAwaited = true
  // Who reads the turn is drawn again with the next one.
  void turn.value
  return false
}
