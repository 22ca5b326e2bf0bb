/** The page of the web's results that is asked for: 1 for an emptied field. */
export const wholePage = (typed: number | null) => Math.floor(typed ?? 1) || 1
