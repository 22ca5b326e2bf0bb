/**
 * Shortens an amount for an axis: 1500 is "1.5k", 50000 is "5w" (万). The number's characters decide, sign and point
 * included.
 */
export function shortAmount(value: number): string {
  const { length } = String(value)
  if (length > 4) return `${value / 10000}w`
  return length > 3 ? `${value / 1000}k` : String(value)
}
