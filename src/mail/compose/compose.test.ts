// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { mailAddress } from '../address'
import type { ComposeRequest, DelayMail, MailDetail, OpenedMail } from '../mail.types'
import { beginning } from './composeForm'
import { draftOf, faultOf, openTokens, outgoing } from './outgoing'
import { chipOf, isEnded, recipients, suggestions, takeText, typedList, type Suggestion } from './recipients'

/**
 * No known contacts are passed, so validity, name and label come from the text alone.
 */
const people = (...texts: string[]) => recipients(texts.map((text) => mailAddress(text)))
/**
 * An invalid chip is shown with a question mark at its end; the mark is not part of its label.
 */
const labels = ({ chips }: { chips: { label: string; isValid: boolean }[] }) =>
  chips.map(({ label, isValid }) => (isValid ? label : `${label}?`))

test.each([
  ['a@x.example；b@x.example;', [], ['a@x.example', 'b@x.example']],
  ['"Smith, John"<j@x.example>', [], ['"Smith, John"<j@x.example>']],
  ['（我的客户）Emma<e@x.example>, abc', [], ['Emma<e@x.example>', 'abc?']],
  ['Emma<A@x.example>', ['a@x.example', 'b@x.example'], ['b@x.example', 'Emma<A@x.example>']],
  ['abc', ['abc', 'b@x.example'], ['abc?', 'b@x.example']],
  [' ; ', [], []],
])('%s becomes chips', (text, before, after) => {
  const field = Object.assign(people(...before), { text })
  takeText(field)
  expect(labels(field)).toEqual(after)
  // The text is used up even where no chip came of it, as with the lone semicolon.
  expect(field.text).toBe('')
})

// A cell before the address names it in preference to one after it, and a web address is passed
// over: "Pine Ltd" is taken in the third row although Emma follows. Where the address comes first,
// the cell behind it gives the name, as with Bob. A name with a comma gets quotes, since it would
// otherwise be cut in two. A line without an address, such as a table's heading, stays as one
// invalid chip.
test.each([
  ['Emma\ta@x.example\nSmith, John\tj@x.example\r\n', ['Emma<a@x.example>', '"Smith, John"<j@x.example>']],
  ['7\tPine Ltd\tEmma\ta@x.example\t+44 20\nb@x.example\tBob', ['Emma<a@x.example>', 'Bob<b@x.example>']],
  ['Pine Ltd\thttps://pine.example\ta@x.example\tEmma', ['Pine Ltd<a@x.example>']],
  ['a@x.example\nb@x.example\n\nc@x.example', ['a@x.example', 'b@x.example', 'c@x.example']],
  ['Smith, John <j@x.example>; "Doe, Jane" <d@x.example>', ['"Smith, John"<j@x.example>', '"Doe, Jane"<d@x.example>']],
  ['Smith, John <j@x.example>, b@x.example', ['"Smith, John"<j@x.example>', 'b@x.example']],
  ['a@x.example, "Doe, Jane" <d@x.example>', ['a@x.example', '"Doe, Jane" <d@x.example>']],
  ['Email: a@x.example\tb@x.example；c@x.example', ['a@x.example', 'b@x.example', 'c@x.example']],
  ['Name\tEmail\nEmma\ta@x.example', ['Name Email?', 'Emma<a@x.example>']],
])('of a pasted list, what stands in one line belongs together: %j', (text, people) => {
  const field = Object.assign(recipients(), { text: typedList(text) })
  // The pasted text has to count as finished, so that it can become chips at once. This is asked
  // before takeText, which empties the field.
  expect(isEnded(field.text)).toBe(true)
  takeText(field)
  expect(labels(field)).toEqual(people)
})

test('a comma ends an address, but not within a name in quotes', () => {
  // The third text ends with a comma too, but its quote is still open, so the comma belongs to the
  // name.
  expect(['a@x.example,', 'abc；', '"Smith,', '"Smith, John"<j@x.example>,'].map(isEnded)).toEqual([
    true,
    true,
    false,
    true,
  ])
})

