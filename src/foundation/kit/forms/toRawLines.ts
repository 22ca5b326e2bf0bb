import { toRaw } from 'vue'

/** The lines of a form past Vue's tracking, which makes a copy of 200 of them ten times as slow. */
export const toRawLines = (part: unknown) => (Array.isArray(part) ? toRaw(part).map(toRaw) : part)
