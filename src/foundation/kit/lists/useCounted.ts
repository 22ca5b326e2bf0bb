import { ref } from 'vue'
import { useTabQuery } from '../../app/tab'

/**
 * A click on a report's figure opens the list of the records that it counts. `counted` describes them to the user ("林晓彤,
 * 2024-02-01 ~ 2024-02-29") and isn't sent to the service.
 */
export interface Counted {
  counted?: string
}

/**
 * The `query` of a list in its own tab: the default conditions `whole`, narrowed by those with which the tab was opened. If a
 * report's figure has opened the tab, `CountedTag` shows `countedBy`, and `resetConditions()` returns the default conditions.
 */
export function useCounted<Query extends object>(whole: Query) {
  const { counted, ...asked } = useTabQuery<Query & Counted>().value
  const countedBy = ref(counted)
  const former = Object.keys(asked).map((name) => [name, whole[name as keyof Query]])
  return {
    countedBy,
    query: { ...whole, ...asked } as Query,
    resetConditions() {
      countedBy.value = undefined
      return Object.fromEntries(former) as Partial<Query>
    },
  }
}
