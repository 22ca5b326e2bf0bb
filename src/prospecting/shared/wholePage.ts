/** The typed page as a whole number; 1 for an emptied field. */
export const wholePage = (typed: number | null) => Math.floor(typed ?? 1) || 1
