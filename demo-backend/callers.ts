import type { IncomingMessage } from 'node:http'

const thisMachine = /^(localhost|[\w.-]+\.localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i

/** Requests of the demo's own WhatsApp Web page, which the browser shows under the address of the real one. */
export const isPlayedPage = ({ url = '', headers }: IncomingMessage) =>
  url.startsWith('/outside/whatsapp/') && headers.origin === 'https://web.whatsapp.com'

/** The decoded path: `/%61pi/x` is the same as `/api/x`. */
function pathOf(url: string) {
  const { pathname } = new URL(url, 'http://localhost')
  try {
    return decodeURIComponent(pathname)
  } catch {
    return pathname
  }
}

/**
 * Whether a request comes from the client or a program on this machine. Any web page that the user visits can send
 * requests to this machine's ports, from its own origin or under a host name of its own that leads here: these are
 * refused. The client's page has this machine or the desktop host's scheme (`app:`) as its origin. Pictures and frames
 * send no origin: those of foreign pages may load files, but not call the services.
 */
export function isOwnCaller(request: IncomingMessage): boolean {
  const { url = '', headers } = request
  const embedded = headers['sec-fetch-site'] === 'cross-site' && /^\/+(api|email)\//i.test(pathOf(url))
  const { host = '', origin = embedded ? '' : 'app://.' } = headers
  const isClient = origin.startsWith('app://') || thisMachine.test(origin.replace(/^https?:\/\//, ''))
  return thisMachine.test(host) && (isClient || isPlayedPage(request))
}
