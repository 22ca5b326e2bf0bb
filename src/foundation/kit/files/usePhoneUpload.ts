import { useScreenTab } from '../../app/tab'
import { $http } from '../../server/http'
import { useSocketObserver } from '../../server/push'
import { pushCodes } from '../../util/pushKinds'
import { $mMessage } from '../../util/toast'
import { useLoad } from '../details/useLoad'
import { useSubmit } from '../forms/useSubmit'

/** Files from phones: photos of invoices, whose text the service reads at once, files of customers, and papers for rebates. */
const types = { invoice: [1, 'phoneInvoice'], customer: [2, 'phoneFile'], rebate: [3, 'phoneFile'] } as const

/**
 * Receives files that the user sends from his phone: `code` is the QR code that opens the upload page there, `latest` fetches earlier
 * files. `take` gets the files, the newest first.
 */
export function usePhoneUpload<Upload>(type: keyof typeof types, take: (uploads: Upload[]) => void) {
  const [number, pushKind] = types[type]
  const { inFront } = useScreenTab()

  /** The address in the QR code. */
  let page = ''
  const code = useLoad(async () => {
    const [{ renderSVG }, reply] = await Promise.all([import('uqr'), $http.get<string>(`UWP/getQrcode?type=${number}`)])
    page = reply.data ?? ''
    return reply.data ? { ...reply, data: `data:image/svg+xml,${encodeURIComponent(renderSVG(reply.data))}` } : reply
  })

  useSocketObserver(({ kind, key, data }) => {
    // If the service doesn't say which code was scanned, the files belong to the form in front.
    if (kind === pushKind && (key ? page.includes(key) : inFront.value)) take([data as Upload])
  })

  const latest = useSubmit(async () => {
    const { ok, data } = await $http.get<Upload[] | { code: number; data?: string }>(
      `UWP/getRecentFileList?type=${number}`,
    )
    // Here an invoice comes as JSON text, with the same content as in the push message.
    const uploads = Array.isArray(data)
      ? data
      : data?.code === pushCodes[pushKind] && data.data
        ? [JSON.parse(data.data)]
        : []
    if (uploads.length) take(uploads)
    else if (ok) $mMessage('无最近上传的文件', 'error')
  })

  return { code, latest }
}