test('suggestions come from names and addresses; of many customers, colleagues still show', () => {
  const one = (id: number, type: Suggestion['type'], name: string): Suggestion => {
    // These addresses do not contain "li", so the matches below come from the names.
    return { id, type, name, email: `p${id}@x.example`, tag: type, company_id: 7 }
  }
  const customers = Array.from({ length: 60 }, (_, id) => one(id, '联系客户', `Lina ${id}`))
  const found = suggestions([...customers, one(70, '同事', '李丽 Li'), one(71, '供应商', 'Wang')], 'LI')
  // All 60 customers match, yet the first 20 are kept and the colleague behind them still follows.
  // A single limit of 20 on the joined list would lose him.
  expect(found.map(({ name }) => name)).toEqual([...customers.slice(0, 20).map(({ name }) => name), '李丽 Li'])
  expect(chipOf(found[0])).toMatchObject({ label: 'Lina 0 <p0@x.example>', isContact: 1, contactid: 0, company_id: 7 })
  // The colleague's suggestion carries company 7 as well, but his chip must not: he is no contact,
  // so both fields are 0.
  expect(chipOf(found.at(-1)!)).toMatchObject({ isContact: 0, company_id: 0 })
})

const tracker = '<img src="https://m.example/t.gif?trace_id=1">'
/**
 * The reply-to address differs from the sender's, so a mix-up of the two would show in the
 * results.
 */
const detail: MailDetail = {
  title_id: 9,
  account_id: 2,
  box_cn: '收件箱',
  subject: 'Prices',
  labels: [],
  mail_date: 1,
  from: 'emma@x.example',
  tolist: [],
  cclist: [],
  replyto: 'shop@x.example',
  html: `<p>Hello</p>${tracker}`,
  attachments: [{ name: 'a.pdf', url: 'u/a' }],
}
/**
 * The lists hold different people, so an expected address tells which list it was taken from. Only
 * the box name changes between the rows, and the way a mail is answered depends on it.
 */
const mail = (box_cn: string): OpenedMail => ({
  detail: { ...detail, box_cn },
  answerlist: [mailAddress('shop@x.example')],
  tolist: [mailAddress('me@x.example')],
  cclist: [mailAddress('bob@x.example')],
})
/**
 * The const assertion keeps cmd as the literal '回复'; otherwise it would widen to string and no
 * longer fit a narrower type.
 */
const header = { subject: 'Later', needreply: true, cmd: '回复', titleid: 9 } as const
const stored = {
  ...({ mailaccount: { id: 4, account: 'me@x.example' }, header, mode: 'single' } as const),
  receivers: { to: [mailAddress('Emma<emma@x.example>')], bcc: [mailAddress('boss@x.example')] },
  parts: [
    { type: 'text/html' as const, content: detail.html },
    { type: 'attachment' as const, name: 'a.pdf', url: 'u/a' },
  ],
}

