import type { Client, Message, MessageMedia } from 'whatsapp-web.js'
import type { WebContents } from '#electron'
import { findChromiumPath } from './browserRuntime'
import type { WhatsappAccount, WhatsappCalls, WhatsappEvent, WhatsappMessage, WhatsappStart } from './channels'
import { requireHttps, endpoints } from './endpoints'
import { whatsAppLoginFolder } from './folders'
import { log as mainLog } from './log'
import { runCommand } from './processes'
import { anyWindow, onWindowClosed, sendToWindow } from './window'

const log = mainLog.scope('whatsapp')

/** The WhatsApp client. A machine has only one, which belongs to the window that started it last. */
interface Running {
  run: string
  owner: WebContents
  clientId: string
  client?: Client
  starting: boolean
  ended: boolean
  /** Set when the client is ready. */
  account?: WhatsappAccount
}

let running: Running | undefined

/** The window in which the user works with the client; none after he has ended the client himself. */
let user: WebContents | undefined

const tell = ({ owner, run }: Running, event: WhatsappEvent) => sendToWindow(owner, 'whatsapp', { ...event, run })

const library = async () => {
  const { default: classes } = await import('whatsapp-web.js')
  return classes
}

/** Time for the next window to take over the client: its page first checks whether WhatsApp can be reached. */
const handover = 20_000

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/** The library's own event handlers reject after their page has closed. Such a rejection must not end the host. */
process.on('unhandledRejection', (failure) => log.warn(failure))

const realPage = 'https://web.whatsapp.com'
const features = 'BackForwardCache,OptimizationGuideModelDownloading,TranslateUI'

/**
 * On Linux, Chromium's sandbox works neither for root nor where users can't create namespaces: Chromium wouldn't start.
 */
async function lacksSandbox() {
  if (process.platform !== 'linux') return false
  const restricted = '/proc/sys/kernel/apparmor_restrict_unprivileged_userns'
  return process.getuid?.() === 0 || !!(await runCommand(`! grep -qs 1 ${restricted} && unshare -Ur true`)).err
}

async function makeClient(clientId: string) {
  const { Client, LocalAuth } = await library()
  const { whatsappWeb = realPage } = await endpoints()
  requireHttps(whatsappWeb)
  const played = !whatsappWeb.startsWith(realPage)
  return new Client({
    authStrategy: new LocalAuth({ clientId, dataPath: whatsAppLoginFolder() }),
    authTimeoutMs: 210_000,
    // A test page replaces WhatsApp Web under the same address. It needs access to a service on this machine.
    webVersionCache: played ? { type: 'remote', remotePath: whatsappWeb, strict: true } : { type: 'none' },
    puppeteer: {
      headless: true,
      // Use a pipe, because other users of this machine could connect to a port.
      pipe: true,
      // The host closes the browser itself when it ends.
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      executablePath: findChromiumPath()?.exePath,
      args: [
        '--disable-setuid-sandbox',
        ...((await lacksSandbox()) ? ['--no-sandbox'] : []),
        '--disable-ipv6',
        '--disable-dev-shm-usage',
        `--disable-features=${features}${played ? ',LocalNetworkAccessChecks' : ''}`,
      ],
    },
  })
}

function bindEvents(made: Running, client: Client) {
  client.on('qr', (code) => tell(made, { kind: 'qr', code }))
  client.on('authenticated', () => tell(made, { kind: 'authenticated' }))
  client.on('auth_failure', (message) => tell(made, { kind: 'auth-failure', message }))
  client.on('disconnected', () => tell(made, { kind: 'disconnected' }))
  client.on('ready', () => {
    const { wid, pushname } = client.info
    made.account = { id: wid._serialized, name: pushname ?? '' }
    tell(made, { kind: 'ready', account: made.account })
  })
  client.on('message_create', (message) => {
    recordOf(message).then(
      (record) => tell(made, { kind: 'message', message: record }),
      (failure) => log.warn(failure),
    )
  })
}

const stateOf = async ({ client }: Running) => (client?.pupPage ? client.getState().catch(() => '') : '')

/**
 * Starts the client with the login that is stored under `clientId`, or asks for a new login. If the client already runs
 * with this login, the new page or window takes it over.
 */
export async function startWhatsapp(owner: WebContents, run: string, clientId: string): Promise<WhatsappStart> {
  user = owner
  const former = running
  const goesOn = former?.account && former.clientId === clientId && (await stateOf(former)) === 'CONNECTED'
  if (former?.account && goesOn && former === running) {
    tell(former, { kind: former.owner === owner ? 'disconnected' : 'taken' })
    Object.assign(former, { owner, run })
    tell(former, { kind: 'ready', account: former.account })
    return 'started'
  }

  const made: Running = { run, owner, clientId, starting: true, ended: false }
  const replaced = running
  running = made
  if (replaced) {
    tell(replaced, { kind: replaced.owner === owner ? 'disconnected' : 'taken' })
    await end(replaced)
  }
  try {
    const client = await makeClient(clientId)
    made.client = client
    bindEvents(made, client)
    if (made.ended) return 'cancelled'
    await client.initialize()
    // The library has no event for a browser that was killed.
    client.pupBrowser?.once('disconnected', () => {
      if (!made.ended) tell(made, { kind: 'disconnected' })
    })
    return made.ended ? 'cancelled' : 'started'
  } catch (failure) {
    log.warn('the client did not start', failure)
    return made.ended ? 'cancelled' : failureKind(failure)
  } finally {
    made.starting = false
  }
}

