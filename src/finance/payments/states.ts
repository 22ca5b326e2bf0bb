/** The look of an approval's state: what is done, and what must be done again. */
export const stateKind = (state: number) => ({ 2: 'success', 5: 'danger' })[state] ?? 'info'
