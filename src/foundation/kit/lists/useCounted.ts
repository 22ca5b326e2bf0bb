import { ref } from 'vue'
import { useTabQuery } from '../../app/tab'

/** What a report's figure counts, as text: "林晓彤, 2024-02-01 ~ 2024-02-29". It stands in the list's query, but isn't sent. */
export interface Counted {
  counted?: string
}

/**
 * The `query` of a list that stands in its tab: `whole`, and what the tab asks for. When a report's figure asks, `countedBy` is
 * for a `CountedTag`, and `widened()` gives the changes that take it all back.
 */
export function useCounted<Query extends object>(whole: Query) {
  const { counted, ...asked } = useTabQuery<Query & Counted>().value
  const countedBy = ref(counted)
  const former = Object.keys(asked).map((name) => [name, whole[name as keyof Query]])
  return {
    countedBy,
    query: { ...whole, ...asked } as Query,
    widened() {
      countedBy.value = undefined
      return Object.fromEntries(former) as Partial<Query>
    },
  }
}
