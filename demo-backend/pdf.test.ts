/*
 * Checks `pdfFile` by its finished bytes: which fonts are embedded, how many pages there are, and
 * whether two papers give the same first page. The bytes are read as latin1, one character for
 * each, so that regular expressions can search them.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openFiles, storeFile } from './files'
import { pdfFile } from './pdf'

test('a document contains its fonts, wraps long names and has two pages', async () => {
  const name = 'Folding table, aluminium, with carry bag, for Łódź, Jörg Weiß and 采购合同 '.repeat(3)
  const content = await pdfFile({
    company: '宁波沃岚德',
    title: 'Proforma Invoice',
    headLines: ['To: Łódź', 'العنوان: الرياض 12345'],
    terms: ['付款方式: T/T'],
    columns: [{ title: '产品名' }, { title: '金额', isMoney: true }],
    rows: Array.from({ length: 40 }, () => [name, 1234.5]),
    total: ['Total USD', 49380],
  })
  const text = content.toString('latin1')
  expect(text).toContain('noto-sans-arabic-arabic')
  const count = (part: RegExp) => text.match(part)?.length ?? 0
  // The `\b` keeps `/Pages`, the root of the page tree, from being counted as a page.
  expect(count(/\/Type \/Page\b/g)).toBe(2)
  expect(count(/\/FontFile2 /g)).toBeGreaterThan(2)
  // Each composite font has to come with its own embedded file.
  expect(count(/\/FontFile2 /g)).toBe(count(/\/Type \/Font\n\/Subtype \/Type0/g))
})

/**
 * An empty paper, to which each test below adds the one part that it examines.
 */
const texts = {
  company: '',
  title: '',
  headLines: [],
  terms: [],
  columns: [],
  rows: [],
  total: ['', 0] as [string, number],
}
/**
 * Takes the first stream as it is stored; comparing two of them needs no decoding.
 */
const firstPage = (content: Buffer) => /stream\n(.*?)\nendstream/s.exec(content.toString('latin1'))![1]

test('a drawing is as large with its size as with a viewBox', async () => {
  openFiles(mkdtempSync(join(tmpdir(), 'velmora-pdf-')))
  const draw = async (size: string) => {
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" ${size}><path d="M0 0h200v200z"/></svg>`
    const logo = storeFile('logo.svg', drawing)
    return firstPage(await pdfFile({ ...texts, logo }))
  }
  const [sized, boxed] = await Promise.all(['width="200" height="200px"', 'viewBox="0 0 200 200"'].map(draw))
  expect(sized).toBe(boxed)
})

test.each([
  ['Cœur ı', 'latin'],
  ['Ґудзик', 'cyrillic'],
  ['5 ‰', 'latin sc-91'],
  ['Nguyễn'.normalize('NFD'), 'latin vietnamese'],
  ['می\u200cخواهم', 'arabic-arabic'],
])('each letter of "%s" comes from a font that has it', async (term, fonts) => {
  const content = await pdfFile({ ...texts, terms: [term] })
  // Reads, say, `latin` from a name such as `ABCDEF+noto-sans-latin-Regular`. SemiBold is left
  // out, as the line of the total uses it and would add fonts of its own.
  const names = content.toString('latin1').matchAll(/\/FontName \/\w+\+noto-sans-(.*?)-Regular/g)
  expect(Array.from(names, ([, name]) => name).sort().join(' ')).toBe(fonts) // prettier-ignore
})

test('tabs and the narrow blanks of French numbers are printed as blanks', async () => {
  const [narrow, plain] = await Promise.all(
    ['1\u202f250\t€', '1 250 €'].map((term) => pdfFile({ ...texts, terms: [term] })),
  )
  expect(firstPage(narrow)).toBe(firstPage(plain))
})
