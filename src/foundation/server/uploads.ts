import { t } from '../i18n'
import { guid } from '../util/texts'
import { $tmMessage } from '../util/toast'
import { $http } from './http'
import { LostRequest, send, takeRefusal, type Progressed } from './send'

export interface UploadResult {
  url: string
  /** The user's name for the file; the `url` has another one. */
  name: string
  size: number
}

/** "letter": pictures in letters and templates; "whatsapp": media of WhatsApp messages. */
export type UploadType = 'upload' | 'letter' | 'whatsapp'

/** `percent`: 0 to 100. */
export type Progress = (percent: number) => void

type Position = 'Ali' | 'Tencent' | 'Local'

interface UploadPolicy {
  position: Position
  host: string
  dir: string
  policyToken: Record<string, string>
}

/** With the position "Local", the optional fields are missing. */
interface StsPolicy {
  position: Position
  host: string
  dir: string
  region?: string
  bucket?: string
  accessKeyId?: string
  accessKeySecret?: string
  stsToken?: string
  ExpiredTime?: number
}

const partSize = 10_485_760
/** A mail's attachment of this size or larger is sent in parts. */
const largeFile = 12_582_912

/** The file's path in the store. An ending is kept only if it has letters and digits: other characters would break the address. */
const newKey = (dir: string, { name }: File) => `${dir}/${guid()}${/\.[a-z\d]+$/i.exec(name)?.[0] ?? ''}`

export function form(fields: Record<string, string | Blob>) {
  const data = new FormData()
  for (const [name, value] of Object.entries(fields)) data.append(name, value)
  return data
}

/** A lost upload can always be repeated: no record refers to the file of the first try. */
class LostFile extends LostRequest {
  override get maybeDone() {
    return false
  }
}

/** The message is the service's reason. */
class RefusedFile extends Error {}

/** Runs the upload of one file. If it fails, a message names the file, and the promise rejects. */
async function reportingFailure<T>(file: File, signal: AbortSignal | undefined, upload: () => Promise<T>) {
  try {
    return await upload()
  } catch (failure) {
    const lost = failure instanceof LostRequest ? new LostFile(failure.address, failure.status) : undefined
    const text = lost?.tooLarge ? t('文件“{}”过大，服务器不接收', file.name) : t('文件“{}”上传失败', file.name)
    const reason = failure instanceof RefusedFile ? `: ${failure.message}` : ''
    if (!signal?.aborted) $tmMessage(text + reason, 'error', 5000)
    throw lost ?? failure
  }
}

async function getGrant<T>(path: string): Promise<T> {
  const reply = await $http.get<T>(path)
  if (!reply.data) throw new Error('the service grants no upload')
  return reply.data
}

async function formFields(
  { position, policyToken: token }: UploadPolicy,
  key: string,
  file: File,
  type: UploadType,
): Promise<Record<string, string | Blob>> {
  switch (position) {
    case 'Ali': {
      const { policy, OSSAccessKeyId, signature } = token
      return { key, policy, OSSAccessKeyId, success_action_status: '200', signature, file }
    }
    case 'Tencent': {
      const { default: COS } = await import('cos-js-sdk-v5')
      const Signature = COS.getAuthorization({
        SecretId: token.TmpSecretId,
        SecretKey: token.TmpSecretKey,
        Method: 'post',
        Pathname: '/',
      })
      return { key, Signature, 'x-cos-security-token': token.Token, success_action_status: '200', file }
    }
    case 'Local':
      return { file, uploadType: type }
    default:
      throw new Error(`no way to upload to "${position}"`)
  }
}

async function postFile(
  grant: UploadPolicy,
  file: File,
  type: UploadType,
  onProgress?: Progress,
  signal?: AbortSignal,
) {
  const key = newKey(grant.dir, file)
  const onUploadProgress = ({ loaded, total }: Progressed) => onProgress?.(total ? (loaded / total) * 100 : 0)
  const body = form(await formFields(grant, key, file, type))
  type Reply = UploadResult & { state_text?: string }
  const { status, data } = await send<Reply>('POST', grant.host, body, { signal, onUploadProgress }).catch(
    takeRefusal<Reply>,
  )
  if (data?.state_text) throw new RefusedFile(data.state_text)
  const stored = grant.position === 'Local' ? data : { url: `${grant.host}/${key}`, name: file.name }
  if (status !== 200 || !stored?.url) throw new Error(`the file was not stored: ${status}`)
  return { url: stored.url, name: stored.name || file.name, size: file.size } as UploadResult
}

/** Sends the files one after the other, each in one piece. `onProgress` gets the progress of the current file. */
export async function upload2oss(
  files: File[],
  onProgress?: Progress,
  type: UploadType = 'upload',
  signal?: AbortSignal,
): Promise<UploadResult[]> {
  let grant: UploadPolicy | undefined
  const stored: UploadResult[] = []
  for (const file of files) {
    const result = await reportingFailure(file, signal, async () => {
      grant ??= await getGrant<UploadPolicy>(`OSS/getOSSPolicyToken?type=${type}`)
      return postFile(grant, file, type, onProgress, signal)
    })
    stored.push(result)
  }
  return stored
}

