const perPage = 48

/** Plain pages with a line for each text. Their font is one that every reader has for Chinese. */
export function pdfFile(lines: string[]): Buffer {
  const pages = Array.from({ length: Math.ceil(lines.length / perPage) || 1 }, (_, page) =>
    lines.slice(page * perPage, (page + 1) * perPage),
  )
  const hex = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex')
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, at) => `${5 + 2 * at} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [4 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /DW 1000 /W [1 95 500]' +
      ' /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> >>',
    ...pages.flatMap((texts, at) => {
      const content = `BT /F1 11 Tf 16 TL 50 790 Td ${texts.map((text) => `<${hex(text)}> Tj T*`).join('\n')} ET`
      return [
        '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842]' +
          ` /Resources << /Font << /F1 3 0 R >> >> /Contents ${6 + 2 * at} 0 R >>`,
        `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
      ]
    }),
  ]
  let text = '%PDF-1.4\n'
  const places = objects.map((object, at) => {
    const place = text.length
    text += `${at + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const size = objects.length + 1
  const table = `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}`
  return Buffer.from(`${text}${table}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF`)
}
