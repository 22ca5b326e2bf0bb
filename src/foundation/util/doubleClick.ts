/**
 * Whether the event that is being handled is the second click of a double click. Buttons ignore this click: the first one has
 * already stored, opened, downloaded or deleted something.
 */
export const isDoubleClick = () => (window.event as UIEvent | undefined)?.detail === 2
