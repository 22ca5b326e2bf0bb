import { ElMessageBox } from 'element-plus'
import { h, nextTick } from 'vue'
import { isZh, t } from '../../i18n'
import type { Answer } from '../../server/reply'
import { deepClone } from '../../util/objects'
import { $mMessage, $tmMessage } from '../../util/toast'
import { ignoreEarlyKeys } from '../interaction/strayKeys'
import { toRawLines } from './toRawLines'
import { isSameValue, joinVersions, type Joining } from './joinVersions'
import { toastOnError } from './useSubmit'

interface Options<Stored> extends Joining {
  /** What the form holds, in the shape in which the record is read. */
  mine: () => { [Part in keyof Stored]?: unknown }
  /** Fills the form. */
  put: (joined: Stored) => void
}

const read = (text?: string) => text && JSON.parse(text)

/** A record that is only read with others, or within another one: `selectData(getHeads(), (heads) => heads.find(…))`. */
export async function selectData<All, Part>(
  answer: Promise<Answer<All>>,
  find: (all: All) => Part,
): Promise<Answer<Part>> {
  const { data, ...reply } = await answer
  return { ...reply, data: data && find(data) }
}

/**
 * Two people at one record: before it is saved it is read once more, and only the user's own changes go on top of what
 * others have stored meanwhile. Call `read(stored)` whenever the form was filled or stored, without a record for one
 * that is new; `if (await join()) return` is the first line of saving. A form that stays open beside other screens is
 * kept up to date by `keepFresh(id, { busy, reload: refresh })`.
 */
export function useMergeOnSave<Stored extends object>(
  fetch: () => Promise<Answer<Stored | undefined>>,
  { mine, put, ...options }: Options<Stored>,
) {
  // Copies are kept as texts: most forms are closed again before anybody looks at them.
  let was: string | undefined
  let shown: string
  let sent = false
  /** What both have changed, as `refresh` found it: the user hears of it when he saves. */
  let met: string[] = []
  /** Whatever is read or stored meanwhile is newer than the answer to a `refresh`. */
  let turn = 0

  const held = () => JSON.stringify(mine(), (_key, value) => toRawLines(value))

  /** Puts the user's own changes on top of what is stored now. */
  async function take(stored: Stored, joining: Joining) {
    const text = JSON.stringify(stored)
    if (text === was) return { came: [], clashes: [] }
    const [before, first, own] = [was, shown, held()].map(read)
    // A text would lose the fields that others have emptied.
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

  /** After a lost answer they may be the user's own changes. */
  const textOf = (came: string[]) =>
    came.length ? t(sent ? '已并入刚有的变化：{}' : '已并入别人刚保存的修改：{}', came.join(isZh ? '、' : ', ')) : ''
  const tell = (text: string) => text && $tmMessage(text, 'info', 6000)

  return {
    read(stored?: Stored) {
      turn++
      met = []
      was = JSON.stringify(stored)
      shown = held()
      sent = false
    },

    /**
     * The form comes forward again: takes in what others have stored, except where the user has typed. Only one who is
     * in the middle of his work is told.
     */
    async refresh() {
      const own = ++turn
      const reply = was ? await fetch().catch(() => undefined) : undefined
      if (!reply?.data || own !== turn) return
      const typed = !isSameValue(read(shown), read(held()))
      // What is watched he sees from now on.
      const { came, clashes } = await take(reply.data, { ...options, watched: [] })
      met.push(...clashes)
      if (typed) tell(textOf(came))
    },

    /** Takes in what others have stored. True: nothing may be sent now, and the user has been told why. */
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
      clashes.unshift(...met.splice(0))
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
      ignoreEarlyKeys()
      await ElMessageBox.alert(h('div', [t(text), seen, kept]), t(title), {
        type: 'warning',
        closeOnHashChange: false,
      }).catch(() => {})
      return true
    },
  }
}
