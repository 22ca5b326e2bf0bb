/*
 * Serves the demo over HTTP on the local machine: calls of the service, stored files and, if a
 * folder is given, the built page. `answer` turns away foreign callers and then chooses by path
 * between runAction, sendFile and servePage. runAction reads the arguments, finds the user by
 * token, runs the action and puts its answer into an envelope. A refusal is an expected result
 * that the client gets to read, while an unexpected error travels up to openServer, which logs it
 * and answers with 500.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { readFile } from 'node:fs/promises'
import { extname, join, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { data, done, findAction, refuse, Refusal, type Action, type Answer, type Call } from './actions'
import { asAgreed, checkBody, watched } from './agreed'
import { isOwnCaller, isPlayedPage } from './callers'
import { disposition, withFileAddresses, withoutFileAddresses, removeStrayFiles, serveFile } from './files'
import { accountOf, renewOpened, renewOutdated, userOfToken } from './login'
import { may } from './people'
import { openPushChannel } from './push'
import type { User } from './seed/organisation'
import { entering } from './store'
import { textIn } from './texts'
import { languages, readIn } from './wording'

const root = fileURLToPath(new URL('..', import.meta.url))
/**
 * 256 MiB; a body of exactly this size still passes.
 */
const largestBody = 256 * 1024 * 1024

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.pdf': 'application/pdf',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
}

/** Whether requests and answers of this call have to be as `docs/openapi.json` lists them. */
const isAgreed = (path: string) => process.env.DEMO_ANSWERS === 'agreed' && /^\/(api|email)\//i.test(path)

async function readBody(request: IncomingMessage) {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request) {
    size += part.length
    // Checked before the part is kept, so memory use stays within the limit whatever length the
    // request claims. `refuse` throws, which ends the reading.
    if (size > largestBody) refuse('文件过大')
    parts.push(part)
  }
  return Buffer.concat(parts)
}

/** Reads the values of a request from its query and its body: JSON, or form fields with files. */
async function readArguments(request: IncomingMessage, address: URL, origin: string) {
  // If a name occurs twice in the query, the last value counts. Values from the body are assigned
  // later and replace those of the query.
  const args: Record<string, unknown> = Object.fromEntries(address.searchParams)
  const files: File[] = []
  const type = request.headers['content-type'] ?? ''
  const body = await readBody(request)
  if (!body.length) return { args, files }
  // Browsers send plain text to other origins without asking them first.
  if (/json|text\/plain/.test(type)) {
    // Checks the text as it was sent, before file addresses are replaced in it.
    if (isAgreed(address.pathname)) checkBody(address.pathname, request.method!, body.toString())
    const content = JSON.parse(withoutFileAddresses(body.toString(), origin))
    // Arguments are always an object, so a bare array becomes its `list`.
    Object.assign(args, Array.isArray(content) ? { list: content } : content)
  } else if (type.includes('form')) {
    // Response is used here only as a parser for forms. It needs the original content type,
    // because that holds the boundary between the parts.
    const form = await new Response(new Uint8Array(body), { headers: { 'content-type': type } }).formData()
    // For a repeated text field the last value stays, whereas all files are collected, without
    // their field names.
    for (const [name, value] of form) {
      if (typeof value === 'string') args[name] = withoutFileAddresses(value, origin)
      else files.push(value)
    }
  }
  return { args, files }
}

/** Wraps an answer in the envelope of its service. Refusals of the mail service stay Chinese: the client translates them. */
function envelope(answer: Answer | Refusal, mail: boolean, language: Call['language']) {
  if (answer instanceof Refusal) {
    if (mail) return { status: 0, errmsg: textIn('zh', answer.message, ...answer.values) }
    return { state_code: answer.code, state_text: textIn(language, answer.message, ...answer.values), Data: null }
  }
  // A "whole" answer brings its complete body and gets no envelope.
  if (answer.kind === 'whole') return answer.body
  const content = answer.kind === 'data' ? answer.data : null
  // Code 1 comes with data; 2 means that the call succeeded without any.
  const code = answer.kind === 'data' ? 1 : 2
  return mail ? { status: code, data: content, errmsg: '' } : { state_code: code, state_text: '', Data: content }
}

function send(response: ServerResponse, status: number, body: Buffer | string, headers: Record<string, string>) {
  response.writeHead(status, { 'x-content-type-options': 'nosniff', ...headers }).end(body)
}

