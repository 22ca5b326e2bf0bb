import { computed, nextTick, onBeforeUnmount, ref, shallowRef, watch, type Ref } from 'vue'

const around = 50
const worthIt = 160

/**
 * Of a long list only the rows near the visible ones are drawn; empty space stands for the others.
 * `scroller` gives the scrolling element once the table is drawn, `body` the element that holds the rows.
 */
export function useRowWindow<Row>(
  rows: Ref<Row[]>,
  scroller: () => HTMLElement | null,
  body: () => HTMLElement | null,
) {
  const first = ref(0)
  const pitch = ref(33)
  const visible = ref(30)
  const watched = shallowRef<HTMLElement | null>(null)
  const windowed = computed(() => rows.value.length > worthIt)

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

  function measure() {
    const height = body()?.offsetHeight
    const drawn = Math.min(to.value, rows.value.length) - from.value
    if (height && drawn > 0) pitch.value = height / drawn
    visible.value = Math.ceil((watched.value?.clientHeight ?? 1000) / pitch.value)
  }

  function release() {
    clearTimeout(pause)
    watched.value?.removeEventListener('scroll', follow)
    watched.value = null
  }

  watch(
    rows,
    async () => {
      first.value = 0
      await nextTick()
      release()
      const element = scroller()
      if (!element) return
      element.scrollTop = 0
      if (!windowed.value) return
      watched.value = element
      measure()
      element.addEventListener('scroll', follow, { passive: true })
    },
    { flush: 'post', immediate: true },
  )
  onBeforeUnmount(release)

  return {
    drawn: computed(() => (windowed.value ? rows.value.slice(from.value, to.value) : rows.value)),
    space: computed(() => ({
      '--rows-above': `${from.value * pitch.value}px`,
      '--rows-below': `${Math.max(0, rows.value.length - to.value) * pitch.value}px`,
    })),
  }
}
