/*
 * Draws the company's logo and stamps as SVG text and stores them as files. Each drawing function
 * builds its shapes in fixed coordinates and passes them to one shared helper, which wraps them in
 * an `svg` element, saves it and returns what `storeFile` gives back.
 */
import { storeFile } from '../files'

/**
 * The view box equals the size, so one unit in the content is one pixel. The content is inserted
 * as it is and must already be valid SVG.
 */
const picture = (name: string, [width, height]: [number, number], content: string) =>
  storeFile(
    `${name}.svg`,
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`,
    `${name}.svg`,
  )

/** The company's logo: a sail over waves. */
export const logo = () =>
  picture(
    'logo',
    [188, 188],
    '<circle cx="94" cy="94" r="90" fill="#0b3c5d"/>' +
      '<path d="M88 30 L88 118 L40 118 Q70 84 88 30Z" fill="#fff"/><path d="M98 44 Q134 78 140 118 L98 118Z" fill="#7fc4d8"/>' +
      '<path d="M28 134 q16 -12 33 0 t33 0 t33 0 t33 0" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round"/>' +
      '<path d="M46 152 q12 -10 24 0 t24 0 t24 0 t24 0" fill="none" stroke="#7fc4d8" stroke-width="6" stroke-linecap="round"/>',
  )

/** The stamp for documents to customers abroad, with a signature. */
export function stamp(name: string, cname: string, ename: string) {
  // Centres a line on x = 190, the middle of the 380 wide stamp; `y` is the baseline.
  const text = (y: number, size: number, words: string) =>
    `<text x="190" y="${y}" text-anchor="middle" font-size="${size}" font-family="Arial,Noto Sans CJK SC,Microsoft YaHei,sans-serif">${words.replace('&', '&amp;')}</text>`
  // The English name is put in upper case before `text` handles it, because an entity written as
  // `&AMP;` isn't valid in XML.
  return picture(
    name,
    [380, 150],
    `<g fill="#24479c">${text(22, 13, 'For and on behalf of')}${text(44, 14, ename.toUpperCase())}${text(66, 15, cname)}</g>` +
      '<path d="M120 112 c8 -34 22 -34 18 -8 c-3 20 -14 20 -8 2 c8 -24 24 -22 22 -4 c-1 10 8 10 14 -2 c4 -8 12 -8 10 2 c-2 9 8 8 14 -2 c8 -14 18 -10 12 2 c-4 10 10 10 22 -4 c6 -8 14 -4 10 2 c-4 8 20 2 40 -6" fill="none" stroke="#1b2b52" stroke-width="2.4" stroke-linecap="round"/>' +
      `<path d="M70 124 H310" stroke="#24479c" stroke-dasharray="2 3"/><g fill="#24479c">${text(142, 12, 'Authorized Signature(s)')}</g>`,
  )
}

/** The stamp for Chinese contracts: the company's name in an arc above a star. */
export function contractStamp(name: string, cname: string) {
  const signs = [...cname].map((sign, at) => {
    // Spreads the characters evenly around the top, with the middle of the name at 0 degrees. Ten
    // characters are 25 degrees apart and run from -112.5 to 112.5. Each is drawn at the top and
    // then turned around the centre at 90, 90.
    const angle = (at - (cname.length - 1) / 2) * (250 / cname.length)
    return `<text x="90" y="32" transform="rotate(${angle.toFixed(1)} 90 90)">${sign}</text>`
  })
  // The group sets colour, weight and anchor for all characters, and the line below the star only
  // overrides the size. The ring reaches 86 from the centre with its stroke, so it fits within the
  // 90 available.
  return picture(
    name,
    [180, 180],
    '<circle cx="90" cy="90" r="84" fill="none" stroke="#c8102e" stroke-width="4"/>' +
      '<g fill="#c8102e" text-anchor="middle" font-size="17" font-weight="bold" font-family="SimSun,Noto Serif CJK SC,serif">' +
      `${signs.join('')}<text x="90" y="142" font-size="15">合同专用章</text></g>` +
      '<path d="M90 62l6.6 18.9 20 .4-16 12.1 5.9 19.2L90 101.1l-16.5 11.5 5.9-19.2-16-12.1 20-.4z" fill="#c8102e"/>',
  )
}
