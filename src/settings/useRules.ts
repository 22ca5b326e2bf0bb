import { reactive } from 'vue'
import { getOrgset, updateOrgset, type Orgset } from '@/foundation'
import { toastOnError, useLoad } from '@/foundation/kit'
import { orEmpty } from './orEmpty'

/** The organisation's rules (`data`) for an editor that writes them one by one. */
export function useRules(read: Parameters<typeof useLoad<Orgset>>[0] = getOrgset) {
  /** The rules as stored, without the user's unsaved changes. */
  let stored = {} as Orgset
  const rules = useLoad(async () => {
    const reply = orEmpty(await read())
    stored = { ...reply.data! }
    return { ...reply, data: reply.data && reactive(reply.data) }
  })

  return Object.assign(rules, {
    /**
     * Shows the new value at once and stores it. If it is refused, the old one comes back; without an answer, the rules
     * are read again.
     */
    async save<Key extends keyof Orgset>(key: Key, value: Orgset[Key]) {
      const record = rules.data!
      record[key] = value
      const reply = await toastOnError(updateOrgset(key, value))
      if (!reply) await rules.reload()
      else if (reply.ok) stored[key] = value
      else if (record[key] === value) record[key] = stored[key]
      return reply?.data
    },
  })
}
