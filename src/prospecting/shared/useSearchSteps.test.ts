/*
 * Plays push messages into two overlapping searches and checks which one each message moves. The
 * foundation module is replaced, so `say` reaches the listeners directly, and the requests end
 * only when the test resolves them.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { emitBusEvent } from '@/foundation'
import { useSearchSteps } from './useSearchSteps'

/**
 * `vi.mock` is moved above the imports, so the array its factory uses has to be hoisted, too.
 */
const { listeners } = vi.hoisted(() => ({ listeners: [] as ((message: object) => unknown)[] }))
vi.mock('@/foundation', () => ({
  emitBusEvent: vi.fn(),
  pushReady: { value: true },
  useSocketObserver: (hear: (message: object) => unknown) => listeners.unshift(hear),
}))
/** The newest listener is the first, and may keep a message from the others. */
const say = (data: number) => listeners.some((hear) => hear({ kind: 'companySearch', data }) === true)

test("two searches of the same kind show their own steps, though the messages don't name the search", async () => {
  const ends: (() => void)[] = []
  const request = () => new Promise<void>((end) => ends.push(end))
  const [closed, open] = [1, 2].map(() => effectScope().run(() => useSearchSteps('companySearch'))!)
  const steps = () => [closed.step.value, open.step.value]

  const first = closed.follow(request())
  // Only the first search is running, so it takes all three steps.
  for (const step of [1, 2, 3]) say(step)
  const second = open.follow(request())
  // The searches stand at 3 and 1, so neither is behind step 1 and nothing moves.
  say(1)
  expect(steps()).toEqual([3, 1])
  // Both are behind step 4; the one at 3 is closer and takes it.
  say(4)
  expect(steps()).toEqual([4, 1])
  // Only the second search is still below 2.
  say(2)
  expect(steps()).toEqual([4, 2])

  ends[0]()
  await first
  expect(steps()).toEqual([0, 2])
  expect(emitBusEvent).toHaveBeenCalledWith('webSearchEnded')
  ends[1]()
  await second
  expect(steps()).toEqual([0, 0])
})
