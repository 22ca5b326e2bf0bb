import { reactive } from 'vue'
import { getOrgset, updateOrgset, type Orgset } from '@/foundation'
import { told, useLoad } from '@/foundation/kit'

/** The organisation's rules (`data`) for an editor that writes them one by one. */
export function useRules(read: Parameters<typeof useLoad<Orgset>>[0] = getOrgset) {
  const rules = useLoad(async () => {
    const reply = await read()
    return { ...reply, data: reply.data && reactive(reply.data) }
  })

  return Object.assign(rules, {
    /** Turns a box or switch at once, and back when it isn't stored. */
    async turn<Key extends keyof Orgset>(key: Key, value: Orgset[Key]) {
      const record = (rules.data ??= reactive({} as Orgset))
      const before = record[key]
      record[key] = value
      const reply = await told(updateOrgset(key, value))
      if (!reply?.ok && record[key] === value) record[key] = before
      return reply?.data
    },

    /** Stores a field as it stands; one that was never filled has nothing to store. */
    async keep(key: keyof Orgset) {
      const value = rules.data?.[key]
      return value === undefined ? undefined : (await told(updateOrgset(key, value ?? '')))?.data
    },
  })
}