/** Sends a file, or the part in the request's `range`: Safari plays films and sounds only in parts. */
function sendFile(response: ServerResponse, file: { content: Buffer; headers: Record<string, string> }, range = '') {
  const { content, headers } = file
  // Another form of range, such as a list of several, doesn't match and leaves both ends
  // undefined, so the whole file is sent. The ends are texts here: "0" counts as given, only "" as
  // absent.
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? []
  if (!(from || to) || (from && to && Number(from) > Number(to))) return send(response, 200, content, headers)
  const size = content.length
  // "-500" are the last 500 bytes.
  const start = from ? Number(from) : Math.max(size - Number(to), 0)
  // `end` is exclusive, but the header's last byte is inclusive. Of 1,000 bytes, "200-299" gives
  // 200 to 300 and a length of 100, and "900-5000" is cut to 900 to 1,000.
  const end = from && to ? Math.min(Number(to) + 1, size) : size
  // Also met by an empty file and by "-0", which starts at the very end.
  if (start >= size) return send(response, 416, '', { 'content-range': `bytes */${size}` })
  const place = { 'content-range': `bytes ${start}-${end - 1}/${size}`, 'content-length': String(end - start) }
  send(response, 206, content.subarray(start, end), { ...headers, ...place })
}

function isToFail(path: string) {
  // Names are separated by commas without spaces and leave out the first part of the path:
  // "company/list" would match "api/company/list". "all" spares the paths under static/.
  const wanted = (process.env.DEMO_FAIL ?? '').toLowerCase().split(',')
  return (
    (wanted.includes('all') && !path.startsWith('static/')) || wanted.includes(path.replace(/^\w+\//, '').toLowerCase())
  )
}

/** Whether a request stores nothing of the user's own. After only such requests, the next start makes new examples. */
const isReading = (path: string, { op }: Call['args']) =>
  /^(api\/(auth\/login|messagecenter\/(get|set|delMsg).*)|email\/get_mail_content|outside\/graph\/.*\/subscribed_apps)$/i.test(
    path,
  ) || op === 'seen'

/** Returns a refusal as a result: changes that the action made before it refused are kept. Other errors undo all changes. */
async function outcome(run: Action, call: Call) {
  try {
    // The `await` matters: without it, a rejected promise would leave this function before the
    // catch could see it.
    return await run(call)
  } catch (failure) {
    if (failure instanceof Refusal) return failure
    throw failure
  }
}

async function runAction(request: IncomingMessage, response: ServerResponse, address: URL, origin: string) {
  // The path has no slash at either end from here on, which is the form that the patterns above
  // expect.
  const path = decodeURIComponent(address.pathname.slice(1)).replace(/\/$/, '')
  const mail = /^email\//i.test(path)
  const language = request.headers['accept-language']?.startsWith('en') ? 'en' : 'zh'
  const delay = Number(process.env.DEMO_DELAY) || 0
  if (delay) await new Promise((resolve) => setTimeout(resolve, delay))
  // Fails after the delay but before the body is read, so nothing is stored.
  if (isToFail(path)) return send(response, 500, '', {})

  const action = findAction(path)
  const token = String(request.headers.token ?? '')
  const user = readIn(language, () => userOfToken(token))
  if (user) languages.set(user.id, language)
  let answer: Answer | Refusal
  // Declared outside the try because the agreed form of the answer needs it afterwards.
  let asked = watched({})
  try {
    const { args, files } = await readArguments(request, address, origin)
    // Comes before the check for an unknown call: without a user, that gets 401 too. Only actions
    // marked as open run without one, so `user` in the call can be undefined there despite its
    // type.
    if (!user && !action?.open) return send(response, 401, '', {})
    if (user) renewOutdated(token)
    if (!action) refuse('演示服务没有这个接口：{}', path)
    // Ids that belong to the action win over arguments of the same name.
    asked = watched({ ...args, ...action.ids })
    const need: Call['need'] = (...acts) => {
      if (!user || !may(user, ...acts)) refuse('您没有权限执行此操作')
    }
    const call: Call = {
      method: request.method ?? 'GET',
      args: asked.args,
      id: Number(asked.args.id),
      files,
      user: user as User,
      language,
      origin,
      token,
      need,
    }
    const run = () => readIn(language, () => outcome(action.run, call))
    // Calls that only read skip `entering`. For the others, a refusal arrives there as a normal
    // result, so just the remaining errors make it undo changes.
    answer = await (isReading(path, args) ? run() : entering(run))
  } catch (failure) {
    // Comes from JSON.parse when the body isn't valid JSON.
    if (failure instanceof SyntaxError) return send(response, 400, '', {})
    if (/ENOSPC|EDQUOT/.test((failure as NodeJS.ErrnoException).code ?? '')) {
      // A full disk becomes a refusal, so that the user sees the reason instead of a bare 500.
      removeStrayFiles()
      answer = new Refusal(0, '磁盘已满，未能保存。请腾出空间后重试', [])
    } else if (failure instanceof Refusal) answer = failure
    else throw failure
  }

  // These three kinds are sent as they are; what remains below is JSON.
  if (!(answer instanceof Refusal)) {
    if (answer.kind === 'redirect') return send(response, 302, '', { location: answer.to })
    if (answer.kind === 'page') return send(response, 200, answer.html, { 'content-type': types['.html'] })
    if (answer.kind === 'file') {
      const headers = { 'content-type': answer.type, 'content-disposition': disposition('attachment', answer.name) }
      return send(response, 200, answer.content, headers)
    }
  }
  if (isAgreed(address.pathname) && !(answer instanceof Refusal)) {
    if (answer.kind === 'data') {
      const agreed = asAgreed(path, asked, answer.data)
      // Nothing left in the agreed form means code 2 with null instead of code 1.
      answer = agreed === undefined ? done() : data(agreed)
    }
    if (answer.kind === 'whole') answer = { ...answer, body: asAgreed(path, asked, answer.body) }
  }
  const body = withFileAddresses(JSON.stringify(envelope(answer, mail, language)), origin)
  // Refusals also have status 200: the client learns of them from the code in the envelope.
  const status = !(answer instanceof Refusal) && answer.kind === 'whole' ? answer.status : 200
  send(response, status, body, { 'content-type': types['.json'], 'cache-control': 'no-store' })
}

/** Sends a file of the built page, or a document of the service under `/assets/`, which may be written in any case. */
async function servePage(response: ServerResponse, pathname: string, built: string) {
  const path = decodeURIComponent(pathname === '/' ? '/index.html' : pathname).replace(/^\/assets\//i, '/assets/')
  // The built page comes first, so its file wins if both folders have one of the same path.
  for (const folder of [built, join(root, 'demo-backend')]) {
    const file = join(folder, path)
    // `join` has resolved any "..", so this keeps to the folder; the separator stops a neighbour
    // whose name merely begins alike. `built` must be a normalised path without a separator at its
    // end, or nothing matches. From the service's own folder, only assets pass.
    if (!file.startsWith((folder === built ? built : join(folder, 'assets')) + sep)) continue
    const content = await readFile(file).catch(() => null)
    if (!content) continue
    // A name like "index-Ab3dE_9x.js" changes with its content, so browsers may keep it for a
    // year. Everything else is asked for again.
    const lasting = /^\/assets\/.+-[\w-]{8}\.\w+$/.test(path)
    const caching = lasting ? 'public, max-age=31536000, immutable' : 'no-cache'
    const type = types[extname(file).replace(' ', '')] ?? 'application/octet-stream'
    return send(response, 200, content, { 'content-type': type, 'cache-control': caching })
  }
  send(response, 404, 'not found', { 'content-type': 'text/plain' })
}

async function answer(request: IncomingMessage, response: ServerResponse, built: string) {
  if (!isOwnCaller(request)) return send(response, 403, '', {})
  // Set on the response beforehand, so that it joins the headers of whichever branch answers.
  if (isPlayedPage(request)) response.setHeader('access-control-allow-origin', request.headers.origin!)
  const origin = 'http://' + request.headers.host
  const address = new URL(request.url ?? '/', 'http://localhost')
  const [, area, name] = address.pathname.split('/')
  // Besides the two usual areas, an action can have a path of its own, so it is looked up before
  // files and pages.
  if (/^(api|email)$/i.test(area) || findAction(decodeURIComponent(address.pathname.slice(1))))
    return runAction(request, response, address, origin)
  if (area === 'files') {
    const file = await serveFile(name)
    return file ? sendFile(response, file, request.headers.range) : send(response, 404, '', {})
  }
  if (built) return servePage(response, address.pathname, built)
  send(response, 404, '', {})
}

/** Listens on this machine only. Port 0 takes any free one. `built`: the folder of the page, if it serves one. */
export async function openServer(port: number, built: string) {
  const server = createServer((request, response) => {
    answer(request, response, built).catch((failure) => {
      console.error(request.method, request.url, failure)
      // Once the headers are out, the status can't change any more. The response is ended in
      // either case, or the client would wait.
      if (!response.headersSent) response.writeHead(500)
      response.end()
    })
  })
  // Keep connections open: a busy client might send its next request just when the server closes an idle one.
  server.keepAliveTimeout = 0
  const closeChannels = openPushChannel(server, userOfToken, accountOf, renewOpened)
  // An error such as a port in use rejects the promise.
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, '127.0.0.1', resolve))
  // Read back from the server, because port 0 only gets its real number now.
  const { port: taken } = server.address() as { port: number }
  return {
    origin: `http://127.0.0.1:${taken}`,
    close() {
      // Push channels are ended first, then the open connections are cut: the server's own close
      // waits until none is left.
      closeChannels()
      server.closeAllConnections()
      return new Promise((resolve) => server.close(resolve))
    },
  }
}
