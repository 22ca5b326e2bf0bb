import dayjs from 'dayjs'
import { ref } from 'vue'

const currentDay = () => dayjs().format('YYYY-MM-DD')
const day = ref(currentDay())

/** Today's date as "yyyy-MM-dd". Reactive: templates and computed values that use it are updated at midnight. */
export function today(): string {
  // Only registers the dependency: the day may have changed while the computer slept.
  void day.value
  return currentDay()
}

export const thisYear = () => Number(today().slice(0, 4))

const updateDay = () => void (day.value = currentDay())

function waitForMidnight() {
  const midnight = dayjs().add(1, 'day').startOf('day')
  setTimeout(() => (updateDay(), waitForMidnight()), midnight.diff(dayjs()) + 100)
}

/** Called once at the start. Timers don't run while a computer sleeps: the day is also updated when the user returns. */
export function updateTodayAtMidnight() {
  waitForMidnight()
  window.addEventListener('focus', updateDay)
  document.addEventListener('visibilitychange', updateDay)
}
