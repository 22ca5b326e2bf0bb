/** The error messages that can be read at the moment. */
export const shownErrors = new Set<{ close(): void }>()
