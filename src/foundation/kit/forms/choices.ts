/** Options for an `OptionSelect` that shows other texts than its values: `choices(['已结清', '1'], ['未结清', '0'])`. */
export const choices = <const Value extends string | number>(...entries: [label: string, value: Value][]) =>
  entries.map(([label, value]) => ({ label, value }))