// For a received mail, an answer goes to its answer list, and an answer to all adds the former To
// and Cc people as copies. For a sent mail, the follow-up goes to its own recipients again.
// Forwarding brings the attachments but no people; an answer brings no attachments. A draft keeps
// its id, account and reply-to address, while a sent mail written again becomes a new mail without
// them. An order's name and address are joined with quotes where needed, so "Smith, John" stays
// one person. A request without its mail begins empty and does not throw.
test.each<[what: string, request: Partial<ComposeRequest>, to: string[], cc: string[], rest: object]>([
  [
    'an answer',
    { cmd: 'replyFromDetail', detail: mail('收件箱') },
    ['shop@x.example'],
    [],
    { account: 2, signed: false, form: { subject: 'Re:Prices', cmd: '回复', titleid: 9, attachments: [] } },
  ],
  [
    'an answer to all',
    { cmd: 'replyAll', detail: mail('收件箱') },
    ['shop@x.example'],
    ['me@x.example', 'bob@x.example'],
    { form: { cmd: '回复全部', ccShown: true } },
  ],
  [
    'an answer to a mail without a subject',
    { cmd: 'replyFromDetail', detail: { ...mail('收件箱'), detail: { ...detail, subject: undefined as never } } },
    ['shop@x.example'],
    [],
    { form: { subject: 'Re:' } },
  ],
  ['a follow-up of a sent mail', { cmd: 'replyAll', detail: mail('已发送') }, ['me@x.example'], ['bob@x.example'], {}],
  [
    'a forwarded mail',
    { cmd: 'forwardMail', detail: mail('收件箱') },
    [],
    [],
    { form: { subject: 'Fw:Prices', cmd: '', titleid: 9, attachments: detail.attachments } },
  ],
  [
    'a draft',
    { cmd: 'reeditMail', detail: mail('草稿箱') },
    ['me@x.example'],
    ['bob@x.example'],
    {
      draft: { id: 9, account_id: 2 },
      signed: true,
      body: '<p>Hello</p>',
      form: { subject: 'Prices', replyto: 'shop@x.example' },
    },
  ],
  [
    'a sent mail that is written again',
    { cmd: 'reeditMail', detail: mail('已发送') },
    ['me@x.example'],
    ['bob@x.example'],
    { draft: undefined, form: { replyto: '' } },
  ],
  [
    'a scheduled mail',
    { cmd: 'editDelaySendMailContent', id: 5, mail: stored, entry: {} as DelayMail },
    ['Emma<emma@x.example>'],
    [],
    { account: 4, body: '<p>Hello</p>', form: { ...header, single: true, traceable: false, bccShown: true } },
  ],
  [
    'files of an order',
    { cmd: 'sendFileFromOffer', files: detail.attachments, email: 'Emma<emma@x.example>,bob@x.example' },
    ['Emma<emma@x.example>', 'bob@x.example'],
    [],
    { signed: false, form: { attachments: detail.attachments } },
  ],
  [
    'files of an order for somebody with a comma in his name',
    { cmd: 'sendFileFromOffer', files: [], name: 'Smith, John', email: 'j@x.example' },
    ['"Smith, John"<j@x.example>'],
    [],
    {},
  ],
  ['a request whose records are gone', { cmd: 'replyAll' }, [], [], { signed: false }],
])('%s begins with its own people, text and files', (_what, request, to, cc, rest) => {
  const begun = beginning(request)
  expect({ to: labels(begun.form.to), cc: labels(begun.form.cc) }).toEqual({ to, cc })
  expect(begun).toMatchObject(rest)
  // toMatchObject looks just at the fields that a row names, so the tracking image is ruled out
  // here for every row.
  expect(begun.body).not.toContain('trace_id')
})

// The text with its variables goes before the text that was sent, in which they are already filled
// in. An empty written text counts as missing: a test for undefined alone would open an empty
// letter.
test.each<[what: string, fields: Partial<MailDetail>, subject: string, text: string]>([
  [
    'its variables',
    { written_subject: 'For {公司名}', written_html: `<p>Dear {客户名}</p>${tracker}` },
    'For {公司名}',
    '<p>Dear {客户名}</p>',
  ],
  // Some services answer with empty texts where nothing was filled in.
  ['the text as it was sent', { written_subject: '', written_html: '' }, 'Prices', '<p>Hello</p>'],
])('a sent mail that is written again has %s', (_what, fields, subject, text) => {
  const sent = mail('已发送')
  // The changed fields go into a copy, as the detail is shared with the other tests.
  const { form, body } = beginning({ cmd: 'reeditMail', detail: { ...sent, detail: { ...sent.detail, ...fields } } })
  expect([form.subject, body]).toEqual([subject, text])
})

test('a mail goes to the valid people of the fields in sight; what hinders it is said', () => {
  const { form } = beginning({})
  // Starts from a form with one valid recipient, so that a fault comes from the changes alone. An
  // undefined account would fall back to the default of 1, which is why the missing sender below
  // calls faultOf directly.
  const fault = (changes: object, account: number | undefined = 1, draft = false) =>
    faultOf({ ...form, to: people('a@x.example'), ...changes }, account, draft)
  expect(fault({ single: true, traceable: true })).toBe('群发单显模式不可使用追踪功能')
  expect(fault({ single: true }, 1, true)).toBe('使用群发单显功能时不可存为草稿')
  // A valid copy does not make up for a To field without a valid address.
  expect(fault({ to: people('abc'), cc: people('a@x.example'), ccShown: true })).toBe('请至少输入一个收件人')
  // A draft may be stored before it has recipients, but not without a sender, as the last check
  // shows.
  expect(fault({ to: people() }, 1, true)).toBeUndefined()
  // The reply-to field may hold several addresses, with names; one that is not valid is refused.
  const replies = ['a@x', 'Ann<a@x.example>, b@x.example'].map((replyto) => fault({ replyto }))
  expect(replies).toEqual(['“回复至”不是有效的邮箱', undefined])
  expect(faultOf(form, undefined, true)).toBe('没有发件人')

  // The form is changed in place, and both calls below use it.
  Object.assign(form, { to: people('a@x.example', 'abc'), cc: people('b@x.example'), bcc: people('c@x.example') })
  const sent = outgoing({ ...form, bccShown: true, attachments: detail.attachments }, 3, '<p>Hi</p>')
  expect(sent.receivers).toEqual({ to: [mailAddress('a@x.example')], bcc: [mailAddress('c@x.example')] })
  expect(sent).toMatchObject({ account_id: 3, mode: 'normal', header: { subject: '', cmd: '', needreply: false } })

  const draft = draftOf(outgoing({ ...form, ccShown: true, bccShown: true }, 3, '<p>Hi</p>', true), 8)
  expect(draft.toccList.map(({ email, type }) => [email, type])).toEqual([
    ['a@x.example', 1],
    ['b@x.example', 2],
  ])
  expect(draft.title).toMatchObject({ id: 8, html: '<p>Hi</p>', account_id: 3 })
})

