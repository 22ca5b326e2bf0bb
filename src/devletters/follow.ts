import { onScopeDispose } from 'vue'
import { onShown, useScreenTab, type Answer } from '@/foundation'
import { useLatest } from '@/foundation/kit'

/** Reads every few seconds how things stand, as long as somebody looks and they are still moving. */
export function follow<T>(moves: () => boolean, read: () => Promise<Answer<T>>, take: (now: T | undefined) => void) {
  const { inFront } = useScreenTab()
  const newest = useLatest()
  async function look() {
    if (!inFront.value || !moves()) return
    const reply = await newest(read()).catch(() => undefined)
    if (reply?.ok) take(reply.data)
  }
  onShown(look)
  const timer = setInterval(look, 5000)
  onScopeDispose(() => clearInterval(timer))
}
