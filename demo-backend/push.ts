import type { Server } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import { isOwnCaller } from './callers'
import { localise } from './files'
import { users } from './seed/organisation'

export interface PushMessage {
  code: number
  msg?: string
  data?: unknown
}

interface Listener {
  userId: number
  origin: string
  /** The desktop client, which sends queued letters; a browser doesn't. */
  desktop: boolean
}

const listeners = new Map<WebSocket, Listener>()

export function push(userId: number | 'all', { code, msg = '', data = null }: PushMessage) {
  for (const [socket, listener] of listeners) {
    if (userId !== 'all' && userId !== listener.userId) continue
    socket.send(localise(JSON.stringify({ code, msg, data }), listener.origin))
  }
}

/** Whether the user has the desktop client open. */
export const atDesk = (userId: number) => [...listeners.values()].some((one) => one.userId === userId && one.desktop)

/** Closes the user's channels for good: the client doesn't come back after this code. */
export function signOutChannels(userId: number) {
  for (const [socket, listener] of listeners) if (listener.userId === userId) socket.close(1003)
}

export function openPushChannel(server: Server, opened: (userId: number) => void) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 65536 })
  server.on('upgrade', (request, stream, head) => {
    const address = new URL(request.url ?? '/', 'http://localhost')
    const [, kind, id] = /^([ew])(\d+)$/.exec(address.searchParams.get('id') ?? '') ?? []
    const known = users.get(id)?.state === 1
    if (address.pathname.toLowerCase() !== '/api/webscoket/get' || !known || !isOwnCaller(request)) {
      stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, stream, head, (socket) => {
      listeners.set(socket, { userId: Number(id), origin: 'http://' + request.headers.host, desktop: kind === 'e' })
      socket.on('message', (frame) => {
        if (String(frame) === 'hello service') socket.send(JSON.stringify({ code: 1, msg: '', data: null }))
      })
      socket.on('close', () => listeners.delete(socket))
      socket.on('error', () => socket.terminate())
      opened(Number(id))
    })
  })
  return () => {
    for (const socket of listeners.keys()) socket.terminate()
  }
}
