import type { Server } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import { pushCodes, type PushKind } from '../src/foundation/util/pushKinds'
import { isOwnCaller } from './callers'
import { withFileAddresses } from './files'
import { isActiveUser } from './people'

export interface PushMessage {
  kind: PushKind
  msg?: string
  data?: unknown
  /** For a file from a phone: the key of the code that the phone has read. */
  key?: string
}

interface Listener {
  userId: number
  /** The account that has logged in: the user's own, or a shadow account in the user's name. */
  account: number
  origin: string
  /** The desktop client, which sends queued letters; a browser doesn't. */
  desktop: boolean
}

const listeners = new Map<WebSocket, Listener>()

export function push(userId: number | 'all', { kind, msg = '', data = null, key }: PushMessage, account?: number) {
  for (const [socket, listener] of listeners) {
    if (userId !== 'all' && userId !== listener.userId) continue
    if (account && account !== listener.account) continue
    socket.send(withFileAddresses(JSON.stringify({ code: pushCodes[kind], msg, data, key }), listener.origin))
  }
}

/** Whether the user has the desktop client open. */
export const atDesk = (userId: number) =>
  [...listeners.values()].some((listener) => listener.userId === userId && listener.desktop)

/** The accounts whose clients listen for a user. */
export const accountsAt = (userId: number) =>
  new Set([...listeners.values()].filter((listener) => listener.userId === userId).map(({ account }) => account))

/** Closes the user's channels for good: the client doesn't come back after this code. */
export function signOutChannels(id: number) {
  for (const [socket, { userId, account }] of listeners) if ([userId, account].includes(id)) socket.close(1003)
}

function tokenIn(frame: string): string {
  try {
    return String(JSON.parse(frame).token ?? '')
  } catch {
    return ''
  }
}

/** A channel's first message is the user's login token: until it fits the address, nothing is pushed. */
export function openPushChannel(
  server: Server,
  userOf: (token: string) => { id: number } | undefined,
  accountOf: (token: string) => { id: number },
  opened: (token: string) => void,
) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 65536 })
  server.on('upgrade', (request, stream, head) => {
    const address = new URL(request.url ?? '/', 'http://localhost')
    const [, kind, id] = /^([ew])(\d+)$/.exec(address.searchParams.get('id') ?? '') ?? []
    if (address.pathname.toLowerCase() !== '/api/webscoket/get' || !isActiveUser(id) || !isOwnCaller(request)) {
      stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, stream, head, (socket) => {
      socket.once('message', (first) => {
        const token = tokenIn(String(first))
        const userId = Number(id)
        if (userOf(token)?.id !== userId) return socket.terminate()
        const origin = 'http://' + request.headers.host
        listeners.set(socket, { userId, account: accountOf(token).id, origin, desktop: kind === 'e' })
        opened(token)
        socket.on('message', (frame) => {
          if (String(frame) === 'hello service')
            socket.send(JSON.stringify({ code: pushCodes.alive, msg: '', data: null }))
        })
      })
      socket.on('close', () => listeners.delete(socket))
      socket.on('error', () => socket.terminate())
    })
  })
  return () => {
    for (const socket of sockets.clients) socket.terminate()
  }
}
