// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import {
  phraseBlock,
  productTable,
  quoteBlock,
  signatureBlock,
  signatureIn,
  withBigFiles,
  withoutQuotedTrackers,
  forOthers,
  withoutTracker,
} from './blocks'

const shown = (html: string) => new DOMParser().parseFromString(html, 'text/html').body
/**
 * The date is built from local time and stored in seconds, since quoteBlock multiplies it by 1000.
 */
const mail = {
  from: '"Walker, Emma" <emma@pine.example>',
  to: ['sales@demo.example'],
  cc: [],
  subject: '<b>Price list</b>',
  mail_date: new Date(2026, 4, 12, 9, 5, 7).getTime() / 1000,
  html: '<p>Hello</p><div class="crm-email-sign">Emma</div><img src="https://x.example/t?trace_id=1">',
}

test('a quote names the mail as text; nothing in it counts as an opening or passes for the signature of the answer', () => {
  // The answer's signature stands before the quote, and the quoted one has lost its class, so
  // signatureIn can find just the first.
  const body = shown(signatureBlock('林晓彤') + quoteBlock(mail))
  const [head, letter] = body.querySelector('blockquote')!.children
  expect(Array.from(head.children, (line) => line.textContent)).toEqual([
    'From: "Walker, Emma" <emma@pine.example>',
    'To: sales@demo.example',
    'Subject: <b>Price list</b>',
    'Date: 2026-05-12 09:05:07',
  ])
  expect(letter.textContent).toBe('HelloEmma')
  expect(letter.innerHTML).not.toMatch(/trace_id|crm-email-sign/)
  expect(signatureIn(body)!.textContent).toBe('林晓彤')
  // The Cc line has a non-breaking space where the others have a colon. With an empty cc it is
  // left out, hence the four lines above.
  expect(shown(quoteBlock({ ...mail, cc: ['a', 'b'] })).textContent).toContain('Cc\u00a0a,b')
})

// The block goes in before the last closing tag, here that of the second paragraph. An empty body
// has no such tag, so the block is appended.
test.each([
  ['<p>One</p><p>Two</p>', /Two<div id="VelmoraMailBigAttach".*<\/div><\/p>$/],
  ['', /^<div id="VelmoraMailBigAttach"/],
])('links to big files stand at the end of %s', (body, form) => {
  const file = {
    source_id: 1,
    name: 'a<b.zip',
    size: 1536,
    url: 'https://f.example/1',
    createTime: '',
    expireTime: '2027-01-01',
  }
  expect(withBigFiles(body, [file])).toMatch(form)
  expect(withBigFiles(body, [file])).toContain('a&lt;b.zip (1.5 KB, Expire: 2027-01-01)')
  expect(withBigFiles(body, [])).toBe(body)
})

test('inserted texts stay texts', () => {
  // Escaping comes before the line breaks are turned into tags; the other way round, the tags
  // would be escaped too.
  expect(phraseBlock('a < b\r\nc')).toBe('a &lt; b<br/>c')
  const cells = Array.from(
    shown(productTable({ ename: 'Lamp' })).querySelectorAll('td:last-child'),
    (td) => td.textContent,
  )
  // Missing facts leave empty cells, but the unit of the delivery time is part of the value and
  // remains.
  expect(cells).toEqual(['Lamp', '', '', '', '', '', ' Day(s)', '', ''])
  const left = '<p>Hi</p><p><a href="http://x/unsubscribe?letter=n7">Unsubscribe</a></p>'
  // The link goes because its address holds the trace id; the paragraph around it stays. Without a
  // trace_id, as in the next check, the letter comes back unchanged.
  expect(forOthers({ html: left, trace_id: 'n7' })).toContain('<p>Hi</p><p></p>')
  expect(forOthers({ html: left })).toBe(left)
  expect(withoutTracker('<p>a</p><img width="1" src="http://x/t.gif?trace_id=a"><img src="b">')).toBe(
    '<p>a</p><img src="b">',
  )
  // The selector asks for an element between the body and the image. So the own image, a direct
  // child of the body, stays, while one in a plain div goes just like one in a blockquote.
  const [own, quoted] = ['own', 'quoted'].map((id) => `<img src="http://x/t.gif?trace_id=${id}">`)
  const relayed = '<img src="https://proxy.example/?u=http%3A%2F%2Fx%2Ft.gif%3Ftrace_id%3Dquoted">'
  const answer = withoutQuotedTrackers(
    `<p>a</p><blockquote><p>b</p>${quoted}${relayed}</blockquote><div>${quoted}</div>${own}`,
  )
  // In the relayed address the equals sign is encoded as %3D, so the pattern accepts a percent
  // sign after trace_id as well.
  expect(withoutTracker(relayed)).toBe('')
  expect(shown(answer).innerHTML).toBe(`<p>a</p><blockquote><p>b</p></blockquote><div></div>${own}`)
})
