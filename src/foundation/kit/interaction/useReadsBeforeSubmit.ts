import {
  getCurrentInstance,
  getCurrentScope,
  onScopeDispose,
  shallowReactive,
  type ComponentInternalInstance,
  type Ref,
} from 'vue'
import { sleep } from '../../util/timing'
import { $tmMessage } from '../../util/toast'
import { delays } from './delays'

type Form = ComponentInternalInstance | null

interface Reading {
  form: Form
  /** False if it was lost or refused. */
  came: Promise<boolean>
  end(came: boolean): void
}
const readings = new Set<Reading>()

function begin(form: Form) {
  const reading = { form } as Reading
  reading.came = new Promise((resolve) => {
    reading.end = (came) => {
      readings.delete(reading)
      resolve(came)
    }
  })
  readings.add(reading)
  return reading
}

/**
 * What a form reads after a click and then sends: `const needed = useReadsBeforeSubmit()`, `await needed('payee', getPayee(id))`.
 * Each `useSubmit` of this component, or of one around it, waits for it by itself. As with `useTakeLatest`, a newer reading
 * of the same name overtakes the older one, which never goes on: name lines by themselves, and by `Symbol()` what nothing
 * overtakes. `needed.drop()` gives all of them up, as when a form is emptied.
 */
export function useReadsBeforeSubmit() {
  const form = getCurrentInstance()
  const newest = new Map<unknown, Reading>()
  function drop() {
    for (const reading of newest.values()) reading.end(true)
    newest.clear()
  }
  if (getCurrentScope()) onScopeDispose(drop)

  function needed<T>(name: unknown, work: Promise<T> | T): Promise<T> {
    newest.get(name)?.end(true)
    const reading = begin(form)
    newest.set(name, reading)
    return new Promise((resolve, reject) => {
      const end = (came: boolean, tell: () => void) => {
        if (newest.get(name) !== reading) return
        newest.delete(name)
        tell()
        reading.end(came)
      }
      Promise.resolve(work).then(
        (answer) => end((answer as { ok?: boolean } | undefined)?.ok !== false, () => resolve(answer)),
        (failure) => end(false, () => reject(failure)),
      )
    })
  }
  return Object.assign(needed, { drop })
}

/**
 * For a field that can't take what was typed: `refuse(why)` tells the user, and the click that left the field, and may be one
 * that stores, stores nothing in its place.
 */
export function useRefusal() {
  const field = getCurrentInstance()
  return (why?: string) => {
    if (why) $tmMessage(why, 'warning')
    const reading = begin(field)
    setTimeout(() => reading.end(false), delays.click)
  }
}

type Hold = [sending: Ref<boolean>, complete: () => Promise<boolean> | undefined]
const holds = shallowReactive(new Map<Form, Hold>())

/**
 * For a field that may lack what the user has put into it, as files: asked by each click that stores the form around it.
 * The click waits for `complete`; if that is false, it stores nothing, as the user has been told.
 */
export function useHold(...hold: Hold) {
  const field = getCurrentInstance()
  holds.set(field, hold)
  onScopeDispose(() => holds.delete(field))
}

const within = (part: Form, form: Form): boolean => part === form || (!!part && within(part.parent, form))

/** Tells what stands around such fields whether one of them is still `sending`. */
export function useSending() {
  const form = getCurrentInstance()
  return () => [...holds].some(([field, [sending]]) => sending.value && within(field, form))
}

const readBy = (form: Form) => [...readings].filter((reading) => within(reading.form, form))

/** Waits for all that a form reads. False if some of it didn't come, as the user has been told, or if the form is gone. */
async function allCame(form: Form) {
  let came = true
  for (let own = readBy(form); own.length; own = readBy(form)) {
    came = (await Promise.all(own.map((reading) => reading.came))).every(Boolean) && came
    // What follows from an answer may be another question.
    await sleep(0)
  }
  return came && !form?.isUnmounted
}

/** For `useSubmit`: undefined if the form waits for nothing. */
export function whatIsNeeded(form: Form) {
  const held = [...holds].flatMap(([field, [, complete]]) => (form && within(field, form) && complete()) || [])
  if (held.length || readBy(form).length)
    return Promise.all([...held, allCame(form)]).then((came) => came.every(Boolean))
}
