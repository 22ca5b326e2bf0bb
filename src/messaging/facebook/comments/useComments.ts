import { ref, shallowRef } from 'vue'
import { useTakeLatest } from '@/foundation/kit'
import { getConversationMessage } from '../facebook.api'
import type { FbCommentItem, FbContactRow } from '../facebook.types'

const pageSize = 10

/** A person's comments on a page and its answers, newest first, read page by page. */
export function useComments(contact: FbContactRow) {
  const comments = shallowRef<FbCommentItem[]>([])
  const isComplete = ref(false)
  const loading = ref(false)
  const failed = ref(false)
  const takeLatest = useTakeLatest()
  let last = 0
  let retry = () => load()

  async function read(page: number, join: (found: FbCommentItem[]) => FbCommentItem[]) {
    retry = () => read(page, join)
    loading.value = true
    failed.value = false
    try {
      const { ok, data } = await takeLatest(getConversationMessage(contact, page))
      if (ok) {
        const found = data ?? []
        comments.value = join(found)
        // After a refresh of the first page, further pages may still be listed below it.
        if (page > 1 || comments.value.length === found.length) {
          last = page
          isComplete.value = found.length < pageSize
        }
      }
    } catch {
      failed.value = true
    }
    loading.value = false
  }

  /** Reads the list again from its first page. */
  const load = () => read(1, (found) => found)

  return {
    comments,
    isComplete,
    loading,
    failed,
    load,
    retry: () => retry(),

    more: () =>
      read(last + 1, (found) => {
        // New comments have moved the others on, so the next page may repeat some.
        const listed = new Set(comments.value.map(({ commentId }) => commentId))
        return [...comments.value, ...found.filter(({ commentId }) => !listed.has(commentId))]
      }),

    /** Reads the first page again and keeps the further ones below it. */
    refresh: () =>
      read(1, (found) => {
        const end = comments.value.findIndex(({ commentId }) => commentId === found[pageSize - 1]?.commentId)
        return end < 0 ? found : [...found, ...comments.value.slice(end + 1)]
      }),
  }
}
