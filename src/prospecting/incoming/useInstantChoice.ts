import { useSubmit } from '@/foundation/kit'

/**
 * Changes a field of a list's row, shows the choice at once and stores it in the background: `change(row, value)`.
 * Several choices are stored one after the other, so that the last one counts; if one fails, the list is read again.
 */
export function useInstantChoice<Row extends object, Key extends keyof Row>(
  list: { reload(): Promise<unknown> },
  key: Key,
  store: (row: Row) => Promise<{ ok: boolean }>,
) {
  // `useSubmit` ignores a second call for the same record while the first one runs. Each choice has its own object, so
  // all are stored.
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
