/*
 * Sends Graph API requests and turns replies and failures into one kind of result. `api` sorts its
 * arguments by type, `send` adds token, proof and version and divides the parameters between query
 * and body, and `GraphHttp` sends the request and translates errors. Clients made by `extend`
 * inherit the options of their parent and share its `GraphHttp`, so `createHttpClient` has to come
 * before extending as well as before the first request.
 */
import { LostRequest, basicinfo, send } from '@/foundation'

export interface GraphOptions {
  Promise: PromiseConstructor
  accessToken: string | null
  appId: string | null
  appSecret: string | null
  /** Computed from secret and token whenever one of them is set. */
  appSecretProof: Promise<string> | null
  /**
   * Sends requests to the `graph.beta.` host instead of `graph.`.
   */
  beta: boolean
  /**
   * Put before each path that doesn't name a version itself.
   */
  version: string
  timeout: number | null
  scope: string | null
  redirectUri: string | null
  proxy: string | null
  userAgent: string
  agent: unknown
}

/**
 * Also the list of known options: other names read as null and are ignored in changes.
 */
const defaults: GraphOptions = {
  Promise,
  accessToken: null,
  appId: null,
  appSecret: null,
  appSecretProof: null,
  beta: false,
  version: 'V16.0',
  timeout: null,
  scope: null,
  redirectUri: null,
  proxy: null,
  userAgent: 'chrome',
  agent: null,
}

/** Why a request failed, in Facebook's own words where there are any. */
class GraphError extends Error {
  constructor(
    message: string,
    /** Facebook's own number of the error. */
    readonly code?: number,
    /** The answer to a write was lost: it may have been done. */
    readonly lost?: LostRequest,
  ) {
    super(message)
  }
}

/**
 * The fields of the reply stand beside `success`, so a reply with an `id` is read as `result.id`,
 * not `result.data.id`.
 */
export type GraphResult<T = object> = (T & { success: true }) | { data: null; success: false; info: GraphError }
/**
 * With `never` only the failure half remains, so a callback for a result of any type fits. Nothing
 * compares that type with the actual reply.
 */
type Callback = (result: GraphResult<never>) => void
type ErrorFirst = (failure: FacebookApiException | null, result?: GraphResult) => void

export class FacebookApiException extends Error {
  override readonly name = 'FacebookApiException'
  constructor(readonly response?: unknown) {
    super(JSON.stringify(response ?? {}))
  }
}

/** Sends the requests of one client. */
export class GraphHttp {
  /** Called for every failed request that can be repeated, so not for writes that may have been done. */
  onFailure?: (failure: GraphError) => void

  async request(method: string, address: string, body?: unknown): Promise<object> {
    // The query holds the access token.
    console.debug('Graph', method, address.split('?')[0])
    try {
      return (await send<object>(method, address, body)).data
    } catch (lost) {
      // The comparison needs the method in capitals, as `send` passes it. Everything but GET
      // counts as a write.
      const failure = graphError(lost, method !== 'GET')
      if (!failure.lost) this.onFailure?.(failure)
      throw failure
    }
  }
}

/**
 * Three cases: something other than a lost request keeps just its text; an answer with Facebook's
 * `error` gives its message and code; all else gives the status, such as `HTTP 502` for a proxy's
 * HTML page, or `no answer` for status 0.
 */
function graphError(lost: unknown, writes: boolean) {
  if (!(lost instanceof LostRequest)) return new GraphError(String(lost))
  try {
    // Also throws if the JSON has no `error`, which leads to the case below. If there is one,
    // Facebook has refused the request, so `lost` stays unset even for a write.
    const { message, code } = JSON.parse(lost.answer).error
    return new GraphError(message, code)
  } catch {
    // No answer, or the answer of a proxy in between.
    const text = lost.status ? `HTTP ${lost.status}` : 'no answer'
    return new GraphError(text, undefined, writes && lost.maybeDone ? lost : undefined)
  }
}

type Parameters = Record<string, unknown>
/**
 * Hides the browser's global `Request` type in this module.
 */
interface Request {
  path: string
  method: string
  params: Parameters
  callback?: Callback
}

const methods = ['get', 'post', 'delete', 'put']

/**
 * A client for Facebook's Graph API: `api('me/', 'get', { fields: 'name' }, callback)`, where the arguments after the path
 * may come in any order. Failed requests are answered, too, with `success: false`. The class has all methods that the
 * service documents, although screens don't call all of them.
 */
export class GraphClient {
  private readonly record: GraphOptions
  private http?: GraphHttp
  readonly _appUsage = { callCount: 0, totalTime: 0, totalCPUTime: 0 }
  readonly _pageUsage = { callCount: 0, totalTime: 0, totalCPUTime: 0 }

