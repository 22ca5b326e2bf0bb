import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { basename } from 'node:path'
import { create, type Font } from 'fontkit'
import PDFDocument from 'pdfkit'
import drawSvg from 'svg-to-pdfkit'
import { formatMoney, formatTotal } from '../src/foundation/util/decimals'
import { readStoredFile } from './files'
import type { Paper } from './flow/documents'
import type { CellValue } from './sheets'

type Weight = 'Regular' | 'SemiBold'

const { resolve } = createRequire(import.meta.url)

/** The files of a font family: web fonts are split by characters, Chinese ones into a hundred files. */
function partsOf(family: string) {
  const folder = `@fontsource-variable/${family}`
  const parts: Record<string, string> = JSON.parse(readFileSync(resolve(`${folder}/unicode.json`), 'utf8'))
  return Object.entries(parts).flatMap(([name, ranges]) => {
    const file = resolve(`${folder}/files/${family}-${name.replace(/[[\]]/g, '')}-wght-normal.woff2`)
    return ranges.split(',').map((range) => {
      const [first, last = first] = range.slice(2).split('-').map((code) => parseInt(code, 16)) // prettier-ignore
      return { first, last, file }
    })
  })
}
let parts: ReturnType<typeof partsOf> | undefined
let arabicParts: typeof parts
const arabic = /[\u0600-\u08ff\ufb50-\ufefc]/

const fileOfCode = new Map<number, string>()

/** The file that has a character. Other files may name the character, too, without having it. */
function fileOf(sign: string) {
  const code = sign.codePointAt(0)!
  const known = fileOfCode.get(code)
  if (known) return known
  // The Chinese family has a few Arabic letters, too, which don't join.
  const family = arabic.test(sign)
    ? (arabicParts ??= partsOf('noto-sans-arabic'))
    : (parts ??= [...partsOf('noto-sans'), ...partsOf('noto-sans-sc')])
  const named = family.filter(({ first, last }) => code >= first && code <= last).map((part) => part.file)
  const file =
    named.find((name) => fontOf(name, 'Regular').hasGlyphForCodePoint(code)) ?? named[0] ?? family.at(-1)!.file
  fileOfCode.set(code, file)
  return file
}

const fonts = new Map<string, Font>()

/** Decodes a font once, as this takes long. Each gets a name of its own: the PDF writer mixes up fonts of the same name. */
function fontOf(file: string, weight: Weight) {
  const name = `${basename(file, '-wght-normal.woff2')}-${weight}`
  const known = fonts.get(name)
  if (known) return known
  const font = create(readFileSync(file), weight) as Font
  fonts.set(name, Object.defineProperty(font, 'postscriptName', { value: name }))
  return font
}

/** Splits a text into characters, but keeps neighbouring Arabic words together: the font sets them from right to left. */
const pieces = new RegExp(`${arabic.source}+(?:[ \\u200c\\u200d]+${arabic.source}+)*|.`, 'gsu')
/** Arabic numbers are read from left to right: they are reversed here, and once more by the font. */
const arabicNumbers = /[\u0660-\u0669\u066b\u066c\u06f0-\u06f9]+/g
const reversed = (number: string) => [...number].reverse().join('')

/**
 * Splits a line into runs of one font each, from left to right. The runs of a line that begins in Arabic are reversed.
 */
function runsOf(text: string) {
  const runs: { file: string; text: string }[] = []
  // Some keyboards write "ễ" as three characters, of which the fonts don't have all. They lack the blank of French numbers, too.
  const clean = text.normalize().replace(/[\t\u202f]/g, ' ')
  for (const [piece] of clean.replace(arabicNumbers, reversed).matchAll(pieces)) {
    const file = fileOf(piece)
    const last = runs.at(-1)
    if (last?.file === file) last.text += piece
    else runs.push({ file, text: piece })
  }
  if (!arabic.test(/\p{L}/u.exec(text)?.[0] ?? '')) return runs
  return runs.reverse().map((run) => ({ ...run, text: run.text.replace(/^( *)(.*?)( *)$/, '$3$2$1') }))
}

const [leading, gap] = [1.45, 10]
/** With any list of features, the PDF writer sets a text as a whole. Word by word, Arabic sentences would be reversed. */
const whole = { features: [] }

