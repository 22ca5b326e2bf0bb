import { useScreenTab } from '../../app/tab'
import { $http } from '../../server/http'
import { useSocketObserver } from '../../server/push'
import { pushCodes } from '../../util/pushKinds'
import { $mMessage } from '../../util/toast'
import { useLoad } from '../details/useLoad'
import { useSubmit } from '../forms/useSubmit'

/** What phones send: photographed invoices, which the service reads at once, files of customers, rebates' papers. */
const types = { invoice: [1, 'phoneInvoice'], customer: [2, 'phoneFile'], rebate: [3, 'phoneFile'] } as const

/**
 * Files that arrive from a phone that has read this form's code: `code` is the picture that leads the phone to its page,
 * `latest` fetches what came before. `take` gets what the service sends for this type, newest first.
 */
export function usePhoneUpload<Upload>(type: keyof typeof types, take: (uploads: Upload[]) => void) {
  const [number, pushKind] = types[type]
  const { inFront } = useScreenTab()

  /** Where the code leads. */
  let page = ''
  const code = useLoad(async () => {
    const [{ renderSVG }, reply] = await Promise.all([import('uqr'), $http.get<string>(`UWP/getQrcode?type=${number}`)])
    page = reply.data ?? ''
    return reply.data ? { ...reply, data: `data:image/svg+xml,${encodeURIComponent(renderSVG(reply.data))}` } : reply
  })

  useSocketObserver(({ kind, key, data }) => {
    // A service that doesn't say which code was read means the form that the user sees.
    if (kind === pushKind && (key ? page.includes(key) : inFront.value)) take([data as Upload])
  })

  const latest = useSubmit(async () => {
    const { ok, data } = await $http.get<Upload[] | { code: number; data?: string }>(
      `UWP/getRecentFileList?type=${number}`,
    )
    // An invoice comes as it was pushed, only in writing.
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
