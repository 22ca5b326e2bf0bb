/** The error messages that leave by themselves, as long as they show. */
export const passingErrors = new Set<{ close(): void }>()
