import { ElMessageBox } from 'element-plus'
import { h, nextTick } from 'vue'
import { isZh, t } from '../../i18n'
import type { Answer } from '../../server/reply'
import { deepClone } from '../../util/objects'
import { $mMessage, $tmMessage } from '../../util/toast'
import { toRawLines } from './toRawLines'
import { isSameValue, joinVersions, type Joining } from './joinVersions'
import { toastOnError } from './useSubmit'

interface Options<Stored> extends Joining {
  /** The content of the form, with the fields that the record has when it is read. */
  mine: () => { [Part in keyof Stored]?: unknown }
  /** Fills the form. */
  put: (joined: Stored) => void
}

const read = (text?: string) => text && JSON.parse(text)

/** Takes the record out of an answer that has more: `selectData(getLetterheads(), (heads) => heads.find(…))`. */
export async function selectData<All, Part>(
  answer: Promise<Answer<All>>,
  find: (all: All) => Part,
): Promise<Answer<Part>> {
  const { data, ...reply } = await answer
  return { ...reply, data: data && find(data) }
}

/**
 * For records that two people may edit at the same time. Before a record is saved it is read again, and the user's own changes are
 * put on top of what others have stored meanwhile. Call `setBaseline(stored)` whenever the form was filled or stored, without an
 * argument for a new record; saving begins with `if (await join()) return`. A form that stays open behind other screens is kept up to
 * date by `keepFresh(id, { busy, reload: refresh })`.
 */
export function useMergeOnSave<Stored extends object>(
  fetch: () => Promise<Answer<Stored | undefined>>,
  { mine, put, ...options }: Options<Stored>,
) {
  // The versions are kept as JSON and parsed only when they are compared: most forms are closed without that.
  let was: string | undefined
  let shown: string
  let sent = false
  /** Fields that `refresh` found changed on both sides: the user is told when he saves. */
  let earlierClashes: string[] = []
  /** Counts readings and savings: the answer to a `refresh` is dropped if another one came in between. */
  let turn = 0

  const held = () => JSON.stringify(mine(), (_key, value) => toRawLines(value))

  /** Fills the form with the stored record and the user's own changes on top. */
  async function take(stored: Stored, joining: Joining) {
    const text = JSON.stringify(stored)
    if (text === was) return { came: [], clashes: [] }
    const [before, first, own] = [was, shown, held()].map(read)
    // JSON would drop the `undefined` fields that others have emptied.
    const now = deepClone(stored)
    const { joined, came, clashes } = joinVersions<Stored>([before, now, first, own], joining, sent)
    if (!isSameValue(before, now)) {
      shown = JSON.stringify(joinVersions([before, now, first, first], joining).joined)
      was = text
      put(joined)
      await nextTick()
    }
    return { came, clashes }
  }

  /** Names the changes of others. After a save without an answer, they may be the user's own. */
  const textOf = (came: string[]) =>
    came.length ? t(sent ? '已并入刚有的变化：{}' : '已并入别人刚保存的修改：{}', came.join(isZh ? '、' : ', ')) : ''
  const tell = (text: string) => text && $tmMessage(text, 'info', 6000)

  return {
    setBaseline(stored?: Stored) {
      turn++
      earlierClashes = []
      was = JSON.stringify(stored)
      shown = held()
      sent = false
    },

    /**
     * When the form comes forward again: takes over what others have stored, except where the user has typed. He is told only
     * if he has unsaved input.
     */
    async refresh() {
      const own = ++turn
      const reply = was ? await fetch().catch(() => undefined) : undefined
      if (!reply?.data || own !== turn) return
      const typed = !isSameValue(read(shown), read(held()))
      // The user sees the `watched` fields from now on, so they need no warning later.
      const { came, clashes } = await take(reply.data, { ...options, watched: [] })
      earlierClashes.push(...clashes)
      if (typed) tell(textOf(came))
    },

    /** Takes over what others have stored. True if the form must not be sent now; the user has been told why. */
    async join(): Promise<boolean> {
      turn++
      if (!was) return false
      const reply = await toastOnError(fetch())
      if (!reply?.ok) return true
      if (!reply.data) {
        $mMessage('这条记录已被别人删除', 'error')
        return true
      }
      const { came, clashes } = await take(reply.data, options)
      clashes.unshift(...earlierClashes.splice(0))
      const [kept, unsure] = [textOf(came), sent]
      sent = !clashes.length
      if (sent) {
        tell(kept)
        return false
      }
      const seen = h(
        'ul',
        { style: 'margin: 8px 0; padding-left: 18px' },
        clashes.map((clash) => h('li', clash)),
      )
      const [title, text] = unsure
        ? ['内容刚有变化', '下列内容刚有变化，因此你的内容还没有保存。确认后请再次点击保存，以你的内容为准。']
        : ['内容刚被别人修改', '别人刚保存了下列修改，因此你的内容还没有保存。确认后请再次点击保存，以你的内容为准。']
      await ElMessageBox.alert(h('div', [t(text), seen, kept]), t(title), {
        type: 'warning',
        closeOnHashChange: false,
      }).catch(() => {})
      return true
    },
  }
}
