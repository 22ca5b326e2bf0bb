// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { $tmMessage } from '../../util/toast'
import { droppedFiles, ignoreStrayDrops } from './drops'

vi.mock('../../util/toast', () => ({ $tmMessage: vi.fn() }))

// The listeners sit on the window and are never removed, so one call serves the whole run.
ignoreStrayDrops()

test('a file that is dropped beside its zone, or a link, opens nothing; texts go into fields', () => {
  document.body.innerHTML = '<main></main><input />'
  const [screen, field] = document.body.children
  const isLeftToBrowser = (target: Element, type: string) => {
    const event = new Event('drop', { bubbles: true, cancelable: true })
    // `dispatchEvent` returns false once a listener has called `preventDefault`; true means that
    // the browser would carry out the drop itself.
    return target.dispatchEvent(Object.assign(event, { dataTransfer: { types: [type] } }))
  }
  expect(isLeftToBrowser(screen, 'Files')).toBe(false)
  expect(isLeftToBrowser(screen, 'text/uri-list')).toBe(false)
  // A field takes text but no files: without this distinction, a file dropped on an input would
  // open in place of the page.
  expect(isLeftToBrowser(field, 'Files')).toBe(false)
  expect(isLeftToBrowser(field, 'text/plain')).toBe(true)
})

test('a picture of a web page that comes without its file must be pasted', () => {
  const picture = new File(['x'], 'lamp.png')
  const markup = '<a href="/lamp"><img src="/lamp.png"></a>'
  const isAsked = (files: File[], html: string) => {
    // Cleared before each case, so that a message from an earlier one isn't counted.
    vi.mocked($tmMessage).mockClear()
    expect(droppedFiles({ dataTransfer: { files, getData: () => html } } as never)).toEqual(files)
    return vi.mocked($tmMessage).mock.calls.length > 0
  }
  // Only markup with an `<img` and no file leads to the message; a picture that did arrive, or
  // markup without one, stays silent.
  expect([isAsked([], markup), isAsked([picture], markup), isAsked([], '<p>lamp</p>')]).toEqual([true, false, false])
})
