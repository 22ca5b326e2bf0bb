import { expect, test } from 'vitest'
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
  expect(count(/\/Type \/Page\b/g)).toBe(2)
  expect(count(/\/FontFile2 /g)).toBeGreaterThan(2)
  expect(count(/\/FontFile2 /g)).toBe(count(/\/Type \/Font\n\/Subtype \/Type0/g))
})
