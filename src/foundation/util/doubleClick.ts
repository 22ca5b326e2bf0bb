/**
 * Whether the user is just making the second click of a double one. The first one has already stored, opened, downloaded or
 * deleted what the button is for.
 */
export const isDoubleClick = () => (window.event as UIEvent | undefined)?.detail === 2
