/** Digits as strokes on a grid of 4 × 8, so that the picture holds no readable text. */
const strokes = [
  'M0 0H4V8H0Z',
  'M1 1L2 0V8',
  'M0 0H4V4H0V8H4',
  'M0 0H4V8H0M1 4H4',
  'M0 0V4H4M3 1V8',
  'M4 0H0V4H4V8H0',
  'M4 0H0V8H4V4H0',
  'M0 0H4L1 8',
  'M0 0H4V8H0ZM0 4H4',
  'M4 4H0V0H4V8H0',
]

const between = (low: number, high: number) => low + Math.random() * (high - low)

/** A picture of the digits as a data address. */
export function drawCode(code: string) {
  const digits = [...code].map((digit, at) => {
    const place = `translate(${at * 27 + 12} ${between(5, 11)}) rotate(${between(-14, 14)}) scale(${between(2.6, 3.1)})`
    return `<path transform="${place}" d="${strokes[Number(digit)]}"/>`
  })
  const lines = Array.from({ length: 4 }, () => {
    const [from, middle, to] = [between(0, 36), between(0, 36), between(0, 36)]
    return `<path stroke-width="1" opacity=".5" d="M0 ${from}Q60 ${middle} 120 ${to}"/>`
  })
  const picture =
    '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="36"><rect width="120" height="36" fill="#eef3f9"/>' +
    `<g fill="none" stroke="#2d5b8c" stroke-width=".8" stroke-linejoin="round">${digits.join('')}${lines.join('')}</g></svg>`
  return 'data:image/svg+xml;base64,' + Buffer.from(picture).toString('base64')
}
