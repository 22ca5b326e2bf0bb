/** Letters that were claimed from the service and would never leave if this page ended now. */
export const lettersUnderWay = new Set<object>()
