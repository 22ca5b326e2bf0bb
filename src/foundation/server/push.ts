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

/** What the service pushes; of a notice to the user, `data` is a `NoticeRecord`. */
export interface PushMessage {
  kind: PushKind
  msg?: string
  data?: unknown
  /** Of a file from a phone: the key within the code that was read. */
  key?: string
}

const heartbeat = 25_000
/** How long an answer may take, and how long the channel rests before it connects again. */
const patience = 8000
const signedOut = 1003

/** Whether messages arrive at this moment: searches show their steps only then. */
export const pushReady = ref(false)

const listeners = new Subject<PushMessage>()
let close: (() => void) | undefined

export function pushAddress() {
  const client = `id=${isDesktop ? 'e' : 'w'}${currentUser().id}&lang=${language}`
  return relayedAddress(`${basicinfo.baseurl}/api/WebScoket/get?${client}`).replace(/^http/, 'ws')
}

/** Connects, and stays connected until `closePush` or until the service signs the user out. */
export function openPush() {
  closePush()
  const address = pushAddress()
  let socket: WebSocket | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** After a break nobody knows what was missed. */
  let interrupted = false

  function next(run: () => void, delay: number) {
    clearTimeout(timer)
    timer = setTimeout(run, delay)
  }

  function connect() {
    socket?.close()
    const own = (socket = new WebSocket(address))
    own.onopen = () => {
      if (own !== socket) return
      // The address names the user; the service pushes nothing before it knows that it is he.
      own.send(JSON.stringify({ token: storedToken() }))
      alive()
    }
    own.onmessage = ({ data }) => {
      if (own === socket) receive(data)
    }
    own.onclose = ({ code }) => {
      if (own !== socket) return
      lost()
      if (code === signedOut) clearTimeout(timer)
    }
  }

  function alive() {
    if (interrupted) lastInvalidation.value = { lost: true }
    interrupted = false
    pushReady.value = true
    next(sayHello, heartbeat)
  }

  function sayHello() {
    socket?.send('hello service')
    next(lost, patience)
  }

  /** A silent connection is given up, unless it speaks again meanwhile. */
  function lost() {
    pushReady.value = false
    interrupted = true
    next(connect, patience)
  }

  function receive(text: unknown) {
    const message = readMessage(text)
    if (message?.kind === 'notice') lastInvalidation.value = { told: (message.data as NoticeRecord | null)?.sourceid }
    if (!pushReady.value || message?.kind === 'alive') alive()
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

/** Hears every push for as long as the calling component lives; the newest listener first, true ends a message's way. */
export function useSocketObserver(handle: (message: PushMessage) => unknown) {
  const observer = new Observer<PushMessage>()
  observer.update = handle
  listeners.addObserver(observer)
  onScopeDispose(() => listeners.deleteObserver(observer))
}
