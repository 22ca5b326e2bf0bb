// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { KeyboardSubject } from './keyboard'
import { Observer, Subject } from './observers'

/**
 * Returns the observer, since `deleteObserver` finds it by identity.
 */
function observe(subject: Subject<string>, update: (data: string) => unknown) {
  const observer = new Observer<string>()
  observer.update = update
  subject.addObserver(observer)
  return observer
}

test('the newest observer is notified first and may consume the event', () => {
  const subject = new Subject<string>()
  const seen: string[] = []
  observe(subject, () => seen.push('a'))
  // `push` returns the new length, which is not `true` and lets the event pass; `&& true` is what
  // consumes it. The first event therefore ends at "cb", and the second, without this observer,
  // adds "ca".
  const b = observe(subject, () => seen.push('b') && true)
  observe(subject, () => seen.push('c'))
  subject.notifyObserver('x')
  subject.deleteObserver(b)
  // A second removal must find nothing and leave the other observers alone.
  subject.deleteObserver(b)
  subject.notifyObserver('x')
  expect(seen.join('')).toBe('cbca')
})

test('observers may leave, join and fail during an event', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const subject = new Subject<string>()
  const seen: string[] = []
  const oldest = observe(subject, () => seen.push('oldest'))
  observe(subject, () => seen.push('old'))
  observe(subject, () => {
    throw new Error('broken screen')
  })
  // Being the newest, it runs first. The event goes through a copy of the list, so "late" isn't
  // reached, while "oldest" is skipped because membership is checked again before each call. The
  // error in between is logged and doesn't keep "old" from its turn.
  const leaving = observe(subject, () => {
    subject.deleteObserver(leaving)
    subject.deleteObserver(oldest)
    observe(subject, () => seen.push('late'))
  })
  subject.notifyObserver('x')
  expect(seen).toEqual(['old'])
  expect(log).toHaveBeenCalledOnce()
})

test('a few keys are forwarded, but not those that an input method composes with, nor a held Enter', () => {
  const seen: string[] = []
  const observer = observe(KeyboardSubject, (key) => seen.push(key))
  const press = (key: string, more = {}) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more })
    return document.body.dispatchEvent(event)
  }
  // True: forwarding a key doesn't cancel it, so the comma still gets typed.
  expect(press(',')).toBe(true)
  press('a')
  press('Enter', { isComposing: true })
  press('Enter')
  press('Enter', { repeat: true })
  // The subject is shared by the whole module, so the observer has to leave; the last Enter shows
  // that it did.
  KeyboardSubject.deleteObserver(observer)
  press('Enter')
  expect(seen).toEqual([',', 'Enter'])
})
