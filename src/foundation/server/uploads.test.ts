// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { $tmMessage } from '../util/toast'
import { $http } from './http'
import * as sending from './send'
import { multipartUpload, upload2oss } from './uploads'

vi.mock('./http', () => ({ $http: { get: vi.fn(), post: vi.fn() } }))
vi.mock('../util/toast', () => ({ $tmMessage: vi.fn() }))

/**
 * vi.mock calls are moved above ordinary declarations, so the list that the fake client writes to
 * has to be hoisted with them.
 */
const parts = vi.hoisted(() => [] as unknown[][])
vi.mock('ali-oss', () => ({
  default: class {
    constructor(options: object) {
      parts.push(['client', options])
    }
    /**
     * Keeps only the values that can be compared: the `progress` callback, passed in the same
     * options, is left out of the record.
     */
    multipartUpload = async (key: string, _file: File, { partSize, parallel }: Record<string, number>) =>
      parts.push(['upload', key, partSize, parallel])
  },
}))

/**
 * The cast to `never` lets one helper stand in for the reply type of any mocked request.
 */
const data = <T>(value: T) => ({ kind: 'data', ok: true, data: value }) as never
/**
 * Five bytes, and a name with a space, two dots and capitals: the key may take over just `.XLSX`,
 * while the result keeps the whole name.
 */
const file = new File(['12345'], 'price list.2026.XLSX')

beforeEach(() => {
  // Spying on `send` again gives back the existing spy, so `post.mock.calls[0]` is the current
  // test's request only because earlier calls are forgotten here.
  vi.clearAllMocks()
  // Clearing mocks doesn't touch this plain array. It is emptied in place, as the fake client
  // holds the same reference.
  parts.length = 0
})

test.each([
  [
    'Ali',
    { policy: 'p', OSSAccessKeyId: 'id', signature: 's' },
    'key policy OSSAccessKeyId success_action_status signature file',
  ],
  [
    'Tencent',
    { TmpSecretId: 'id', TmpSecretKey: 'k', Token: 'tok' },
    'key Signature x-cos-security-token success_action_status file',
  ],
  ['Local', {}, 'file uploadType'],
])('a file is sent to the store "%s" with the fields that this store needs', async (position, policyToken, fields) => {
  vi.mocked($http.get).mockResolvedValue(data({ position, host: 'https://store.test', dir: 'org/7', policyToken }))
  // Only "Local" replies with an address. For the other stores the body stays empty, and the
  // address must come from the host and the key.
  const reply = position === 'Local' ? { url: 'https://store.test/f/1', name: 'price list.2026.XLSX' } : ''
  const post = vi.spyOn(sending, 'send').mockResolvedValue({ status: 200, data: reply, disposition: '' })
  const [stored] = await upload2oss([file], undefined, 'letter')

  const [, host, form] = post.mock.calls[0] as [string, string, FormData]
  // The keys come in the order of appending, so this pins the order too: OSS ignores form fields
  // that follow `file`.
  expect([host, [...form.keys()].join(' ')]).toEqual(['https://store.test', fields])
  expect($http.get).toHaveBeenCalledWith('OSS/getOSSPolicyToken?type=letter')
  expect(stored).toMatchObject({ name: 'price list.2026.XLSX', size: 5 })
  if (position === 'Local') return expect(stored.url).toBe(reply && reply.url)
  expect(form.get('key')).toMatch(/^org\/7\/\w{16,}\.XLSX$/)
  expect(stored.url).toBe(`https://store.test/${form.get('key')}`)
  // The COS library isn't mocked, so this signature is really computed; its `q-ak` part carries
  // the `TmpSecretId` of the grant.
  if (position === 'Tencent') expect(form.get('Signature')).toContain('q-ak=id')
})

// The ending must reach from the last dot to the end of the name: `a.b.pdf` gives `.pdf`, but the
// `%` in `offer.50%` breaks the match, and nothing is appended.
test.each([
  ['a.b.pdf', /^org\/7\/\w{16,}\.pdf$/],
  ['offer.50%', /^org\/7\/\w{16,}$/],
  ['README', /^org\/7\/\w{16,}$/],
])('"%s" is stored under a new name, with its ending only if that has just letters and digits', async (name, key) => {
  const grant = { position: 'Ali', host: 'https://store.test', dir: 'org/7', policyToken: {} }
  vi.mocked($http.get).mockResolvedValue(data(grant))
  const post = vi.spyOn(sending, 'send').mockResolvedValue({ status: 200, data: '', disposition: '' })
  await upload2oss([new File(['1'], name)])
  expect((post.mock.calls[0][2] as FormData).get('key')).toMatch(key)
})

