import { reactive, watch } from 'vue'
import { t } from '@/foundation'
import { uploadFile, type StoredFile, type UploadResult } from '@/foundation/kit'
import { addBigFile, uploadAttachment } from '../mail.api'

type Store = (file: File, onProgress: (percent: number) => void, signal: AbortSignal) => Promise<StoredFile>

const MiB = 1024 * 1024
const sum = (sizes: unknown[]) => sizes.reduce<number>((total, size) => total + (Number(size) || 0), 0)

/** Checks and stores the attachments and big files of a mail, and tells when all are stored. */
export function useUploads(attachments: () => StoredFile[]) {
  /** Files that are being stored or have failed; removed ones are taken out. */
  const pending = reactive(new Map<File, { failed: boolean; isAttachment: boolean }>())

  const follow =
    (store: Store, isAttachment: boolean): Store =>
    async (file, onProgress, signal) => {
      pending.set(file, { failed: false, isAttachment })
      signal.addEventListener('abort', () => pending.delete(file))
      try {
        return await store(file, onProgress, signal)
      } catch (failure) {
        if (pending.has(file)) pending.set(file, { failed: true, isAttachment })
        throw failure
      }
    }

  /** Files that travel with the mail itself. */
  const attachment = {
    check({ size }: File) {
      if (size >= 40 * MiB) return t('单个文件大小不能超过40MB')
      const waiting = [...pending].filter(([, { isAttachment }]) => isAttachment).map(([file]) => file.size)
      const total = sum([...attachments().map((file) => file.size), ...waiting, size])
      if (total > 60 * MiB) return t('总附件不能超过60M')
    },
    store: follow(async (file, onProgress, signal) => {
      const { data } = await uploadAttachment(file, onProgress, signal)
      if (!data) throw new Error('the attachment was not stored')
      return { name: file.name, size: file.size, url: data.url }
    }, true),
  }

  // Remember uploaded files: if only the request that lists one failed, a retry doesn't send gigabytes again.
  const stored = new WeakMap<File, UploadResult>()
  /** Files for which the mail carries a link. */
  const bigFile = {
    check: ({ size }: File) => (size >= 4096 * MiB ? t('单个文件大小不能超过4G') : undefined),
    store: follow(async (file, onProgress, signal) => {
      const result = stored.get(file) ?? (await uploadFile(file, onProgress, undefined, signal))
      stored.set(file, result)
      const { data } = await addBigFile(result)
      if (!data) throw new Error('the big file was not listed')
      return data
    }, false),
  }

  /** Waits for what is on its way; false when a file could not be stored. */
  async function settled() {
    const states = () => [...pending.values()]
    if (states().some(({ failed }) => !failed))
      await new Promise<void>((resolve) => {
        const stop = watch(
          () => states().every(({ failed }) => failed),
          (ended) => {
            if (!ended) return
            stop()
            resolve()
          },
        )
      })
    return !pending.size
  }

  return { attachment, bigFile, pending, settled }
}
