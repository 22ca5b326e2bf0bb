import { toRaw } from 'vue'

/** The lines of a form without Vue's proxies: copying 200 lines through them takes ten times as long. */
export const toRawLines = (part: unknown) => (Array.isArray(part) ? toRaw(part).map(toRaw) : part)
