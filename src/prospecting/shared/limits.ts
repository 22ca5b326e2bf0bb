/** A search of the web runs for a while: its answer may come after several minutes. */
export const patient = { timeout: 300_000 }
