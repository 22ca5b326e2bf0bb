// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { $tmMessage } from '../../util/toast'
import OptionSelect from './OptionSelect.vue'
import { useSubmit } from './useSubmit'

vi.mock('../../util/toast', () => ({ $tmMessage: vi.fn(), $mMessage: vi.fn() }))
// `use` reads the messages from the mock's calls, so those of an earlier test must be gone.
beforeEach(() => vi.clearAllMocks())

const listed = () => [...document.querySelectorAll('[role=option]')].map((item) => item.textContent!.trim())
/**
 * A timer runs after the pending promise callbacks, so Vue has updated the page by then.
 */
const drawn = () => new Promise((resolve) => setTimeout(resolve))

/** Fills in a select as users do: keys by their names, `away` for a press elsewhere, everything else is typed. */
async function use(props: object, steps: string) {
  const chosen = ref((props as { modelValue?: unknown }).modelValue)
  const taken: unknown[] = []
  // Records the emitted value and also hands it back as the model, as v-model does; later steps
  // thus start from the new choice.
  const take = (now: unknown) => taken.push((chosen.value = now))
  const select = mount(
    () => h(OptionSelect<unknown>, { options: [], ...props, modelValue: chosen.value, 'onUpdate:modelValue': take }),
    { attachTo: document.body },
  )
  const input = select.find('input')
  input.element.focus()
  for (const step of steps.split(' ')) {
    // Only the beginning is compared, with its capital letter, so "eur" is typed while "ArrowDown"
    // is pressed.
    const isKey = /^(Enter|Escape|Tab|Backspace|Arrow|Space)/.test(step)
    if (isKey) await input.trigger('keydown', { key: step.replace('Space', ' ') })
    else if (step !== 'away') await input.setValue(step.replace('_', ' ').replace('-', ''))
    // A dispatched Tab event doesn't move the focus, so the field is left by hand.
    if (['Tab', 'away'].includes(step)) input.element.blur()
    await drawn()
  }
  return {
    taken,
    select,
    said: vi
      .mocked($tmMessage)
      .mock.calls.map(([text]) => text)
      .join(),
  }
}

const currency = { options: ['USD', 'EUR', 'UAH'], modelValue: 'USD' }
const people = { options: ['Emma', 'Grace', 'Kevin'], modelValue: ['Emma', 'Grace'], multiple: true }
/**
 * "展" is part of "展会" but also a valid new text, so the cases can tell whether leaving the field
 * creates a text or picks the similar option.
 */
const source = { options: ['展会', '网站'], modelValue: '网站', allowCreate: true }

// The third column lists the emitted values, one entry per emission; with several choices an entry
// is the whole new array. An empty list means that the model stays untouched, as for "usd", which
// is chosen already. "eur away" takes the typed match, but "ArrowDown ArrowDown away" takes
// nothing: an option marked by arrows needs a key to confirm it.
test.each([
  [currency, 'eur Enter', ['EUR']],
  [currency, 'e Tab', ['EUR']],
  [currency, 'eur away', ['EUR']],
  [currency, 'u away', [], '“u”有多个匹配项，请从列表中选择'],
  [currency, 'xyz Enter Tab', [], '“xyz”在这里不能选择'],
  [currency, 'usd Enter away', []],
  // Given up, by Escape or letter by letter.
  [currency, 'eur Escape Enter Tab', []],
  [currency, 'eur - Enter Tab', []],
  [currency, 'ArrowDown ArrowDown Tab', ['EUR']],
  [currency, 'Space ArrowDown Space', ['EUR']],
  [currency, 'ArrowDown ArrowDown away', []],
  // Of several choices none is taken away but by the arrows, and by Backspace.
  [people, 'kev Enter Enter', [['Emma', 'Grace', 'Kevin']]],
  [people, 'gra Enter', []],
  [people, 'gra - Enter', []],
  [people, 'kev Escape Enter', []],
  [people, 'ArrowDown ArrowDown Enter Enter', [['Emma', 'Grace', 'Kevin']]],
  [people, 'ArrowDown ArrowUp Enter', [['Grace']]],
  [people, 'Backspace', [['Emma']]],
  [people, 'k Backspace', []],
  // New texts
  [source, '朋友 Enter', ['朋友']],
  [source, '展 away', ['展']],
  [source, '展会 Tab', ['展会']],
  [source, '展 ArrowDown Tab', ['展会']],
  [source, '朋友 Escape Enter away', []],
  [source, '朋友 - Enter', []],
])('%o: "%s" takes %j', async (props, steps, expected, message = '') => {
  // Messages are joined with commas, so "xyz Enter Tab" also proves that the error comes once and
  // not again on leaving.
  const { taken, said, select } = await use(props, steps)
  expect([taken, said]).toEqual([expected, message])
  select.unmount()
})

