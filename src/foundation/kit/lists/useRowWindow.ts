import { computed, nextTick, onBeforeUnmount, ref, shallowRef, watch, type Ref } from 'vue'

const around = 50
const worthIt = 160

/** What is being put on paper: the lists in it draw all their rows. */
export const printed = shallowRef<Element>()

/** The same row, or the same record read again; new ones have no id yet. */
export const sameRecord = (one: { id?: unknown }, other?: { id?: unknown }) =>
  one === other || (!!one.id && one.id === other?.id)

/**
 * Of a long list only the rows near the visible ones are drawn; empty space stands for the others.
 * New rows begin at the top once `turn` has changed; otherwise the list was only read again, and stays where it is.
 * `scroller` gives the scrolling element once the table is drawn.
 */
export function useRowWindow<Row extends object>(
  rows: Ref<Row[]>,
  turn: () => unknown,
  scroller: () => HTMLElement | null,
) {
  const first = ref(0)
  const pitch = ref(33)
  const visible = ref(30)
  const watched = shallowRef<HTMLElement | null>(null)
  const windowed = computed(() => rows.value.length > worthIt && !printed.value?.contains(scroller()))

  const from = computed(() => (windowed.value ? Math.max(0, first.value - around) : 0))
  const to = computed(() => (windowed.value ? first.value + visible.value + around : rows.value.length))

  // New rows cost more than a frame: they are drawn in a pause, unless the drawn ones are about to run out.
  let pause: ReturnType<typeof setTimeout> | undefined
  function follow() {
    clearTimeout(pause)
    const row = Math.floor(watched.value!.scrollTop / pitch.value)
    const away = Math.abs(row - first.value)
    if (away > around - 8) first.value = row
    else if (away > 10) pause = setTimeout(() => (first.value = row), 120)
  }

  function measure(element: HTMLElement) {
    const drawn = element.querySelectorAll<HTMLElement>('tbody > tr')
    const last = drawn[drawn.length - 1]
    if (last?.offsetHeight) pitch.value = (last.offsetTop + last.offsetHeight - drawn[0].offsetTop) / drawn.length
    visible.value = Math.ceil(element.clientHeight / pitch.value)
  }

  function release() {
    clearTimeout(pause)
    watched.value?.removeEventListener('scroll', follow)
    watched.value = null
  }

  let shown = turn()
  watch(
    rows,
    async (_now, before) => {
      const anew = shown !== turn()
      shown = turn()
      if (anew) first.value = 0
      await nextTick()
      release()
      const element = scroller()
      if (!element) return
      if (anew && before?.length) element.scrollTop = 0
      if (!windowed.value) return
      watched.value = element
      measure(element)
      element.addEventListener('scroll', follow, { passive: true })
    },
    { flush: 'post', immediate: true },
  )
  onBeforeUnmount(release)

  return {
    from,
    drawn: computed(() => (windowed.value ? rows.value.slice(from.value, to.value) : rows.value)),
    space: computed(() => ({
      '--rows-above': `${from.value * pitch.value}px`,
      '--rows-below': `${Math.max(0, rows.value.length - to.value) * pitch.value}px`,
    })),
  }
}