  constructor(options?: Partial<GraphOptions>, parent?: GraphClient) {
    // The parent's record becomes the prototype, not a copy: options that the child hasn't set
    // follow later changes in the parent, and changes in the child never reach the parent.
    this.record = Object.create(parent?.record ?? defaults)
    // Copied once, unlike the options: a sender that the parent creates later isn't seen here.
    this.http = parent?.http
    if (options) this.options(options)
  }

  /** Must be called before the first request. */
  createHttpClient() {
    return (this.http = new GraphHttp())
  }

  options(): GraphOptions
  options<Key extends string>(key: Key): Key extends keyof GraphOptions ? GraphOptions[Key] : null
  options(changes: Partial<GraphOptions>): void
  options(keyOrChanges?: string | Partial<GraphOptions>): unknown {
    // The live record, not a copy. Inherited options aren't its own properties, so spreading it
    // would lose them.
    if (keyOrChanges === undefined) return this.record
    if (typeof keyOrChanges === 'string')
      return Object.hasOwn(defaults, keyOrChanges) ? this.record[keyOrChanges as keyof GraphOptions] : null
    for (const key of Object.keys(defaults)) {
      // A key that is present with the value undefined counts as a change and hides the inherited
      // value.
      if (Object.hasOwn(keyOrChanges, key))
        Object.assign(this.record, { [key]: keyOrChanges[key as keyof GraphOptions] })
    }
    // Runs after all changes are stored, so the proof fits the new values. A child that sets only
    // a token combines it with the inherited secret and keeps that proof for itself. The promise
    // is stored unawaited; `send` waits for it.
    if (Object.hasOwn(keyOrChanges, 'appSecret') || Object.hasOwn(keyOrChanges, 'accessToken')) {
      const { appSecret, accessToken } = this.record
      this.record.appSecretProof = appSecret && accessToken ? proofOf(accessToken, appSecret) : null
    }
  }

  /** Returns nothing if the arguments have a callback. */
  api(path: string, ...rest: unknown[]): Promise<GraphResult> | undefined {
    // Wrong arguments and a missing sender throw at once, before there is a promise or a call of
    // the callback.
    const request = readArguments(path, rest)
    if (!this.http) throw new Error('createHttpClient comes before the first request')
    const sent = this.send(request)
    if (request.callback) {
      void sent.then(request.callback as (result: GraphResult) => void)
      return
    }
    const { Promise: PromiseClass } = this.record
    return new PromiseClass((resolve, reject) => {
      void sent.then((result) => (isSuccess(result) ? resolve(result) : reject(new FacebookApiException(result))))
    })
  }

  /** `api` with a callback whose first argument is the failure or null. */
  napi(path: string, ...rest: unknown[]) {
    // Taken out of the arguments because `api` accepts a single function, and the wrapper below
    // takes its place.
    const callback = rest.find((argument) => typeof argument === 'function') as ErrorFirst
    const others = rest.filter((argument) => argument !== callback)
    this.api(path, ...others, (result: GraphResult) =>
      isSuccess(result) ? callback(null, result) : callback(new FacebookApiException(result)),
    )
  }

  getLoginUrl(params: Record<string, string | undefined> = {}) {
    const { record } = this
    // With `||` an empty text falls through to the next source, down to the client's own option.
    const appId = params.appId || params.client_id || record.appId
    if (!appId) throw new Error('client_id required')
    const standard = basicinfo.facebookLogin + '/connect/login_success.html'
    const redirect = params.redirectUri || params.redirect_uri || record.redirectUri || standard
    // Here `??` keeps an empty text, and the filter below then drops it: `scope: ''` asks for no
    // scope even if the client has one.
    const optional = { scope: params.scope ?? record.scope, display: params.display, state: params.state }
    const encoded = Object.entries({ ...optional, redirect_uri: redirect, client_id: appId })
      .filter(([, value]) => value)
      .map(([name, value]) => `&${name}=${encodeURIComponent(value!)}`)
    const type = params.responseType ?? params.response_type ?? 'code'
    return `${basicinfo.facebookLogin}/${record.version}/dialog/oauth?response_type=${type}${encoded.join('')}`
  }

  extend(options: Partial<GraphOptions>) {
    return new GraphClient(options, this)
  }

  withAccessToken(accessToken: string) {
    return this.extend({ accessToken })
  }

  getAccessToken() {
    return this.record.accessToken
  }

  setAccessToken(accessToken: string) {
    this.options({ accessToken })
  }

  getAppUsage() {
    return this._appUsage
  }

  getPageUsage() {
    return this._pageUsage
  }

