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

/** Whether there is time to draw one more row. What is refused draws itself again in the next stretch. */
export function hasTime() {
  const now = performance.now()
  if (!end) {
    end = now + length
    requestAnimationFrame(() => setTimeout(next))
  }
  isAwaited ||= now >= end
  // Reading the turn has the row redrawn with the next one.
  return now < end || turn.value < 0
}
