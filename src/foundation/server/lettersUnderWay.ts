/** Letters that the client has claimed and is sending. If the page were closed now, they would never be sent. */
export const lettersUnderWay = new Set<object>()