  private async send({ path, method, params }: Request): Promise<GraphResult> {
    const { http, record } = this
    // A copy, because token and proof are added and the caller's object must stay as it is.
    const allParams = { ...params }
    // A token in the parameters wins over the client's own. The stored proof belongs to the
    // client's token, so another one is computed unless the caller supplies it.
    if ('access_token' in allParams) {
      if (!allParams.appsecret_proof && record.appSecret)
        allParams.appsecret_proof = await proofOf(String(allParams.access_token), record.appSecret)
    } else if (record.accessToken) {
      allParams.access_token = record.accessToken
      if (record.appSecret) allParams.appsecret_proof = await record.appSecretProof
    }

    // With version `v17.0`, `me/` becomes `v17.0/me/`, while `v16.0/me/` stays as it is.
    const versioned = /^v\d+\.\d+\//.test(path) ? path : `${record.version}/${path}`
    // `v17.0/5/?fields=id` gives `v17.0/5/` and `fields=id`. Only the first question mark divides;
    // without one `ownQuery` is undefined and the query starts empty.
    const [place, ownQuery] = versioned.split(/\?(.*)/s)
    const query = new URLSearchParams(ownQuery)
    const writes = method === 'post' || method === 'put'
    // Writes keep only token and proof in the query and send the rest as body. GET and DELETE have
    // no body, so all their parameters go into the query.
    const { access_token, appsecret_proof, ...content } = allParams
    for (const [name, value] of Object.entries(writes ? { access_token, appsecret_proof } : allParams)) {
      if (name === 'fields' && Array.isArray(value)) console.warn('Graph: fields are one text, not a list')
      // `set` replaces a parameter of the same name from the path's query. Undefined values are
      // left out, null is sent as an empty text.
      if (value !== undefined) query.set(name, textOf(value))
    }

    const host = record.beta ? basicinfo.graphApi.replace('//graph.', '//graph.beta.') : basicinfo.graphApi
    const address = `${host}/${place}?${query}`
    try {
      const reply = await http!.request(method.toUpperCase(), address, writes ? bodyOf(content) : undefined)
      // `success` comes last, so it replaces a field of that name in the reply.
      return { ...reply, success: true }
    } catch (info) {
      return { data: null, success: false, info: info as GraphError }
    }
  }
}

const isSuccess = (result?: object) => !!result && !('error' in result)

/**
 * Texts go unquoted; 5 becomes `5`, and a list such as `['a']` becomes `["a"]`.
 */
const textOf = (value: unknown) => (value === null ? '' : typeof value === 'string' ? value : JSON.stringify(value))

function readArguments(path: string, rest: unknown[]): Request {
  if (typeof path !== 'string') throw new Error(`Path is of type ${typeof path}, not string`)
  const found: Partial<Request> = {}
  // The first text is the method, the first function the callback, the first object the
  // parameters. A second of a kind throws, and so do null, undefined and numbers.
  for (const argument of rest) {
    if (typeof argument === 'string' && found.method === undefined) found.method = argument.toLowerCase()
    else if (typeof argument === 'function' && !found.callback) found.callback = argument as Callback
    else if (argument && typeof argument === 'object' && !found.params) found.params = argument as Parameters
    else throw new TypeError(`Invalid argument passed to FB.api(): ${String(argument)}`)
  }
  const { method = 'get', params = {}, callback } = found
  if (!methods.includes(method)) throw new TypeError(`Invalid method passed to FB.api(): ${method}`)
  // Without its leading slash the path can follow the version directly: `/me` and `me` lead to the
  // same address.
  return { path: path.replace(/^\//, ''), method, params, callback }
}

/** A file with the name under which it is sent. */
interface NamedFile {
  value: Blob
  options?: { filename?: string }
}
/**
 * The `?.` is needed because null is a possible parameter value.
 */
const isNamedFile = (value: unknown): value is NamedFile => (value as NamedFile | null)?.value instanceof Blob

/** The content as it is; as a form if it has files. */
function bodyOf(content: Parameters): object {
  // A form would send undefined as the word "undefined", so such fields are removed first.
  const fields = Object.entries(content).filter(([, value]) => value !== undefined)
  if (!fields.some(([, value]) => value instanceof Blob || isNamedFile(value))) {
    console.debug('Graph', content)
    return content
  }
  const form = new FormData()
  for (const [name, value] of fields) {
    // A `File` is a `Blob` too and keeps its own name here; a named file without `filename` takes
    // the name of its field.
    if (value instanceof Blob) form.append(name, value)
    else if (isNamedFile(value)) form.append(name, value.value, value.options?.filename ?? name)
    else form.append(name, textOf(value))
  }
  return form
}

/** Proves to Facebook that the sender of the token knows the application's secret. */
async function proofOf(token: string, secret: string) {
  // The secret is the key and the token the signed text; exchanging them gives a proof that
  // doesn't fit.
  const [key, text] = [secret, token].map((part) => new TextEncoder().encode(part))
  const hmac = { name: 'HMAC', hash: 'SHA-256' }
  const signed = await crypto.subtle.sign(hmac, await crypto.subtle.importKey('raw', key, hmac, false, ['sign']), text)
  // Two hex digits for each byte, so 10 becomes `0a`; the 32 bytes give 64 characters.
  return [...new Uint8Array(signed)].map((byte) => byte.toString(16).padStart(2, '0')).join('')
}
