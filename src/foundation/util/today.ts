import dayjs from 'dayjs'
import { ref } from 'vue'

const read = () => dayjs().format('YYYY-MM-DD')
const day = ref(read())

/** Today's date as the service writes it. Whatever was drawn or computed from it follows when the day turns. */
export function today(): string {
  void day.value
  return read()
}

export const thisYear = () => Number(today().slice(0, 4))

const turn = () => void (day.value = read())

function waitForMidnight() {
  const midnight = dayjs().add(1, 'day').startOf('day')
  setTimeout(() => (turn(), waitForMidnight()), midnight.diff(dayjs()) + 100)
}

/** Called once at the start. A computer that sleeps over midnight misses the hour: the day is looked up on its return. */
export function followDays() {
  waitForMidnight()
  window.addEventListener('focus', turn)
  document.addEventListener('visibilitychange', turn)
}
