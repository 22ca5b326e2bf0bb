/** What an `OptionSelect` offers where the values aren't what it shows: `choices(['已结清', '1'], ['未结清', '0'])`. */
export const choices = <const Value extends string | number>(...entries: [label: string, value: Value][]) =>
  entries.map(([label, value]) => ({ label, value }))
