export type Numeric = number | string | null | undefined

/** Writes a finite number as an integer and its number of decimal places: 1.15 → 115 and 2. */
function toUnits(value: number): [units: bigint, places: number] {
  const [mantissa, exponent = '0'] = String(value).split('e')
  const [whole, fraction = ''] = mantissa.split('.')
  const places = fraction.length - Number(exponent)
  const units = BigInt(whole + fraction)
  return places < 0 ? [units * 10n ** BigInt(-places), 0] : [units, places]
}

const toNumber = (units: bigint, places: number) => Number(`${units}e-${places}`)

function product(factors: number[]): number {
  if (!factors.every(Number.isFinite)) return NaN
  let [units, places] = [1n, 0]
  for (const [factorUnits, factorPlaces] of factors.map(toUnits)) {
    units *= factorUnits
    places += factorPlaces
  }
  return toNumber(units, places)
}

function sum(terms: number[]): number {
  if (!terms.every(Number.isFinite)) return NaN
  const parts = terms.map(toUnits)
  const mostPlaces = parts.reduce((most, [, places]) => Math.max(most, places), 0)
  return toNumber(
    parts.reduce((total, [units, places]) => total + units * 10n ** BigInt(mostPlaces - places), 0n),
    mostPlaces,
  )
}

/** Rounds halves away from zero. */
export function round(value: number, digits: number): number {
  return Number(value.toFixed(digits)) + 0
}

/**
 * Rounds a calculated price per unit. Below 0.1, it keeps enough decimals that rounding changes it by a ten-thousandth at most:
 * 100,000 resistors at 0.00502 cost 502.00, and not 500.00.
 */
export function roundPrice(price: number, digits = 4): number {
  const rounded = round(price, digits)
  if (rounded && Math.abs(price) >= 0.1) return rounded
  // Ten decimals are the most: errors of binary fractions become 0.
  while (digits < 10 && Math.abs(round(price, digits) - price) > Math.abs(price) / 10_000) digits++
  return round(price, digits)
}

/**
 * Ends the decimals of a calculated number where it is shown: a twelfth of 100 is 8.3333. Numbers with up to ten digits stay as
 * people have typed them, and so do texts that aren't numbers.
 */
export function endDecimals(value: Numeric): Numeric {
  const number = Number(value)
  const isLong = Math.abs(Number(number.toPrecision(10)) - number) > 0
  return isLong ? roundPrice(number) : value
}

/**
 * Turns the digits and points of a Chinese keyboard into plain ones, and spaces between groups of digits into commas. Tabs and
 * line breaks stay: they separate the cells of a pasted table.
 */
export const normalizeDigits = (text: string) => text.normalize('NFKC').replace('。', '.').trim().replaceAll(' ', ',')

/**
 * Reads a number as people type it, with or without commas. Undefined if the text could mean several numbers, as "1,5" and
 * "0,750" do.
 */
export function parseTypedNumber(text: string): number | undefined {
  const plain = normalizeDigits(text)
  const isClear = /^-?(?!0,\d{3}$)(\d+|\d{1,3}(,\d{3})+|(?=\.\d))(\.\d*)?$/.test(plain)
  return isClear ? Number(plain.replaceAll(',', '')) : undefined
}

/** Throws an error if the divisor is 0. */
export function numDiv(a: Numeric, b: Numeric, digits?: number): number {
  const [dividend, divisor] = [Number(a), Number(b)]
  if (divisor === 0) throw new Error('除数不能为0')
  if (!Number.isFinite(dividend) || !Number.isFinite(divisor)) return NaN
  const [dividendUnits, dividendPlaces] = toUnits(dividend)
  const [divisorUnits, divisorPlaces] = toUnits(divisor)
  const places = Math.max(dividendPlaces, divisorPlaces)
  const result =
    Number(dividendUnits * 10n ** BigInt(places - dividendPlaces)) /
    Number(divisorUnits * 10n ** BigInt(places - divisorPlaces))
  return digits === undefined ? result : round(result, digits)
}

type Pick<T> = (element: T) => Numeric
const itself = <T>(element: T) => element as Numeric

/** The product; 0 if a factor is empty or not a number. */
export function numMul(factors?: readonly Numeric[] | null, digits = -1): number {
  const numbers = (factors ?? []).map(Number)
  if (!numbers.length || !numbers.every(Boolean)) return 0
  const result = product(numbers)
  return digits < 0 ? result : round(result, digits)
}

/** The sum over a list. Values that aren't numbers count as 0. */
export const numAddArr = <T>(list?: readonly T[] | Record<string, T> | null, pick: Pick<T> = itself): number =>
  sum(Object.values<T>(list ?? {}).map((element) => Number(pick(element)) || 0))

/** The part of `amount` that `available` covers: 5 of 5 and 9, 3 of 5 and 3, 0 if their signs differ. */
export const covered = (amount: number, available: number) =>
  amount < 0 ? Math.max(amount, Math.min(0, available)) : Math.min(amount, Math.max(0, available))

/** `amount` minus `used`, but 0 if more than the amount is used. Works for negative amounts, too. */
export function leftOf(amount: Numeric, used: Numeric): number {
  const left = numAddArr([amount, -Number(used)])
  return Number(amount) < 0 ? Math.min(0, left) : Math.max(0, left)
}

/** How much to take from each source, in this order, until the need is covered: 10 from [4, 0, 9] gives [4, 0, 6]. */
export function takeInOrder(need: Numeric, sources: readonly Numeric[]): number[] {
  let rest = Number(need) || 0
  return sources.map((source) => {
    const taken = Math.max(0, Math.min(rest, Number(source) || 0))
    rest = sum([rest, -taken])
    return taken
  })
}

