let count = 0

/** A line of an editor with a product and the values of its fields. */
export const newLine = () => ({
  key: ++count,
  name: `Parasol ${count}`,
  amount: 120 as number | null,
  unit: 'pcs',
  units: ['pcs', 'carton', 'set'],
  price: 18.5 as number | null,
  delivery: '2026-05-04',
  vat: 13 as number | null,
  rebate: 9 as number | null,
  ready: '',
  remark: 'Green label',
})

export type Line = ReturnType<typeof newLine>
