import { ref, shallowRef } from 'vue'
import { useTakeLatest } from '@/foundation/kit'
import { getConversationMessage } from '../facebook.api'
import type { FbCommentItem, FbContactRow } from '../facebook.types'

const pageSize = 10

/** A person's comments on a page and its answers, newest first, read page by page. */
export function useComments(contact: FbContactRow) {
  const comments = shallowRef<FbCommentItem[]>([])
  const full = ref(false)
  const loading = ref(false)
  const failed = ref(false)
  const newest = useTakeLatest()
  let last = 0
  let retry = () => load()

  async function read(page: number, join: (found: FbCommentItem[]) => FbCommentItem[]) {
    retry = () => read(page, join)
    loading.value = true
    failed.value = false
    try {
      const { ok, data } = await newest(getConversationMessage(contact, page))
      if (ok) {
        const found = data ?? []
        comments.value = join(found)
        // Below a first page that was only read again, others may still stand.
        if (page > 1 || comments.value.length === found.length) {
          last = page
          full.value = found.length < pageSize
        }
      }
    } catch {
      failed.value = true
    }
    loading.value = false
  }

  /** Begins anew. */
  const load = () => read(1, (found) => found)

  return {
    comments,
    full,
    loading,
    failed,
    load,
    retry: () => retry(),

    more: () =>
      read(last + 1, (found) => {
        // What has come in meanwhile moves the others on: some are here already.
        const known = new Set(comments.value.map(({ commentId }) => commentId))
        return [...comments.value, ...found.filter(({ commentId }) => !known.has(commentId))]
      }),

    /** Shows what has changed elsewhere; whoever had read further down keeps his place. */
    refresh: () =>
      read(1, (found) => {
        const end = comments.value.findIndex(({ commentId }) => commentId === found[pageSize - 1]?.commentId)
        return end < 0 ? found : [...found, ...comments.value.slice(end + 1)]
      }),
  }
}
