import { ref, type Ref } from 'vue'
import { t } from '../../i18n'
import { $tmMessage } from '../../util/toast'
import { useSubmit } from './useSubmit'
import { confirmDiscard, useUnsaved } from './useUnsaved'

/**
 * The line above a list, in which one entry is typed after the other: `send` empties it at once, and the entries are
 * stored in their order. What `store` doesn't make true comes back into the line, or is named if that is in use by then.
 */
export function useEntryLine<Entry extends object>(
  blank: () => Entry,
  nameOf: (entry: Entry) => string,
  store: (entry: Entry) => Promise<boolean>,
) {
  const entry = ref(blank()) as Ref<Entry>
  const { unsaved, saved } = useUnsaved(() => entry.value)
  function begin(next = blank()) {
    entry.value = { ...next }
    saved()
  }
  /** Takes a stored entry into the line; a half-typed one gives way only if the user agrees. */
  async function edit(stored: Entry) {
    if (unsaved() && !(await confirmDiscard())) return
    begin(stored)
  }
  let begun = entry.value

  const { submit } = useSubmit(
    async (sent: Entry) => {
      let stored = false
      try {
        stored = await store(sent)
      } finally {
        if (!stored && entry.value === begun && !unsaved()) entry.value = sent
        else if (!stored) $tmMessage(t('“{}”没有保存', nameOf(sent)), 'error', 6000)
      }
    },
    (sent) => sent,
  )

  return {
    entry,
    begin,
    edit,
    send() {
      const sent = entry.value
      if (!nameOf(sent).trim()) return
      begin()
      begun = entry.value
      void submit(sent)
    },
  }
}
