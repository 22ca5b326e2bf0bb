import { reactive } from 'vue'
import { getOrgset, updateOrgset, type Orgset } from '@/foundation'
import { toastOnError, useLoad } from '@/foundation/kit'
import { orEmpty } from './orEmpty'

/** The organisation's rules (`data`) for an editor that writes them one by one. */
export function useRules(read: Parameters<typeof useLoad<Orgset>>[0] = getOrgset) {
  /** What the service holds, whatever the boxes show meanwhile. */
  let stored = {} as Orgset
  const rules = useLoad(async () => {
    const reply = orEmpty(await read())
    stored = { ...reply.data! }
    return { ...reply, data: reply.data && reactive(reply.data) }
  })

  return Object.assign(rules, {
    /** Turns a box or switch at once, and back when it isn't stored; without an answer it shows what is. */
    async turn<Key extends keyof Orgset>(key: Key, value: Orgset[Key]) {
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
