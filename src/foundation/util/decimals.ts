export type Numeric = number | string | null | undefined

/** A finite number as whole units and their decimal places: 1.15 is 115 with 2. */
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
  const places = parts.reduce((most, [, own]) => Math.max(most, own), 0)
  return toNumber(
    parts.reduce((total, [units, own]) => total + units * 10n ** BigInt(places - own), 0n),
    places,
  )
}

/** Halves go away from zero. */
export function round(value: number, digits: number): number {
  return Number(value.toFixed(digits)) + 0
}

/** Digits of a Chinese keyboard as others. Blanks group them as commas do; a tab or a line's end stands between two cells of a spreadsheet. */
export const plainDigits = (text: string) => text.normalize('NFKC').replace('。', '.').trim().replaceAll(' ', ',')

/** A number as people type it, its digits grouped by three or not. Nothing if it isn't clear which one is meant. */
export function typedNumber(text: string): number | undefined {
  const plain = plainDigits(text)
  const isClear = /^-?(\d+|\d{1,3}(,\d{3})+|(?=\.\d))(\.\d*)?$/.test(plain)
  return isClear ? Number(plain.replaceAll(',', '')) : undefined
}

/** The quotient; a divisor of 0 raises an error. */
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

/** The product; 0 as soon as a factor is empty or no number. */
export function numMul(factors?: readonly Numeric[] | null, digits = -1): number {
  const numbers = (factors ?? []).map(Number)
  if (!numbers.length || !numbers.every(Boolean)) return 0
  const result = product(numbers)
  return digits < 0 ? result : round(result, digits)
}

/** The sum over a list, in which whatever is no number counts 0. */
export const numAddArr = <T>(list?: readonly T[] | Record<string, T> | null, pick: Pick<T> = itself): number =>
  sum(Object.values<T>(list ?? {}).map((element) => Number(pick(element)) || 0))

/** As much of an amount as another one covers; nothing if one is above 0 and the other below. */
export const covered = (amount: number, most: number) =>
  amount < 0 ? Math.max(amount, Math.min(0, most)) : Math.min(amount, Math.max(0, most))

/** What is left of an amount, below 0 of a negative one; nothing once it is used up. */
export function leftOf(amount: Numeric, used: Numeric): number {
  const left = numAddArr([amount, -Number(used)])
  return Number(amount) < 0 ? Math.min(0, left) : Math.max(0, left)
}

/** How much of each source covers a need, in their order: 10 takes of 4, 0 and 9 all, nothing and 6. */
export function takeInOrder(need: Numeric, sources: readonly Numeric[]): number[] {
  let rest = Number(need) || 0
  return sources.map((source) => {
    const taken = Math.max(0, Math.min(rest, Number(source) || 0))
    rest = sum([rest, -taken])
    return taken
  })
}

/** 13 → "13%": the digits stay as they are. */
export const percent = (value: Numeric) => (value === '' || value == null ? '' : `${value}%`)

/** The same calculations under their other names. */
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

/** 12.5 → 12.50, 1.005 stays: an amount has two decimals or more. So does what is no number. */
export function moneyText(value: Numeric): string {
  const text = String(value ?? '').trim()
  const amount = Number(text)
  if (!text || !Number.isFinite(amount)) return text
  return (String(amount).split('.')[1]?.length ?? 0) < 2 ? amount.toFixed(2) : String(amount)
}
