import type { MaybeRefOrGetter } from 'vue'
import type { Answer } from '../../server/reply'
import { keepFresh } from '../details/keepFresh'
import type { Joining } from './joinVersions'
import { useMergeOnSave } from './useMergeOnSave'
import { useSubmit } from './useSubmit'
import { useUnsaved } from './useUnsaved'

interface Options<Stored> extends Joining {
  /** Which record it is, in a form that stays open beside other screens: it takes in there what others have stored. */
  id?: MaybeRefOrGetter<unknown>
  read: () => Promise<Answer<Stored | undefined>>
  /** What the form holds, in the shape in which the record is read. */
  content: () => { [Part in keyof Stored]?: unknown }
  /** Fills the form. */
  put: (stored: Stored) => void
  /** What counts as typed by the user, where that is more or less than the record. */
  typed?: () => unknown
}

/**
 * The form of a stored record, or of a new one: nothing that is typed gets lost, and nobody's work is undone. It stands
 * below what `content` uses.
 */
export function useForm<Stored extends object>({
  id,
  read,
  content,
  put,
  typed = content,
  ...joining
}: Options<Stored>) {
  const { unsaved, saved, quietly } = useUnsaved(typed)
  const others = useMergeOnSave(read, { ...joining, mine: content, put: (joined) => quietly(() => put(joined)) })
  let isSaving = () => false
  const shown = {
    get busy() {
      return isSaving()
    },
    reload: others.refresh,
  }
  if (id !== undefined) keepFresh(id, shown)

  return {
    unsaved,
    /** For changes that nobody has typed: an untouched form stays one. */
    quietly,
    /** Call it whenever the form was filled or stored, without a record for one that is new. */
    setBaseline(stored?: Stored) {
      others.read(stored)
      saved()
    },
    /** `useSubmit` for what stores the record: what others have stored meanwhile comes in first. */
    save<Args extends unknown[]>(action: (...args: Args) => Promise<unknown>) {
      const submitting = useSubmit(async (...args: Args) => (await others.join()) || action(...args))
      isSaving = () => submitting.busy.value
      return submitting
    },
  }
}