// Both texts also occur in less fitting names: "no. 27" in "Old No. 27" and "No. 270", "india" in
// "British Indian Ocean Territory". The option expected is not the first one that contains the
// text.
test.each([
  ['no._27 Enter', 27],
  ['india Tab', 1],
])('of many options the first ones are built, and "%s" takes the nearest of all: %s', async (steps, expected) => {
  const others = ['英属印度洋领地 ~ British Indian Ocean Territory', '印度 ~ India', 'Old No. 27']
  // The ids 0 to 2 get the special names; the others run from "No. 3" to "No. 299".
  const options = Array.from({ length: 300 }, (_, id) => ({ id, name: others[id] ?? `No. ${id}` }))
  const props = { options, value: 'id', label: 'name' }
  const open = await use(props, 'ArrowDown')
  expect(listed().length).toBeLessThan(100)
  // `listed` searches the whole document, so a select left mounted would mix its options with
  // those of the next one.
  open.select.unmount()
  const { taken, select } = await use(props, steps)
  expect(taken).toEqual([expected])
  select.unmount()
})

test('whoever takes a choice away stays there in the list', async () => {
  // The getter makes a new array at each rendering, like a parent that computes its options in the
  // template. The mark in the list must survive that. Emma, the first option, is chosen, so the
  // click below takes her away and the mark should stay at index 0.
  const { select } = await use({ ...people, get options() { return [...people.options] } }, 'ArrowDown') // prettier-ignore
  document.querySelector<HTMLElement>('[role=option]')!.click()
  await drawn()
  expect(select.find('input').attributes('aria-activedescendant')).toMatch(/-0$/)
  select.unmount()
})

test('an option whose name is missing is shown empty', async () => {
  const { select } = await use({ options: [{ id: 1 }], value: 'id', label: 'name', modelValue: 1 }, 'ArrowDown')
  expect(document.body.textContent).not.toContain('undefined')
  select.unmount()
})

test('what is typed before the list is there counts, and who stores the form at once stores it', async () => {
  const options = ref<string[]>([])
  const chosen = ref('')
  const stored: string[] = []
  const form = mount(
    defineComponent(() => {
      // Reads the choice when it runs, not when the button is clicked; storing too early would add
      // an empty text.
      const { submit } = useSubmit(async () => void stored.push(chosen.value))
      const take = (now: string) => (chosen.value = now)
      return () => [
        h(OptionSelect<string>, { options: options.value, modelValue: chosen.value, 'onUpdate:modelValue': take }),
        h('button', { onClick: submit }),
      ]
    }),
    { attachTo: document.body },
  )
  form.find('input').element.focus()
  await form.find('input').setValue('eur')
  form.find('input').element.blur()
  await form.find('button').trigger('click')
  // The click has happened, but "eur" can't be matched with an empty list, so the submit is still
  // waiting.
  expect(stored).toEqual([])
  options.value = ['USD', 'EUR']
  // Once the options arrive, "eur" becomes "EUR" and the waiting submit goes on by itself, without
  // a second click.
  await vi.waitFor(() => expect(stored).toEqual(['EUR']))
  form.unmount()
})