/** A PDF with A4 pages and embedded fonts. */
export async function pdfFile(paper: Paper): Promise<Buffer> {
  const {
    company,
    address,
    logo,
    title,
    headLines,
    columns,
    rows,
    pictures = [],
    total,
    terms,
    signers = [],
    wide,
  } = paper
  const doc = new PDFDocument({
    size: 'A4',
    layout: wide ? 'landscape' : 'portrait',
    margin: 0,
    bufferPages: true,
    info: { Title: title },
  })
  const [width, height] = wide ? [842, 595] : [595, 842]
  const page = { width, height, margin: 42 }
  const inside = page.width - 2 * page.margin
  let y = page.margin

  const use = (file: string, weight: Weight, size: number) => doc.font(fontOf(file, weight) as never).fontSize(size)
  const widthOf = (text: string, weight: Weight, size: number) =>
    runsOf(text).reduce((sum, run) => sum + use(run.file, weight, size).widthOfString(run.text, whole), 0)

  /**
   * Breaks a text into lines, at blanks and beside Chinese signs, but never before a comma. Breaks too long words
   * anywhere.
   */
  function wrapped(text: string, width: number, weight: Weight, size: number) {
    const fits = (line: string) => widthOf(line.trimEnd(), weight, size) <= width
    return text.split('\n').flatMap((part) => {
      const words = part.match(/[\u2e80-\uffef][，。、；：！？）》”]*|[^\s\u2e80-\uffef]+\s*|\s+/g) ?? []
      const lines = ['']
      for (const piece of words.flatMap((word) => (fits(word) ? [word] : [...word]))) {
        if (fits(lines.at(-1)! + piece)) lines[lines.length - 1] += piece
        else lines.push(piece)
      }
      return lines
    })
  }
  function write(text: string, x: number, baseline: number, weight: Weight, size: number) {
    for (const run of runsOf(text)) {
      use(run.file, weight, size).text(run.text, x, baseline, { ...whole, lineBreak: false, baseline: 'alphabetic' })
      x += doc.widthOfString(run.text, whole)
    }
  }
  /**
   * The font files for the texts of an SVG picture: each part of a text has the index of its file as its font family.
   */
  const files: string[] = []
  const lettered = (svg: string) =>
    svg.replace(/>([^<]*[^<\p{ASCII}][^<]*)</gu, (_, text: string) => {
      const parts = runsOf(text).map((run) => `<tspan font-family="${files.push(run.file) - 1}">${run.text}</tspan>`)
      return `>${parts.join('')}<`
    })
  const fontCallback = (family: string, isBold: boolean) =>
    fontOf(files[Number(family)] ?? fileOf('A'), isBold ? 'SemiBold' : 'Regular') as never
  /** An SVG picture without a width and height of its own, which would override those of its place in the document. */
  const scalable = (svg: string) =>
    svg.replace(/<svg\b[^>]*>/, (tag) => {
      const [width, height] = ['width', 'height'].map((side) => tag.match(` ${side}="([\\d.]+)(px)?"`)?.[1])
      const box = width && height && !tag.includes('viewBox') ? ` viewBox="0 0 ${width} ${height}"` : ''
      return tag.replace(/ (width|height)="[^"]*"/g, '').replace('<svg', `<svg${box}`)
    })
  /** Draws a picture within a rectangle, which stays empty if the kind of picture isn't supported. */
  function draw(address: string | undefined, x: number, top: number, width: number, height = width) {
    const content = readStoredFile(address)
    if (!content) return
    doc.save().rect(x, top, width, height).clip()
    try {
      if (/\.svg$/i.test(address!)) {
        const imageCallback = (link: string) => (link.startsWith('data:') ? link : '')
        drawSvg(doc as never, lettered(scalable(content.toString())), x, top, {
          width,
          height,
          assumePt: true,
          imageCallback,
          fontCallback,
        })
      } else doc.image(content, x, top, { fit: [width, height], align: 'center', valign: 'center' })
    } catch (failure) {
      console.error(address, failure)
    }
    doc.restore()
  }
  const rule = (color: string) =>
    doc.moveTo(page.margin, y).lineTo(page.width - page.margin, y).lineWidth(0.5).stroke(color) // prettier-ignore

  /** Begins a new page if less than this height is left. */
  function reserve(height: number) {
    if (y + height <= page.height - page.margin) return false
    doc.addPage()
    y = page.margin
    return true
  }
  function paragraph(
    text: string,
    weight: Weight = 'Regular',
    size = 9,
    align: 'left' | 'center' | 'right' = 'left',
    width = inside,
  ) {
    for (const line of wrapped(text, width, weight, size)) {
      reserve(size * leading)
      const rest = align === 'left' ? 0 : inside - widthOf(line, weight, size)
      write(line, page.margin + (align === 'center' ? rest / 2 : rest), y + size, weight, size)
      y += size * leading
    }
  }

  const size = 8.5
  const textOf = (value: CellValue, at: number) =>
    typeof value === 'number' && columns[at].isMoney ? formatMoney(value) : String(value ?? '')
  const heads = columns.map(({ title: head }) => head)
  const texts = rows.map((row) => row.map(textOf))
  const isNumber = columns.map((_, at) => rows.some((row) => typeof row[at] === 'number'))
  const wanted = heads.map((head, at) => {
    const widest = Math.max(...texts.map((row) => widthOf(row[at], 'Regular', size)), widthOf(head, 'SemiBold', size))
    return widest + gap + 2
  })
  /** Narrow columns get the width that they need; the widest column shrinks to what is left. */
  const widths = wanted.slice()
  const byWidth = columns.map((_, at) => at).sort((one, other) => wanted[one] - wanted[other])
  const side = pictures.some(Boolean) ? 34 : 0
  const start = page.margin + (side && side + gap)
  let rest = page.width - page.margin - start
  byWidth.forEach((at, index) => {
    widths[at] = Math.min(wanted[at], rest / (columns.length - index))
    rest -= widths[at]
  })
  widths[byWidth.findLast((at) => !isNumber[at]) ?? 0] += rest

  function row(cells: string[], weight: Weight, picture?: string) {
    const lines = cells.map((cell, at) => wrapped(cell, widths[at] - gap, weight, size))
    const height = Math.max((picture && side) || 0, ...lines.map(({ length }) => length * size * leading)) + 6
    if (reserve(height) && weight === 'Regular') row(heads, 'SemiBold')
    draw(picture, page.margin, y + 3, side)
    let x = start
    lines.forEach((cell, at) => {
      cell.forEach((line, index) => {
        const left = isNumber[at] ? widths[at] - gap - widthOf(line.trimEnd(), weight, size) : 0
        write(line, x + left, y + 3 + size + index * size * leading, weight, size)
      })
      x += widths[at]
    })
    y += height
    rule(weight === 'Regular' ? '#d9dce1' : '#202124')
  }

  const signing = 110
  function sign() {
    const [width, height] = [inside / 2 - gap, 84]
    const names = signers.map(({ name = '' }) => wrapped(name, width, 'SemiBold', 9))
    const top = Math.max(...names.map(({ length }) => length)) * 9 * leading
    y += 12
    reserve(top + height)
    signers.forEach(({ name, stamp }, at) => {
      const x = page.margin + at * (inside / 2)
      names[at].forEach((line, index) => write(line, x, y + 9 + index * 9 * leading, 'SemiBold', 9))
      draw(stamp, x, y + top, width, height)
      const end = y + top + height
      if (name)
        doc
          .moveTo(x, end)
          .lineTo(x + width, end)
          .lineWidth(0.5)
          .stroke('#202124')
    })
  }
  /** Page numbers, unless there is only one page. */
  function number() {
    const { count } = doc.bufferedPageRange()
    for (let at = 0; at < count && count > 1; at++) {
      doc.switchToPage(at)
      const text = `${at + 1} / ${count}`
      write(text, page.width - page.margin - widthOf(text, 'Regular', 8), page.height - 22, 'Regular', 8)
    }
  }

  const corner = 50
  draw(logo, page.width - page.margin - corner, y, corner)
  const beside = logo ? inside - corner - gap : inside
  paragraph(company, 'SemiBold', 13, 'left', beside)
  if (address) paragraph(address, 'Regular', 9, 'left', beside)
  y += 6
  paragraph(title, 'SemiBold', 13, 'center')
  y = Math.max(y, logo ? page.margin + corner : 0) + 6
  for (const line of headLines) paragraph(line)
  y += 8
  row(heads, 'SemiBold')
  texts.forEach((cells, at) => row(cells, 'Regular', pictures[at]))
  y += 6
  paragraph(`${total[0]}: ${formatTotal(total[1])}`, 'SemiBold', 10, 'right')
  y += 8
  // The last terms stand on the page of the signatures, so that this page isn't empty.
  const [first, last] = signers.length ? [terms.slice(0, -3), terms.slice(-3)] : [terms, []]
  for (const line of first) paragraph(line)
  if (last.length) reserve(signing + last.flatMap((line) => wrapped(line, inside, 'Regular', 9)).length * 9 * leading)
  for (const line of last) paragraph(line)
  if (signers.length) sign()
  number()

  const chunks: Buffer[] = []
  doc.on('data', (chunk: Buffer) => chunks.push(chunk))
  const ended = new Promise((done) => doc.on('end', done))
  doc.end()
  await ended
  return Buffer.concat(chunks)
}
