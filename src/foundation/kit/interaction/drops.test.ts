// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ignoreStrayDrops } from './drops'

ignoreStrayDrops()

test('a file that is dropped beside its zone, or a link, opens nothing; texts go into fields', () => {
  document.body.innerHTML = '<main></main><input />'
  const [screen, field] = document.body.children
  const isLeftToBrowser = (target: Element, type: string) => {
    const event = new Event('drop', { bubbles: true, cancelable: true })
    return target.dispatchEvent(Object.assign(event, { dataTransfer: { types: [type] } }))
  }
  expect(isLeftToBrowser(screen, 'Files')).toBe(false)
  expect(isLeftToBrowser(screen, 'text/uri-list')).toBe(false)
  expect(isLeftToBrowser(field, 'Files')).toBe(false)
  expect(isLeftToBrowser(field, 'text/plain')).toBe(true)
})
