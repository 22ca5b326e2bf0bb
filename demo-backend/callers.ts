import type { IncomingMessage } from 'node:http'

const thisMachine = /^(localhost|[\w.-]+\.localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i

/**
 * Any web page that the user visits can reach this machine's ports, from its own origin or under a name of its own that
 * leads here. Served are the client's page, whose origin is this machine or the desktop host's scheme, and programs.
 * Pictures and frames name no origin: foreign ones get files, but ask the services for nothing.
 */
export function isOwnCaller({ url = '', headers }: IncomingMessage): boolean {
  const embedded = headers['sec-fetch-site'] === 'cross-site' && /^\/+(api|email)\//i.test(url)
  const { host = '', origin = embedded ? '' : 'app://.' } = headers
  return thisMachine.test(host) && (origin.startsWith('app://') || thisMachine.test(origin.replace(/^https?:\/\//, '')))
}
