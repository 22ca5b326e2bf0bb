import type { Answer } from '@/foundation'

/** Settings that a new company has never stored begin as an empty record. */
export const orEmpty = <Settings extends object>(reply: Answer<Settings | null>): Answer<Settings> => ({
  ...reply,
  data: reply.ok ? (reply.data ?? ({} as Settings)) : undefined,
})
