import type { MaybeRefOrGetter } from 'vue'
import type { Answer } from '../../server/reply'
import { keepFresh } from '../details/keepFresh'
import type { Joining } from './joinVersions'
import { useMergeOnSave } from './useMergeOnSave'
import { useSubmit } from './useSubmit'
import { useUnsaved } from './useUnsaved'

interface Options<Stored> extends Joining {
  /** The record's id, for a form that stays open behind other screens: it takes over what others store meanwhile. */
  id?: MaybeRefOrGetter<unknown>
  read: () => Promise<Answer<Stored | undefined>>
  /** The content of the form, with the fields that the record has when it is read. */
  content: () => { [Part in keyof Stored]?: unknown }
  /** Fills the form. */
  put: (stored: Stored) => void
  /** The fields that count as unsaved input; the whole `content` by default. */
  typed?: () => unknown
}

/**
 * The form of a stored or new record: asks before typed input is lost, and keeps what colleagues have stored meanwhile. Call it below
 * the variables that `content` uses.
 */
export function useForm<Stored extends object>({
  id,
  read,
  content,
  put,
  typed = content,
  ...joining
}: Options<Stored>) {
  const { unsaved, saved, countAsSaved } = useUnsaved(typed)
  const merge = useMergeOnSave(read, { ...joining, mine: content, put: (joined) => countAsSaved(() => put(joined)) })
  let isSaving = () => false
  const shown = {
    get busy() {
      return isSaving()
    },
    reload: merge.refresh,
  }
  if (id !== undefined) keepFresh(id, shown)

  return {
    unsaved,
    /** Makes changes that don't count as typed by the user. */
    countAsSaved,
    /** Call it whenever the form was filled or stored, without an argument for a new record. */
    setBaseline(stored?: Stored) {
      merge.setBaseline(stored)
      saved()
    },
    /** `useSubmit` for the action that stores the record: first takes over what others have stored meanwhile. */
    save<Args extends unknown[]>(action: (...args: Args) => Promise<unknown>) {
      const submitting = useSubmit(async (...args: Args) => (await merge.join()) || action(...args))
      isSaving = () => submitting.busy.value
      return submitting
    },
  }
}