/**
 * Converts a quantity into standard units; `beishu` is how many of them its unit holds. Quantities are rounded: 40 pieces are
 * 3.3333 boxes of 12, and these would be 39.9996 pieces. This returns 40, the plainest number that makes the same quantity.
 */
export function toStandardUnits(quantity: Numeric, beishu: Numeric): number {
  const [count, size] = [round(Number(quantity) || 0, 6), Number(beishu) || 0]
  const exact = round(count * size, 6)
  // Quantities with fewer decimals weren't rounded: a pound is 453.592 grams, not 453.6.
  if (count === round(count, 2)) return exact
  const isSame = (standard: number) =>
    round(standard / size, 4) === count || Math.abs(standard / size - count) < 0.000001
  return [0, 1, 2, 4].map((digits) => round(exact, digits)).find(isSame) ?? exact
}

/**
 * The quantity in units of `beishu` standard units, with four decimals, or more if `toStandardUnits` needs them. `entered`:
 * sizes of the units in which people have entered it. 101 yards, bought as 1.8471 rolls of 50 metres, are 92.355 metres, and
 * these are 101.0007 yards; with the size of the roll, this returns 101.
 */
export function fromStandardUnits(standard: number, beishu: Numeric, ...entered: number[]): number {
  const size = Number(beishu) || 1
  if (size === 1) return round(standard, 6)
  const exact = standard / size
  const plain = round(exact, 1)
  const error = Number.isInteger(standard) ? 0 : Math.max(0, ...entered) / 10_000
  if (Math.abs(plain - exact) * size < error) return plain
  const short = round(exact, 4)
  return toStandardUnits(short, size) === standard ? short : round(exact, 6)
}

const decimalsOf = (value: number) => String(value).split('.')[1]?.length ?? 0

/**
 * Whether a quantity and its pieces are the same, each rounded to its own decimals: 1487.9 yards and 1360.5 metres are, but not
 * 10 cartons of 24 and 239 pieces. Units with four decimals are rounded, too: a pound is 0.45359 kg, and people type 0.4536.
 */
export function isSameQuantity(count: number, beishu: number, pieces: number) {
  const all = count * beishu
  const unitError = beishu > 0.1 && decimalsOf(beishu) === 4 ? 0.00005 / beishu : 0
  const isRounded = (exact: number, rounded: number) =>
    Math.abs(exact - rounded) <= 0.5 / 10 ** decimalsOf(rounded) + exact * unitError
  return isRounded(pieces / beishu, count) && isRounded(all, pieces) && Math.abs(all - pieces) < all / 1000
}

/**
 * Whether people meant 1 / `plain` when they typed `size`, rounded or cut off: 0.0833 is a twelfth, and 2.8571 is 1 / 0.35. Only
 * if `plain` is the plainer number: 0.3 isn't 1 / 3.3333.
 */
export function isRoundedPart(size: number, plain: number): boolean {
  const [units, places] = toUnits(size)
  const digitsOf = (whole: bigint) => String(whole).replace(/0+$/, '').length
  const error = (1 / plain - size) * 10 ** places
  return digitsOf(units) > Math.max(2, digitsOf(toUnits(plain)[0])) && error !== 0 && error > -0.501 && error < 0.999
}

/** 13 → "13%": the digits stay as they are. */
export const percent = (value: Numeric) => (value === '' || value == null ? '' : `${value}%`)

/** The same calculations under other names. */
export const Operation = {
  AccMul2: (a: Numeric, b: Numeric) => numMul([a, b]),
  AccMulArr: <T>(list: readonly T[], pick: Pick<T> = itself) => numMul(list.map((element) => pick(element))),
  accMul: (...factors: Numeric[]) => numMul(factors),
  accAdd: (...terms: Numeric[]) => numAddArr(terms),
  accAdd2: (a: Numeric, b: Numeric) => numAddArr([a, b]),
  AccAddArr: numAddArr,
  accMin: (a: Numeric, b: Numeric) => numAddArr([a, -Number(b)]),
  AccDiv: numDiv,
}

/** Gives an amount at least two decimals: 12.5 → 12.50, but 1.005 stays. Texts that aren't numbers stay, too. */
export function moneyText(value: Numeric): string {
  const text = String(value ?? '').trim()
  const amount = Number(endDecimals(text))
  return text && Number.isFinite(amount) ? amount.toFixed(Math.max(2, toUnits(amount)[1])) : text
}

/** Adds commas: 1234567.50 → 1,234,567.50. Decimals stay as they are, and so do texts that aren't numbers. */
export const formatNumber = (value: Numeric) =>
  String(value ?? '').replace(/^(-?\d+)(?=(\.\d*)?$)/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ','))

/** 1234567.5 → 1,234,567.50: at least two decimals, so that amounts in a column are aligned. Further decimals stay. */
export const formatMoney = (value: Numeric) => formatNumber(moneyText(value))

/**
 * The total of an order as somebody can pay it: 101.27565 becomes 101.28. Prices and subtotals keep further decimals. Halves are
 * rounded up as by hand, also 49.775, which binary numbers store a little lower.
 */
export const payable = (total: Numeric) => round(Number(total) * (1 + Number.EPSILON), 2)

/** 1234.56789 → 1,234.57, for the total of an order, purchase or shipment. */
export const formatTotal = (total: Numeric) => formatMoney(Number(total) ? payable(total) : total)
