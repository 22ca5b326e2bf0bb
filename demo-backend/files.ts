import { randomBytes } from 'node:crypto'
import { chmodSync, existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { appendFile, readFile, writeFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { actions, data, done, openActions, rawBody, refuse, type Call } from './actions'
import { collection, isNamed, type Row } from './records'
import { now } from './time'

interface StoredFile extends Row {
  /** The last part of its address and its name on the disk. */
  key: string
  name: string
  size: number
  /** When the file expires; files without this date are kept. */
  until?: string
}

const files = collection<StoredFile>('files')
let folder = ''

/**
 * In records, the addresses of files have this origin. Answers replace it by the origin under which the caller reached
 * the service: the records stay valid when the service starts on another port.
 */
export const fileOrigin = 'http://files.demo.example'

export const withFileAddresses = (text: string, origin: string) => text.replaceAll(fileOrigin, origin)
export const withoutFileAddresses = (text: string, origin: string) =>
  text.replaceAll(origin + '/files/', fileOrigin + '/files/')

export function openFiles(dataFolder: string) {
  folder = join(dataFolder, 'files')
  mkdirSync(folder, { recursive: true })
  // Other users of the computer can't read the folder.
  chmodSync(folder, 0o700)
  rmSync(partsFolder(), { recursive: true, force: true })
}

/** Removes files that aren't registered: half-written ones after a full disk, and those of earlier example records. */
export function removeStrayFiles() {
  const known = new Set(files.rows.map(({ key }) => key))
  for (const name of readdirSync(folder))
    if (/^[0-9a-f]{32}\b/.test(name) && !known.has(name)) rmSync(join(folder, name))
}

const partsFolder = () => join(folder, '..', 'parts')
const safeExtension = (name: string) => /^\.\w{1,8}$/.exec(extname(name))?.[0].toLowerCase() ?? ''

function register(key: string, name: string, size: number) {
  files.add({ key, name, size })
  return `${fileOrigin}/files/${key}`
}

/** Stores a file and returns its address for records. */
export function storeFile(name: string, content: Buffer | string, key = newKey(name)): string {
  // Tests seed records without a service: without a folder, their files are never read.
  if (folder) writeFileSync(join(folder, key), content)
  return register(key, name, Buffer.byteLength(content))
}

const newKey = (name: string) => randomBytes(16).toString('hex') + safeExtension(name)
const keyOf = (url: unknown) =>
  String(url ?? '')
    .split('/files/')[1]
    ?.split('?')[0]

const fileAt = (url: unknown) => files.find(({ key }) => key === keyOf(url))

/** Whether a record names the file, which is then only deleted together with the record. */
export function isKept(url: unknown) {
  const key = keyOf(url)
  return !!key && isNamed(key, files)
}

export function keepFileUntil(url: string, until: string) {
  const file = fileAt(url)
  if (file) files.save({ id: file.id, until })
}

export function removeFile(url: unknown) {
  const file = fileAt(url)
  if (!file) return
  files.remove(file.id)
  if (folder) rmSync(join(folder, file.key), { force: true })
}

/** The content of a stored file by its address: spreadsheets to import, attachments to send. */
export function readStoredFile(url: unknown): Buffer | undefined {
  const file = fileAt(url)
  return file && existsSync(join(folder, file.key)) ? readFileSync(join(folder, file.key)) : undefined
}

const types: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.bmp': 'image/bmp',
  '.svg': 'image/svg+xml',
  '.pdf': 'application/pdf',
  '.txt': 'text/plain; charset=utf-8',
  '.csv': 'text/csv; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.htm': 'text/html; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.aac': 'audio/aac',
  '.wav': 'audio/wav',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
}

/** The client reads `filename*` for exports, and the last name for files of the mail service. */
export const disposition = (kind: 'inline' | 'attachment', name: string) =>
  `${kind}; filename*=UTF-8''${encodeURIComponent(name)}; filename="${encodeURIComponent(name)}"`

/** Headers for uploaded documents: the browser shows them, but runs no scripts in them and gives them no access to this origin. */
export async function serveFile(key: string): Promise<{ content: Buffer; headers: Record<string, string> } | null> {
  const file = files.find((stored) => stored.key === key && (!stored.until || stored.until > now()))
  const content = file && (await readFile(join(folder, file.key)).catch(() => null))
  if (!file || !content) return null
  const type = types[extname(file.key)]
  const document = /svg|html/.test(type ?? '')
  return {
    content,
    headers: {
      'content-type': type ?? 'application/octet-stream',
      'content-disposition': disposition(type ? 'inline' : 'attachment', file.name),
      'x-content-type-options': 'nosniff',
      'cache-control': 'private, max-age=86400',
      ...(document && {
        'content-security-policy': "sandbox; default-src 'none'; img-src data:; style-src 'unsafe-inline'",
      }),
    },
  }
}

/** Upload forms carry no token. Their address contains a key instead, which is valid for a while. */
const grants = new Map<string, number>()

function uploadAddress(origin: string) {
  for (const [grant, end] of grants) if (end < Date.now()) grants.delete(grant)
  const grant = randomBytes(16).toString('hex')
  grants.set(grant, Date.now() + 3600_000)
  return `${origin}/api/store?grant=${grant}`
}

interface PartUpload {
  chunks: number
  received: Set<number>
}

const partUploads = new Map<string, PartUpload>()

function partUpload(chunkDir: unknown) {
  return partUploads.get(String(chunkDir)) ?? refuse('上传已失效，请重新上传')
}

async function storeUpload({ files: [file] }: Call) {
  if (!file) refuse('请选择文件')
  return rawBody({
    url: storeFile(file.name, Buffer.from(await file.arrayBuffer())),
    name: file.name,
    size: file.size,
  })
}

openActions({
  store(call) {
    if (!((grants.get(call.args.grant) ?? 0) > Date.now())) refuse('上传已失效，请重新上传')
    return storeUpload(call)
  },
})

actions({
  'UploadFile/upload': storeUpload,

  'OSS/getOSSPolicyToken'(call) {
    return data({
      position: 'Local',
      host: uploadAddress(call.origin),
      dir: call.args.type ?? 'upload',
      policyToken: {},
    })
  },

  'OSS/getSTSPolicyToken'(call) {
    return data({ position: 'Local', host: call.origin + '/files', dir: 'upload' })
  },

  'UploadFile/InitPart'(call) {
    const chunks = Number(call.args.chunkCount)
    if (!Number.isInteger(chunks) || chunks < 0) refuse('上传已失效，请重新上传')
    const chunkDir = randomBytes(16).toString('hex')
    mkdirSync(join(partsFolder(), chunkDir), { recursive: true, mode: 0o700 })
    partUploads.set(chunkDir, { chunks, received: new Set() })
    return data({ chunkDir })
  },

  async 'UploadFile/UploadPart'(call) {
    const upload = partUpload(call.args.chunkDir)
    const index = Number(call.args.chunkIndex)
    const [file] = call.files
    if (!file || !Number.isInteger(index) || index < 0 || index >= upload.chunks) refuse('上传已失效，请重新上传')
    await writeFile(join(partsFolder(), call.args.chunkDir, String(index)), Buffer.from(await file.arrayBuffer()))
    upload.received.add(index)
    return done()
  },

  async 'UploadFile/CompletePart'(call) {
    const { chunks, received } = partUpload(call.args.chunkDir)
    if (received.size !== chunks) refuse('文件不完整，请重新上传')
    const name = String(call.args.fileName || 'file')
    const key = newKey(name)
    const from = join(partsFolder(), call.args.chunkDir)
    let size = 0
    await writeFile(join(from, key), '')
    for (let index = 0; index < chunks; index++) {
      const part = await readFile(join(from, String(index)))
      await appendFile(join(from, key), part)
      size += part.length
    }
    renameSync(join(from, key), join(folder, key))
    partUploads.delete(call.args.chunkDir)
    rmSync(from, { recursive: true, force: true })
    return data({ url: register(key, name, size), name, size })
  },

  /** The client deletes files that were uploaded but never saved, or were removed from their record. */
  'oss/delFile'({ args }) {
    if (!isKept(args.url)) removeFile(args.url)
    return done()
  },
})
