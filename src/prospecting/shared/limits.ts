/** A search of the web runs for a while: its answer may come after several minutes. */
export const patient = { timeout: 300_000 }

/** The page of the web's results that is asked for: 1 for an emptied field. */
export const wholePage = (typed: number | null) => Math.floor(typed ?? 1) || 1