/** Sends one large file in parts. */
export function multipartUpload(file: File, onProgress?: Progress, signal?: AbortSignal): Promise<UploadResult> {
  return reportingFailure(file, signal, async () => {
    const grant = await getGrant<StsPolicy>('OSS/getSTSPolicyToken')
    const send = partRoutes[grant.position]
    if (!send) throw new Error(`no way to upload to "${grant.position}"`)
    return { url: await send(grant as Required<StsPolicy>, file, onProgress, signal), name: file.name, size: file.size }
  })
}

/** Gives the address of the stored file. */
type PartRoute = (
  grant: Required<StsPolicy>,
  file: File,
  onProgress?: Progress,
  signal?: AbortSignal,
) => Promise<string>

const partRoutes: Record<Position, PartRoute> = {
  async Ali({ host, dir, region, bucket, accessKeyId, accessKeySecret, stsToken }, file, onProgress, signal) {
    const { default: OSS } = await import('ali-oss')
    signal?.throwIfAborted()
    const secure = !host.startsWith('http:')
    const client = new OSS({ region, bucket, accessKeyId, accessKeySecret, stsToken, secure })
    signal?.addEventListener('abort', () => client.cancel())
    const key = newKey(dir, file)
    const progress = (fraction: number) => onProgress?.(Math.ceil(fraction * 100))
    await client.multipartUpload(key, file, { partSize, parallel: 3, progress })
    return `${host}/${key}`
  },

  async Tencent({ host, dir, region, bucket, ...grant }, file, onProgress, signal) {
    const { default: COS } = await import('cos-js-sdk-v5')
    signal?.throwIfAborted()
    const client = new COS({
      getAuthorization: (_options, answer) =>
        answer({
          TmpSecretId: grant.accessKeyId,
          TmpSecretKey: grant.accessKeySecret,
          SecurityToken: grant.stsToken,
          // With 0, the signature is valid from now by the store's clock. This computer's clock may be ahead.
          StartTime: 0,
          ExpiredTime: grant.ExpiredTime,
        }),
    })
    const key = newKey(dir, file)
    await client.uploadFile({
      Bucket: bucket,
      Region: region,
      Key: key,
      Body: file,
      SliceSize: partSize,
      onTaskReady: (task) => signal?.addEventListener('abort', () => client.cancelTask(task)),
      onProgress: ({ percent }) => onProgress?.(percent * 100),
    })
    return `${host}/${key}`
  },

  async Local(_grant, file, onProgress, signal) {
    const { name: fileName, size } = file
    const chunkCount = Math.ceil(size / partSize)
    const fileId = `${Date.now()}_${guid().slice(0, 6)}`
    const begun = await $http.post<{ chunkDir: string }>('UploadFile/InitPart', { fileId, fileName, size, chunkCount })
    const chunkDir = begun.data?.chunkDir
    if (!chunkDir) throw new Error('the service takes no parts')
    for (let index = 0; index < chunkCount; index++) {
      const start = index * partSize
      const part = new File([file.slice(start, start + partSize)], fileName)
      const body = form({ fileId, chunkIndex: String(index), file: part, chunkDir })
      const onUploadProgress = ({ loaded }: Progressed) =>
        onProgress?.(Math.min(100, Math.ceil(((start + loaded) / size) * 100)))
      const reply = await $http.post('UploadFile/UploadPart', body, { onUploadProgress, signal })
      if (!reply.ok) throw new Error(`part ${index} was refused`)
    }
    const ended = await $http.post<{ url: string }>('UploadFile/CompletePart', { chunkDir, chunkCount, fileName })
    if (!ended.data?.url) throw new Error('the parts were not joined')
    return ended.data.url
  },
}

/** Stores a file with the service itself, not in object storage: templates, stamps, portraits. */
export async function storeFile(file: File, onProgress?: Progress, signal?: AbortSignal): Promise<UploadResult> {
  const onUploadProgress = ({ loaded, total }: Progressed) => onProgress?.(total ? (loaded / total) * 100 : 0)
  const reply = await $http.ask<UploadResult>('uploadfile/upload', form({ file }), { signal, onUploadProgress })
  if (!reply.data?.url) throw new Error('the file was not stored')
  return { url: reply.data.url, name: file.name, size: file.size }
}

/** Sends a mail's attachment, in parts if it is large. The files of records are always sent in one piece (`upload2oss`). */
export async function uploadFile(file: File, onProgress?: Progress, type?: UploadType, signal?: AbortSignal) {
  if (file.size >= largeFile) return multipartUpload(file, onProgress, signal)
  return (await upload2oss([file], onProgress, type, signal))[0]
}

/** Deletes a stored file. False if the service has refused that; the user has seen the reason. */
export async function delOssFile(url: string): Promise<boolean> {
  return (await $http.post('oss/delFile', { url })).ok
}
