import { onScopeDispose } from 'vue'
import { onShown, useScreenTab, type Answer } from '@/foundation'
import { useTakeLatest } from '@/foundation/kit'

/** Calls `read` every `seconds` while the tab is in front and `moves()` holds; `take` gets the answers. */
export function follow<T>(
  moves: () => boolean,
  read: () => Promise<Answer<T>>,
  take: (now: T | undefined) => void,
  seconds = 5,
) {
  const { inFront } = useScreenTab()
  const takeLatest = useTakeLatest()
  async function look() {
    if (!inFront.value || !moves()) return
    const reply = await takeLatest(read()).catch(() => undefined)
    if (reply?.ok) take(reply.data)
  }
  onShown(look)
  const timer = setInterval(look, seconds * 1000)
  onScopeDispose(() => clearInterval(timer))
}
