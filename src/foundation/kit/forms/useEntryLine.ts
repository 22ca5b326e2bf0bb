import { ref, type Ref } from 'vue'
import { t } from '../../i18n'
import { $tmMessage } from '../../util/toast'
import { useSubmit } from './useSubmit'
import { confirmDiscard, useUnsaved } from './useUnsaved'

/**
 * The line above a list in which the user types one entry after the other: `send` empties the line at once, and the entries are
 * stored in their order. An entry that can't be stored (`store` returns false) returns into the line; if the next entry stands there
 * already, a message names the lost one.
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
  /** Puts a stored entry into the line; asks first if a half-typed entry would be lost. */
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
