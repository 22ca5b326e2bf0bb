/** The error messages on the screen that close by themselves. */
export const errorToasts = new Set<{ close(): void }>()
