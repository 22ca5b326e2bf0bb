/** What ends with the user; whatever of this area has been loaded adds its own. */
export const endings = new Set<() => void>()
