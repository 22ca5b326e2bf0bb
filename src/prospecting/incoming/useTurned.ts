import { useSubmit } from '@/foundation/kit'

/**
 * For a list's field that shows at once what was chosen: `turn(row, value)`. Several choices are stored one after the
 * other, so that the last one holds; after a refusal, or without an answer, the list shows what is stored.
 */
export function useTurned<Row extends object, Key extends keyof Row>(
  list: { reload(): Promise<unknown> },
  key: Key,
  store: (row: Row) => Promise<{ ok: boolean }>,
) {
  // Each choice counts as a record of its own: none waits for a click that comes later.
  const { submit } = useSubmit(
    async (sent: Row) => {
      let stored = false
      try {
        stored = (await store(sent)).ok
      } finally {
        if (!stored) void list.reload()
      }
    },
    (sent) => sent,
  )
  return (row: Row, value: Row[Key]) => {
    row[key] = value
    void submit({ ...row })
  }
}
