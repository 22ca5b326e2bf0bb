/** Messages about the user's last try, which go when he submits again: errors, and texts that are too long to go by themselves. */
export const lastTryToasts = new Set<{ close(): void }>()
