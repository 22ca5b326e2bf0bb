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
  /** False if the request was lost or refused. */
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
 * For data that a form reads after a choice and sends later: `const readBeforeSubmit = useReadsBeforeSubmit()`, then
 * `await readBeforeSubmit('payee', getPayee(id))`. Each `useSubmit` of this component, or of one around it, waits for the answer. As with
 * `useTakeLatest`, a newer request with the same name replaces the older one, whose `await` never ends: the name may be a line, or
 * `Symbol()` for a request that nothing replaces. `readBeforeSubmit.drop()` gives up all requests, as when a form is emptied.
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
 * For a field that can't take what was typed: `refuse(why)` tells the user. If the click that has left the field was on "save", the
 * form isn't stored with the former value.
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
 * For a field whose content may still be on its way, such as files: each `useSubmit` of the form around it waits for `complete`. If
 * that gives false, nothing is stored; the field has told the user why.
 */
export function useHold(...hold: Hold) {
  const field = getCurrentInstance()
  holds.set(field, hold)
  onScopeDispose(() => holds.delete(field))
}

const within = (part: Form, form: Form): boolean => part === form || (!!part && within(part.parent, form))

/** Whether a field with `useHold` within this component is still `sending`. */
export function useSending() {
  const form = getCurrentInstance()
  return () => [...holds].some(([field, [sending]]) => sending.value && within(field, form))
}

const readBy = (form: Form) => [...readings].filter((reading) => within(reading.form, form))

/** Waits for all requests of a form. False if one of them failed, which the user has been told, or if the form is gone. */
async function allCame(form: Form) {
  let came = true
  for (let own = readBy(form); own.length; own = readBy(form)) {
    came = (await Promise.all(own.map((reading) => reading.came))).every(Boolean) && came
    // An answer may lead to a further request.
    await sleep(0)
  }
  return came && !form?.isUnmounted
}

/** For `useSubmit`: whether the form is complete, once its requests and fields are ready; undefined if it waits for none. */
export function whatIsNeeded(form: Form) {
  const held = [...holds].flatMap(([field, [, complete]]) => (form && within(field, form) && complete()) || [])
  if (held.length || readBy(form).length)
    return Promise.all([...held, allCame(form)]).then((came) => came.every(Boolean))
}