// Each row gives the variables that stay open and the people who would read them in braces. A name
// fills {客户名} but not {公司名}, and a name that merely repeats the address does not count. With a
// shared mail, the result agrees with addresseeOf. In the row with copies for the files, the
// colleague is left out and one unknown address remains beside a customer, so p0 is still the
// addressee. With Ann in a hidden copy of a mail to a colleague, nobody is, and both variables
// stay open. In single mode everybody is judged alone, so just Ann lacks a company.
test.each<[what: string, form: object, tokens: string[], readers: string[]]>([
  ['a customer’s contact', { to: people('p0@x.example') }, [], []],
  ['somebody with a name', { to: people('Ann<a@x.example>') }, ['{公司名}'], ['a@x.example']],
  ['an address', { to: people('"a@x.example"<a@x.example>') }, ['{公司名}', '{客户名}'], ['a@x.example']],
  ['a contact with a copy', { to: people('p0@x.example'), cc: people('a@x.example'), ccShown: true }, [], []],
  [
    'two contacts',
    { to: people('p0@x.example', 'p1@x.example') },
    ['{公司名}', '{客户名}'],
    ['p0@x.example', 'p1@x.example'],
  ],
  [
    'all who get a copy',
    { to: people('Ann<a@x.example>'), bcc: people('p0@x.example', 'p1@x.example'), bccShown: true },
    ['{公司名}', '{客户名}'],
    ['a@x.example', 'p0@x.example', 'p1@x.example'],
  ],
  [
    'a contact, with hidden copies for the files',
    { to: people('p0@x.example'), bcc: people('li@own.example', 'archive@crm.example'), bccShown: true },
    [],
    [],
  ],
  [
    'a customer in a hidden copy of a mail to a colleague',
    { to: people('Li<li@own.example>'), bcc: people('Ann<a@x.example>'), bccShown: true },
    ['{公司名}', '{客户名}'],
    ['a@x.example'],
  ],
  [
    'each of them',
    { to: people('li@own.example', 'p0@x.example', 'Ann<a@x.example>'), single: true },
    ['{公司名}'],
    ['a@x.example'],
  ],
])(
  'before it leaves, the client knows which variables %s would read in braces',
  async (_what, form, tokens, readers) => {
    // The addresses p0 and p1 in the rows belong to these contacts. Ann and the archive are in no
    // list, so they count as strangers.
    const contact = (id: number): Suggestion => ({
      id,
      type: '联系客户',
      name: 'Lina',
      email: `p${id}@x.example`,
      tag: '',
    })
    // Two of the braces must not be reported: {others} is not among the expected variables, and
    // {地区} stands in the quoted mail, whose text is not the writer's. The quote has the margin
    // that quoteBlock writes as 0 0 0 0.5em, here with its units spelled out.
    const body = 'Dear {客户名}, {others}<blockquote style="margin: 0px 0px 0px 0.5em;">{地区}</blockquote>'
    // The row's fields are spread last, so they win over those of an empty form.
    const mail = outgoing({ ...beginning({}).form, subject: 'For {公司名}', ...form }, 1, body)
    const colleague: Suggestion = { id: 9, type: '同事', name: 'Li', email: 'li@own.example', tag: '' }
    expect(await openTokens(mail, [contact(0), contact(1), colleague])).toEqual({ tokens, readers })
  },
)
