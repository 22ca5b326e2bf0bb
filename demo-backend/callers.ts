import type { IncomingMessage } from 'node:http'

const thisMachine = /^(localhost|[\w.-]+\.localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i

/**
 * Any web page that the user visits can reach this machine's ports, from its own origin or under a name of its own that
 * leads here. Served are the client's page, whose origin is this machine or the desktop host's scheme, and programs.
 */
export function isOwnCaller({ headers: { host = '', origin = 'app://.' } }: IncomingMessage): boolean {
  return thisMachine.test(host) && (origin.startsWith('app://') || thisMachine.test(origin.replace(/^https?:\/\//, '')))
}
