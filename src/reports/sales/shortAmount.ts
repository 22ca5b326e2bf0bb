/** An axis has little room: 1500 is "1.5k", 50000 "5w" (万). What counts is the length of the text, sign and point included. */
export function shortAmount(value: number): string {
  const { length } = String(value)
  if (length > 4) return `${value / 10000}w`
  return length > 3 ? `${value / 1000}k` : String(value)
}
