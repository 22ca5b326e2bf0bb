// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { openWebsite } from './openWebsite'

/**
 * Vitest moves `vi.mock` above the imports, so the object that it returns has to be hoisted as
 * well. The cases switch `isDesktop` on it between calls.
 */
const host = vi.hoisted(() => ({ isDesktop: true, electronApi: { async: { shell: { openExternal: vi.fn() } } } }))
vi.mock('../app/bridge', () => host)

// Vitest runs a function returned from `beforeEach` as cleanup, and a spy is a function: `void`
// withholds it.
beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue())

test.each([
  [' www.example.com\n', 'http://www.example.com', '//www.example.com'],
  ['https://example.com/a', 'https://example.com/a', 'https://example.com/a'],
  ['httpd.example.com', 'http://httpd.example.com', '//httpd.example.com'],
])('%s opens outside the client', (address, onDesktop, inBrowser) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  host.isDesktop = true
  openWebsite(address)
  expect(host.electronApi.async.shell.openExternal).toHaveBeenLastCalledWith(onDesktop)
  host.isDesktop = false
  openWebsite(address)
  expect(open.mock.lastCall?.[0]).toBe(inBrowser)
  for (const nonsense of ['', "javascript:alert('x')", 'see the mail of 3 May']) openWebsite(nonsense)
  expect(open).toHaveBeenCalledOnce()
  open.mockRestore()
})