// Each case fails at another step: reading the grant, choosing the form fields, and checking the
// status, where 204 fails although an address could be built.
test.each([
  ['no grant', { kind: 'refused', ok: false }, 200],
  ['a grant of an unknown kind', data({ position: 'Moon', host: 'https://store.test', dir: '' }), 200],
  ['a store that answers without storing', data({ position: 'Ali', host: 'h', dir: '', policyToken: {} }), 204],
])('%s is a failure that names the file, never an empty result', async (_case, grant, status) => {
  vi.mocked($http.get).mockResolvedValue(grant as never)
  vi.spyOn(sending, 'send').mockResolvedValue({ status, data: '', disposition: '' })
  await expect(upload2oss([file])).rejects.toThrow()
  expect($tmMessage).toHaveBeenCalledWith(expect.stringContaining('price list.2026.XLSX'), 'error', 5000)
})

test('if a file is refused, the user sees the reason', async () => {
  vi.mocked($http.get).mockResolvedValue(data({ position: 'Local', host: 'h', dir: '' }))
  // The status is 200, so the refusal shows only in `state_text`, which is checked before the
  // status and the address.
  const refusal = { state_code: 0, state_text: '磁盘已满', Data: null }
  vi.spyOn(sending, 'send').mockResolvedValue({ status: 200, data: refusal, disposition: '' })
  await expect(upload2oss([file])).rejects.toThrow()
  expect($tmMessage).toHaveBeenCalledWith(expect.stringMatching('2026.XLSX.*磁盘已满'), 'error', 5000)
})

// The count is rounded up: 10,485,761 bytes give two parts, the second starting at 10,485,760 with
// one byte. An empty file sends no part, yet is still begun and completed.
test.each([
  [0, []],
  [10_485_760, [10_485_760]],
  [10_485_761, [10_485_760, 1]],
])('%i bytes are sent to the service itself in parts of %j', async (size, sizes) => {
  const large = new File([new Uint8Array(size)], 'film.mp4')
  vi.mocked($http.get).mockResolvedValue(data({ position: 'Local' }))
  const sent: number[] = []
  const percents: number[] = []
  vi.mocked($http.post).mockImplementation(async (path, body, options) => {
    if (path === 'UploadFile/InitPart') return data({ chunkDir: 'd1' })
    // Puts the announced number of parts into the address, so that the result reveals it.
    if (path === 'UploadFile/CompletePart') return data({ url: `u/${(body as { chunkCount: number }).chunkCount}` })
    sent.push(((body as FormData).get('file') as File).size)
    // `loaded` also counts the form around the file. With 400 extra bytes a full part would round
    // up to 101 percent without the cap at 100.
    options?.onUploadProgress?.({ loaded: sent.at(-1)! + 400 } as never)
    return data(null)
  })
  const stored = await multipartUpload(large, (percent) => percents.push(percent))
  expect({ stored, sent }).toEqual({ stored: { url: `u/${sizes.length}`, name: 'film.mp4', size }, sent: sizes })
  // The leading 0 covers the empty file, which reports no progress: the maximum of nothing would
  // be -Infinity.
  expect(Math.max(0, ...percents)).toBe(sizes.length ? 100 : 0)
})

test('a refused part fails the upload', async () => {
  vi.mocked($http.get).mockResolvedValue(data({ position: 'Local' }))
  // The other reply has both `chunkDir` and `url`, so beginning and completing would succeed, and
  // only the refused part can cause the failure.
  vi.mocked($http.post).mockImplementation(async (path) =>
    path === 'UploadFile/UploadPart' ? ({ kind: 'refused', ok: false } as never) : data({ chunkDir: 'd', url: 'u' }),
  )
  await expect(multipartUpload(file)).rejects.toThrow()
})

test('large files are sent to the object storage in parts, with the credentials that the service has granted', async () => {
  const grant = { region: 'r', bucket: 'b', accessKeyId: 'id', accessKeySecret: 'k', stsToken: 't' }
  vi.mocked($http.get).mockResolvedValue(data({ position: 'Ali', host: 'https://b.test', dir: 'org', ...grant }))
  const { url } = await multipartUpload(file)
  // Cutting the host off the returned address must leave exactly the key that was uploaded.
  // `secure` is true because the host doesn't start with `http:`.
  expect(parts).toEqual([
    ['client', { ...grant, secure: true }],
    ['upload', url.replace('https://b.test/', ''), 10_485_760, 3],
  ])
})
