import { reactive, ref, shallowRef, toRaw } from 'vue'
import { t } from '../../i18n'
import type { Answer } from '../../server/reply'
import { $mMessage } from '../../util/toast'
import { useWholeList, type List } from './useList'
import { useMergeOnSave } from '../forms/useMergeOnSave'
import { confirmDelete, toastOnError, useSubmit } from '../forms/useSubmit'

interface Options<Row> {
  /** Reads all rows at once; or the paged list that has them. */
  load: (() => Promise<Answer<Row[]>>) | List<Row>
  /** Reads all rows without showing them. Only needed if `load` is a paged list or depends on a search. */
  readAll?: () => Promise<Answer<Row[]>>
  /** The fields of a new record. */
  empty: Omit<Row, 'id'>
  /**
   * Called before saving: writes input that isn't in the record yet into it, such as the text of an editor. The record is stored only
   * if this returns true.
   */
  complete?(record: Row): Promise<boolean | void>
  /** Checks and stores the record. If it returns nothing, the dialog stays open, as after a refusal. */
  save(record: Row): Promise<Answer<unknown> | void>
  remove?(row: Row): Promise<Answer<unknown>>
  /** Where a new record is shown: at the beginning or end, or, with "reload", where the service puts it. */
  added: 'first' | 'last' | 'reload'
  /** The dialog stays open for the next new record. */
  stays?: boolean
  /** Chinese source texts. */
  said?: { added?: string; changed?: string; removed?: string; question?: string }
}

/**
 * A table with the dialog that edits its rows: `terms.edit(row)`, `v-model="terms.open"`. The dialog edits the `record` in the list
 * itself, so the table follows the typing; if it is closed without saving, the stored values come back. Changes that colleagues have
 * stored meanwhile are kept.
 */
export function useRecordEditor<Row extends { id?: number }>(options: Options<Row>) {
  const { load, empty, save, added, said = {} } = options
  const list = typeof load === 'function' ? useWholeList(load) : load
  const readAll = options.readAll ?? (typeof load === 'function' ? load : undefined)

  const open = ref(false)
  const record = shallowRef(blank())
  let stored: Row | undefined
  function blank() {
    return reactive(structuredClone(empty)) as Row
  }
  function edit(row?: Row) {
    record.value = row ?? blank()
    stored = row && structuredClone(toRaw(row))
    merge.setBaseline(readAll && stored)
    open.value = true
  }
  const merge = useMergeOnSave<Row>(
    async () => {
      const reply = await readAll!()
      const row = reply.data?.find(({ id }) => id === record.value.id)
      if (row) stored = structuredClone(row)
      return { ...reply, data: row }
    },
    { mine: () => record.value, put: (joined) => void Object.assign(record.value, joined) },
  )
  /** The request got no answer: the list tells whether the record was stored. */
  let doubtful = false
  function giveBack() {
    const row = record.value
    if (!stored) return
    for (const field in row) if (!(field in stored)) delete row[field]
    Object.assign(row, stored)
  }

  const { busy, submit } = useSubmit(
    async (row: Row) => {
      if (options.complete && !(await options.complete(row))) return
      if (await merge.join()) return
      const reply = await save(row).catch((failure) => {
        doubtful = true
        if (!row.id) void list.reload()
        throw failure
      })
      if (!reply?.ok) return
      stored = undefined
      const answer = reply.data as Row | undefined
      // The list may have been read again behind the dialog.
      if (row.id) list.patch(row.id, Object.assign(row, answer))
      else if (added === 'reload' || !answer) void list.reload()
      else list.add(answer, added)
      if (options.stays) edit(row.id ? row : undefined)
      else open.value = false
      const text = row.id ? said.changed : said.added
      if (text) $mMessage(text)
      // A new record may have been stored without an answer; the next new record is another one.
    },
    (row) => row.id ?? row,
  )

  async function remove(row: Row) {
    if (!(await confirmDelete(t(said.question ?? '确定要删除吗？')))) return
    if (!(await toastOnError(options.remove!(row)))?.ok) return
    list.remove(row.id)
    if (said.removed) $mMessage(said.removed)
  }

  return {
    list,
    get record() {
      return record.value
    },
    get open() {
      return open.value
    },
    /** Set by the dialog when it is closed without saving. */
    set open(value) {
      open.value = value
      if (value) return
      giveBack()
      if (doubtful) void list.reload()
      doubtful = false
    },
    get busy() {
      return busy.value
    },
    edit,
    submit: () => submit(record.value),
    remove,
  }
}
