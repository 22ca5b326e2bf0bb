import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import readWorkbook from 'read-excel-file/node'

/** In bytes. All users wait while a workbook is unpacked here: larger ones lose the leading zeros of their numbers. */
const largest = 100_000_000

/** Some programs write "x:c" for the tag "c", or each tag on a line of its own. */
const readXml = (file: Uint8Array) =>
  strFromU8(file)
    .replace(/(<\/?)\w+:/g, '$1')
    .replace(/>\s+</g, '><')

/** The styles of cells that show numbers with leading zeros, and their number of digits: 4 for the format 0000. */
function digitsByStyle(styles: string) {
  const attribute = (tag: string, name: string) => new RegExp(` ${name}="([^"]*)"`).exec(tag)?.[1] ?? ''
  const formats = [...styles.matchAll(/<numFmt [^>]*>/g)].map(([format]) => {
    const [, zeros = ''] = /^(00+)(?:_.)?(?:;|$)/.exec(attribute(format, 'formatCode')) ?? []
    return [attribute(format, 'numFmtId'), zeros.length] as const
  })
  const digits = new Map(formats.filter(([, count]) => count))
  const [cellStyles = ''] = /<cellXfs.*<\/cellXfs>/s.exec(styles) ?? []
  const counts = [...cellStyles.matchAll(/<xf\b[^>]*>/g)].map(([style]) => digits.get(attribute(style, 'numFmtId')))
  return new Map([...counts.entries()].flatMap(([style, count]) => (count ? [[String(style), count]] : [])))
}

/** Makes texts of numbers that are shown with leading zeros: instead of "0402", the library would hand over 402. */
function withLeadingZeros(workbook: Uint8Array) {
  const { 'xl/styles.xml': styles } = unzipSync(workbook, {
    filter: ({ name, originalSize }) => name === 'xl/styles.xml' && originalSize < largest,
  })
  const digits = digitsByStyle(styles ? readXml(styles) : '')
  if (!digits.size) return workbook
  let size = 0
  const files = unzipSync(workbook, {
    // Without pictures.
    filter: ({ name, originalSize }) => /\.(xml|rels)$/.test(name) && (size += originalSize) < largest,
  })
  if (size >= largest) return workbook

  const attributes = `(?=[^>]* r="(\\w+)")(?=[^>]* s="(${[...digits.keys()].join('|')})")(?![^>]* t="[^n])[^>]*`
  const numbers = new RegExp(`<c${attributes}>(?:<f[^<]*(?:/>|</f>))?<v>([\\d.E]+)</v>`, 'g')
  for (const name of Object.keys(files).filter((file) => file.startsWith('xl/worksheets/'))) {
    const sheet = readXml(files[name]).replace(numbers, (cell, at: string, style: string, value: string) => {
      // Some programs write 402 as "402.0".
      const shown = String(Number(value)).padStart(digits.get(style)!, '0')
      return /^0\d+$/.test(shown) ? `<c r="${at}" t="str"><v>${shown}</v>` : cell
    })
    files[name] = strToU8(sheet)
  }
  return zipSync(files, { level: 0 })
}

/** The sheets of an uploaded workbook with their cells. */
export async function readSheets(file: File) {
  const workbook = new Uint8Array(await file.arrayBuffer())
  return readWorkbook(Buffer.from(withLeadingZeros(workbook)))
}
