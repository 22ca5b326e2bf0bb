import { onScopeDispose, ref } from 'vue'
import type { NoticeRecord } from '../app/area'
import { basicinfo, relayedAddress } from '../app/config'
import { isDesktop } from '../app/bridge'
import { language } from '../i18n'
import { currentUser, storedToken } from '../session/session'
import { Observer, Subject } from '../util/observers'
import { pushCodes, type PushKind } from '../util/pushKinds'
import { lastInvalidation } from './lastInvalidation'
import { readAnswer } from './readAnswer'

/** A message that the service pushes. For the kind "notice", `data` is a `NoticeRecord`. */
export interface PushMessage {
  kind: PushKind
  msg?: string
  data?: unknown
  /** For files from a phone: the key in the QR code that the phone has read. */
  key?: string
}

const helloInterval = 25_000
/** How long the answer to a hello may take, and the pause before the client connects again. */
const retryDelay = 8000
/** The code with which the service closes the connection when it signs the user out. */
const signedOut = 1003

/** Whether the client is connected. Only then can searches show their steps. */
export const pushReady = ref(false)

const listeners = new Subject<PushMessage>()
let close: (() => void) | undefined

export function pushAddress() {
  const client = `id=${isDesktop ? 'e' : 'w'}${currentUser().id}&lang=${language}`
  return relayedAddress(`${basicinfo.baseurl}/api/WebScoket/get?${client}`).replace(/^http/, 'ws')
}

/** Connects, and reconnects until `closePush` is called or the service signs the user out. */
export function openPush() {
  closePush()
  const address = pushAddress()
  let socket: WebSocket | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Messages may have been missed since the last one. */
  let interrupted = false

  /** Replaces the former timer: only one step is planned at a time. */
  function schedule(run: () => void, delay: number) {
    clearTimeout(timer)
    timer = setTimeout(run, delay)
  }

  function connect() {
    socket?.close()
    // Events of a former socket may still come: they are ignored.
    const newSocket = (socket = new WebSocket(address))
    newSocket.onopen = () => {
      if (newSocket !== socket) return
      // The address only names the user. The service pushes nothing until the token has proved that it is he.
      newSocket.send(JSON.stringify({ token: storedToken() }))
      markAlive()
    }
    newSocket.onmessage = ({ data }) => {
      if (newSocket === socket) receive(data)
    }
    newSocket.onclose = ({ code }) => {
      if (newSocket !== socket) return
      markLost()
      if (code === signedOut) clearTimeout(timer)
    }
  }

  function markAlive() {
    if (interrupted) lastInvalidation.value = { lost: true }
    interrupted = false
    pushReady.value = true
    schedule(sayHello, helloInterval)
  }

  function sayHello() {
    socket?.send('hello service')
    schedule(markLost, retryDelay)
  }

  /** Connects again after a pause, unless a message comes meanwhile on the old connection. */
  function markLost() {
    pushReady.value = false
    interrupted = true
    schedule(connect, retryDelay)
  }

  function receive(text: unknown) {
    const message = readMessage(text)
    if (message?.kind === 'notice')
      lastInvalidation.value = { noticeAbout: (message.data as NoticeRecord | null)?.sourceid }
    if (!pushReady.value || message?.kind === 'alive') markAlive()
    if (message && message.kind !== 'alive') listeners.notifyObserver(message)
  }

  close = () => {
    clearTimeout(timer)
    const last = socket
    socket = undefined
    last?.close()
  }
  connect()
}

export function closePush() {
  close?.()
  close = undefined
  pushReady.value = false
}

function readMessage(text: unknown): PushMessage | undefined {
  try {
    const { code, ...message } = readAnswer(String(text)) as Omit<PushMessage, 'kind'> & { code: number }
    const kind = (Object.keys(pushCodes) as PushKind[]).find((name) => pushCodes[name] === code)
    if (kind) return { ...message, kind }
  } catch {
    // No JSON.
  }
  console.warn('The service has pushed a message that the client does not know:', text)
}

/**
 * Calls `handle` for each pushed message while the calling component exists. The newest listener is called first; if it returns
 * true, the others don't get the message.
 */
export function useSocketObserver(handle: (message: PushMessage) => unknown) {
  const observer = new Observer<PushMessage>()
  observer.update = handle
  listeners.addObserver(observer)
  onScopeDispose(() => listeners.deleteObserver(observer))
}
