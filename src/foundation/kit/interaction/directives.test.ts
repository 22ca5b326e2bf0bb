// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, withDirectives } from 'vue'
import { vPasteImage } from './directives'

// happy-dom computes no layout, so visibility is simply answered with true. The other exports of
// the module stay real.
vi.mock('./layers', async (original) => ({ ...(await original<object>()), isVisible: () => true }))

test('a picture is pasted, and takes no marked text away; cells of a spreadsheet go into the field as text', () => {
  const handler = vi.fn()
  const form = mount(
    defineComponent(() => () => [h('input'), withDirectives(h('div'), [[vPasteImage, { handler }]])]),
    { attachTo: document.body },
  )
  // The number of calls adds up over both pastes, as the spy is not cleared between them; the
  // order of the two matters.
  const paste = (text: string) => {
    const items = [{ kind: 'file', type: 'image/png', getAsFile: () => new File([], 'cells.png') }]
    const event = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), {
      clipboardData: { items, getData: () => text },
    })
    // The event starts at the input and bubbles up to the document, where the directive listens.
    // The element with the directive needn't contain the field.
    form.get('input').element.dispatchEvent(event)
    return [handler.mock.calls.length, event.defaultPrevented]
  }
  // '12,500' is text for a field, so the picture is left alone. With '' there is no text, and the
  // handler gets the picture.
  expect([paste('12,500'), paste('')]).toEqual([
    [0, false],
    [1, true],
  ])
})
