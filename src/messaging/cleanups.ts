/** Run when the user changes or logs out. Modules of this area add theirs when they are first used. */
export const cleanups = new Set<() => void>()
