// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { useSubmit } from '../forms/useSubmit'
import { useReadsBeforeSubmit } from './useReadsBeforeSubmit'

/** A form whose fields read in a component of their own. */
function openForm() {
  // A spy in place of the real request, so the tests count how often the form is really sent.
  const sent = vi.fn(async () => undefined)
  // Filled from two setups: the outer component adds what `useSubmit` returns, the inner one
  // `needed`. Both have run when `mount` returns, so the spread below finds all of it.
  const form = {} as ReturnType<typeof useSubmit> & { needed: ReturnType<typeof useReadsBeforeSubmit> }
  const Fields = defineComponent(() => {
    form.needed = useReadsBeforeSubmit()
    return () => null
  })
  const screen = mount(
    defineComponent(() => {
      Object.assign(form, useSubmit(sent))
      return () => h(Fields)
    }),
  )
  return { sent, screen, ...form }
}
function late<T>() {
  let answer!: (reply: T) => void
  return { work: new Promise<T>((resolve) => (answer = resolve)), answer: (reply: T) => answer(reply) }
}
const settled = async () => {
  // Flushing promises alone isn't enough: `allCame` sleeps between its rounds, so a real timer has
  // to pass.
  await new Promise((resolve) => setTimeout(resolve, 5))
  await flushPromises()
}

test('what a form still reads is there before it is sent, with what follows from it', async () => {
  const { sent, needed, submit, busy } = openForm()
  const [supplier, contacts, overtaken] = [late(), late(), late()]
  const read: unknown[] = []
  const choose = async (work: Promise<unknown>) => {
    read.push(await needed('supplier', work))
    read.push(await needed('contacts', contacts.work))
  }
  void choose(overtaken.work)
  // Takes the name "supplier" from the call above, whose `await` then never ends; that call never
  // gets as far as the contacts.
  void choose(supplier.work)
  void submit()
  supplier.answer('B')
  await settled()
  // "B" has led to the request for contacts, which `allCame` finds in its next round, so `submit`
  // still waits.
  expect([sent.mock.calls.length, busy.value]).toEqual([0, true])
  contacts.answer('b@b.com')
  await settled()
  expect([sent.mock.calls.length, busy.value]).toEqual([1, false])
  overtaken.answer('A')
  await settled()
  expect(read).toEqual(['B', 'b@b.com'])
})

// `drop` ends a reading as if it had come, so the form is sent once. Unmounting drops it too, but
// `allCame` then sees `isUnmounted` and gives false.
test.each<[string, (form: ReturnType<typeof openForm>, one: ReturnType<typeof late>) => unknown, number]>([
  ['refused', (_, { answer }) => answer({ ok: false }), 0],
  ['given up', ({ needed }) => needed.drop(), 1],
  ['unanswered when the form is closed', ({ screen }) => screen.unmount(), 0],
])('a reading that is %s', async (_name, end, times) => {
  const form = openForm()
  const one = late()
  void form.needed(1, one.work)
  void form.submit()
  end(form, one)
  await settled()
  expect(form.sent).toHaveBeenCalledTimes(times)
})