function failureKind(failure: unknown): WhatsappStart {
  const { name, message } = failure instanceof Error ? failure : { name: '', message: String(failure) }
  if (message.startsWith('The browser is already running for')) return 'held'
  return message === 'auth timeout' || name === 'TimeoutError' ? 'timeout' : 'failed'
}

/** Resolves when the browsers of all former clients have closed. */
let closing = Promise.resolve()

function end(ending: Running) {
  ending.ended = true
  if (running === ending) running = undefined
  const former = closing
  return (closing = closeBrowser(ending)
    .catch((failure) => log.warn(failure))
    .then(() => former))
}

async function closeBrowser(ending: Running) {
  // The library can close the browser only after it has started.
  while (ending.starting && !ending.client?.pupBrowser) await pause(50)
  // If the browser hangs, `checkWhatsAppProcess` kills it later.
  await Promise.race([ending.client?.destroy(), pause(10_000)])
}

/** Closes the client and its browser. Killing the browser could lose a new login. */
export async function endWhatsapp() {
  if (running) void end(running)
  await closing
}

/** Whether another window than this one uses the client. */
export const servesAnother = (window: WebContents) => !!running && running.owner !== window

onWindowClosed(async (closed) => {
  if (user !== closed) return
  user = undefined
  const heir = anyWindow()?.webContents
  if (heir) {
    sendToWindow(heir, 'whatsapp-free', '')
    await pause(handover)
  }
  if (running?.owner === closed) await end(running)
})

async function recordOf(message: Message): Promise<WhatsappMessage> {
  const raw = message.rawData as { caption?: string; thumbnail?: string; thumbnailHQ?: string }
  const quoted = message.hasQuotedMsg ? await message.getQuotedMessage().catch(() => undefined) : undefined
  const isChat = message.type === ('chat' as Message['type'])
  return {
    id: message.id._serialized,
    chatId: message.fromMe ? message.to : message.from,
    type: message.type,
    timestamp: message.timestamp,
    fromMe: message.fromMe,
    body: message.body,
    hasQuotedMsg: message.hasQuotedMsg,
    quotedMsgid: quoted?.id._serialized,
    hasMedia: message.hasMedia,
    caption: raw.caption,
    thumbnail: isChat ? raw.thumbnailHQ || raw.thumbnail : undefined,
    links: message.links ?? [],
    title: message.title,
    description: message.description,
    vCards: message.vCards,
    location: message.location?.description,
    pollName: message.pollName,
    pollOptions: message.pollOptions as unknown as WhatsappMessage['pollOptions'],
  }
}

const idOf = ({ _serialized: id }: { _serialized: string }) => id

type Call<Work> = Work extends (...values: infer Values) => infer Result
  ? (client: Client, ...values: Values) => Result
  : never

const calls: { [Name in keyof WhatsappCalls]: Call<WhatsappCalls[Name]> } = {
  state: (client) => client.getState(),
  async chats(client) {
    const chats = await client.getChats()
    return chats.map(({ id, name, isGroup, timestamp }) => ({ id: idOf(id), name, isGroup, timestamp }))
  },
  async chat(client, chatId) {
    const chat = await client.getChatById(chatId)
    return chat && { id: idOf(chat.id), name: chat.name, isGroup: chat.isGroup, timestamp: chat.timestamp }
  },
  async contact(client, contactId) {
    const { id, name, pushname, isMe, isMyContact, isUser } = await client.getContactById(contactId)
    return { id: idOf(id), name: name || pushname || '', isMe, isMyContact, isUser }
  },
  ids: (client, ids) => client.getContactLidAndPhone(ids),
  async messages(client, chatId, limit) {
    const chat = await client.getChatById(chatId)
    const messages = await chat.fetchMessages({ limit })
    return Promise.all(messages.map(recordOf))
  },
  async media(client, messageId) {
    const message = await client.getMessageById(messageId)
    const media = (await message?.downloadMedia()) as MessageMedia | undefined
    return media && { mimetype: media.mimetype, data: media.data, filename: media.filename ?? undefined }
  },
  async send(client, chatId, { text = '', media, caption, asDocument }) {
    const { MessageMedia } = await library()
    const content = media ? new MessageMedia(media.mimetype, media.data, media.filename) : text
    const sent = await client.sendMessage(chatId, content, { caption, sendMediaAsDocument: asDocument })
    return sent && recordOf(sent)
  },
  async logout(client, forget) {
    if (forget) await client.pupPage?.evaluate(() => localStorage.clear())
    if (running) running.ended = true
    await client.logout()
  },
  end: () => endWhatsapp(),
}

/** Runs a call of a page. Calls are refused from a page that no longer has the client; its `end` does nothing. */
export async function callWhatsapp(run: string, name: keyof WhatsappCalls, ...values: unknown[]): Promise<unknown> {
  if (running?.run !== run) {
    if (name === 'end') return
    throw new Error('This WhatsApp client has ended')
  }
  if (name === 'end' || name === 'logout') user = undefined
  if (name === 'end') return endWhatsapp()
  if (!Object.hasOwn(calls, name)) throw new Error(`No such call: ${name}`)
  if (!running.client) throw new Error('The WhatsApp client is starting')
  return (calls[name] as (...given: unknown[]) => unknown)(running.client, ...values)
}
