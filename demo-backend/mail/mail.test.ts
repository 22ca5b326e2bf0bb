// @vitest-environment node
import dayjs from 'dayjs'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import type { MailAccount, MailTitle } from '../../src/mail/mail.types'
import { companies, contacts, summaries } from '../customers/records'
import { issueToken } from '../login'
import { messages } from '../messages'
import { users } from '../seed/organisation'
import { startService } from '../service'
import { sendDue } from './delivery'
import { delays, mailText, titles } from './records'

/**
 * Started once for the whole file and run in this process, so the tests can read and change its
 * records directly. What one test leaves behind is there for the later ones, which matters when
 * tests are moved or added.
 */
let service: Awaited<ReturnType<typeof startService>>

/** A logged-in user of both services. */
async function logIn(name: string) {
  const login = { account: `${name}@demo.example`, pwd: 'demo1234' }
  const call = async (path: string, body?: object, token = '') => {
    // Paths that start with 'email/' take form fields, those under 'api/' take JSON, including
    // 'api/email/…'. For a form, fetch sets the content type from the URLSearchParams itself, so
    // only JSON needs the header.
    const form = path.startsWith('email/')
    const sent = body && (form ? new URLSearchParams(body as Record<string, string>) : JSON.stringify(body))
    const headers = { token, ...(body && !form && { 'content-type': 'application/json' }) }
    return (await fetch(`${service.origin}/${path}`, { method: body ? 'POST' : 'GET', headers, body: sent })).json()
  }
  const { token } = (await call('api/auth/login', login)).Data
  const rest = async (path: string, body?: object) => call('api/' + path, body, token)
  const mail = async (path: string, body: object) => call('email/' + path, body, token)
  const accounts = async (): Promise<MailAccount[]> => (await rest('email/getAccountList', {})).Data.me
  // The user's first mailbox as it was at login: its counts don't follow later mails, for which
  // accounts() has to be asked again.
  const [account] = await accounts()
  const list = async (box_en = '收件箱', index = 1): Promise<MailTitle[]> =>
    (await rest('email/getLocalMailList', { account_id: account.id, box_en, index, size: 50 })).Data
  return { rest, mail, account, accounts, list }
}

/**
 * Parts and receivers travel as JSON text inside a form field, hence the stringify here and in
 * `to`.
 */
const html = (content: string) => JSON.stringify([{ type: 'text/html', content }])
const to = (...emails: string[]) => JSON.stringify({ to: emails.map((email) => ({ email, name: '' })) })

beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  service = await startService()
})
afterAll(() => service.stop())

it('lists only the mails of the user, and pages, unread counts and searches agree', async () => {
  const sales = await logIn('sales')
  // These numbers belong to the untouched demo data, so this has to run before tests that send or
  // fetch mails.
  expect(sales.account.boxs[0]).toMatchObject({ cn: '收件箱', count: 2030, unseen: 90 })
  expect((await sales.accounts()).map(({ only_send, status }) => [only_send, status])).toEqual([
    [0, 0],
    [1, 0],
    [0, 1],
  ])
  const [first, second] = [await sales.list(), await sales.list('收件箱', 2)]
  // Two pages of 50 with 100 different ids: no mail is on both pages and none is short.
  expect(new Set([...first, ...second].map(({ id }) => id)).size).toBe(100)
  // The password that logIn uses must not appear anywhere in the account list.
  expect(JSON.stringify(await sales.accounts())).not.toContain('demo1234')

  // Searches for the id of a mail known to exist. The answer is grouped by folder, and the ids
  // found are then handed to the normal list, joined by commas.
  const search = { account_id: sales.account.id, type: '往来邮件', keyword: first[0].id }
  const { 收件箱: hits } = (await sales.rest('email/selectFromAll', search)).Data
  expect(hits.idlist).toContain(first[0].id)
  const found = { account_id: sales.account.id, box_en: '收件箱', index: 1, size: 50, idlist: hits.idlist.join() }
  // `count` is the number of all hits, while the list gives one page, so it is compared with at
  // most 50.
  expect((await sales.rest('email/getLocalMailList', found)).Data).toHaveLength(Math.min(50, hits.count))

  // 'email' is the name of a field in the stored receivers. A search that went through their JSON
  // text would find it in every mail; one through the addresses finds nothing.
  const byRecipient = { account_id: sales.account.id, type: '收件人', keyword: 'email' }
  expect((await sales.rest('email/selectFromAll', byRecipient)).Data).toEqual({})

  // The second user tries to move a mail of the first one, and status 0 says that it was refused.
  const other = { account_id: sales.account.id, title_ids: first[0].id, to_box: '已删除' }
  expect(await (await logIn('sales2')).mail('move_mail', other)).toMatchObject({ status: 0 })
})

// Block tags such as p and li part words with a space, while inline ones such as b and a don't, or
// 'this.' would become 'this .'. Entities are decoded, comments and styles vanish with their
// content, and a '<' that opens no tag stays as it is.
it.each([
  ['<p>Price &lt; 10 &amp;&nbsp;delivery</p><p>M&uuml;ller &#8364;5', 'Price < 10 & delivery Müller €5'],
  ['<!--[if mso]><xml>120 false</xml><![endif]--><style>p {}</style><o:p>Dear Lin</o:p>', 'Dear Lin'],
  ['<p>Dear <b>Lin</b>, see <a href="x">this</a>.</p><ul><li>A<li>B</ul>', 'Dear Lin, see this. A B'],
  ['5 < 6, writes <george@x.example>', '5 < 6, writes <george@x.example>'],
])('the text of %s is %s', (markup, text) => expect(mailText(markup)).toBe(text))

it('fills in the variables if a mail has one recipient beside copies to colleagues, but not if another customer gets a copy', async () => {
  const sales = await logIn('sales')
  const mail = { account_id: sales.account.id, mode: 'normal', parts: html('<p>{客户名} of {公司名}</p>') }
  const header = JSON.stringify({ subject: 'For {公司名}', cmd: '' })
  // Sends the mail, takes the top of the sent folder as the one just sent, and opens it. The
  // result pairs the filled-in subject and text with the wording as written.
  const sent = async (receivers: string) => {
    await sales.mail('send_mail', { ...mail, header, receivers })
    const [{ id: title_id }] = await sales.list('已发送')
    const { data } = await sales.mail('get_mail_content', { title_id, mode: 'click' })
    return [data.subject, data.html, data.written_subject, data.written_html]
  }
  const harry = 'harry.fairley@harbour-pine.example'
  // Uses `to` to build the list of addresses and puts it under cc or bcc, next to Harry as the
  // only main recipient.
  const withCopy = (field: 'cc' | 'bcc', ...emails: string[]) =>
    JSON.stringify({ ...JSON.parse(to(harry)), [field]: JSON.parse(to(...emails)).to })
  const colleague = 'sales2@demo.example'
  // The company's '&' is plain in the subject but must be '&amp;' in the html. The second case has
  // a bcc address that is neither a colleague nor a contact of the customer, which doesn't prevent
  // filling in either.
  for (const receivers of [withCopy('cc', colleague), withCopy('bcc', colleague, 'archive@crm.example')])
    expect(await sent(receivers)).toEqual([
      'For Harbour & Pine Trading Ltd',
      '<p>Harry Fairley of Harbour &amp; Pine Trading Ltd</p>',
      'For {公司名}',
      '<p>{客户名} of {公司名}</p>',
    ])
  const [copy] = await (await logIn('sales2')).list()
  const received = await (await logIn('sales2')).mail('get_mail_content', { title_id: copy.id, mode: 'click' })
  // Neither the colleague nor the list of sent mails gets the wording with variables; it comes
  // only with the content opened by the writer.
  expect(JSON.stringify([copy, received, await sales.list('已发送')])).not.toMatch(/written_|{公司名}/)
  // Two main recipients, or a second contact of the customer in bcc, leave the braces as they are.
  // The written_ fields are then undefined, since nothing was replaced.
  for (const receivers of [to(harry, colleague), withCopy('bcc', 'amelia.merrick@harbour-pine.example')])
    expect(await sent(receivers)).toEqual(['For {公司名}', '<p>{客户名} of {公司名}</p>', undefined, undefined])
})

it('delivers a mail to colleagues, answers it and counts its openings', async () => {
  const [sales, sales2] = [await logIn('sales'), await logIn('sales2')]
  // The image and the message_id belong together: the image goes into the text and the id into the
  // header, and the id later asks how often the image was loaded.
  const { imgtag, message_id } = (await sales.rest('email/getTraceImg')).Data
  const mail = { account_id: sales.account.id, mode: 'normal', parts: html('<p>{客户名}</p>' + imgtag) }
  const header = JSON.stringify({ subject: 'Stock', message_id, cmd: '' })
  expect(await sales.mail('send_mail', { ...mail, header, receivers: to('sales2@demo.example') })).toMatchObject({
    status: 3,
    errmsg: 'success',
  })
  const [received] = await sales2.list()
  // An empty tag means not yet read; opening and answering turn it into 'Seen,Answered' below.
  expect(received).toMatchObject({ subject: 'Stock', tag: '' })
  const { data } = await sales2.mail('get_mail_content', { title_id: received.id, mode: 'click' })
  // Loads the image from the received text, as a mail program would when it shows the mail. This
  // one request is the opening counted in the next line.
  await fetch(/src="([^"]+)"/.exec(data.html)![1])
  expect((await sales.rest(`email/getSendMessageTrace?message_id=${message_id}`)).Data.openNum).toBe(1)

  const answer = { subject: 'Re:Stock', cmd: '回复', titleid: received.id }
  const back = {
    account_id: sales2.account.id,
    mode: 'single',
    parts: html('<p>Yes</p>'),
    header: JSON.stringify(answer),
  }
  // In mode 'single' the two recipients get a mail each, so the sent folder gains two mails with
  // one recipient instead of one with two.
  await sales2.mail('send_mail', { ...back, receivers: to('sales@demo.example', 'manager@demo.example') })
  expect((await sales2.list())[0].tag).toBe('Seen,Answered')
  expect((await sales2.list('已发送')).slice(0, 2).map(({ tolist }) => tolist.length)).toEqual([1, 1])
  // The third account is the one with status 1 in the first test. The answer has status 3 as for a
  // sent mail, so only errmsg tells the two apart.
  const broken = { ...mail, account_id: (await sales.accounts())[2].id, header, receivers: to('sales2@demo.example') }
  expect(await sales.mail('send_mail', broken)).toMatchObject({ status: 3, errmsg: '邮箱登录失败' })
})

it('fetches in batches, keeps standard folders, and finds the mail of a follow-up', async () => {
  const sales = await logIn('sales')
  const { id: account_id, boxs } = sales.account
  const counts = []
  // Starts at 1 only to enter the loop. The count is pushed after each request and checked
  // afterwards, so the closing 0 is in the list too: 12 mails come as 5, 5 and 2, then nothing.
  for (let count = 1; count; counts.push(count))
    count = (await sales.mail('back_get_mail_title', { account_id, box_en: '收件箱' })).data
  expect(counts).toEqual([5, 5, 2, 0])
  const [{ from }] = await sales.list()
  const keyword = from.replace(/.*<|>/g, '')
  const written = (await sales.rest('company/getContactPageList', { keyword, reply: '是' })).Data.list
  // The mail just fetched has to count as an answer and as a contact of today.
  expect(written).toMatchObject([{ last_contact: expect.stringContaining(dayjs().format('YYYY-MM-DD')) }])
  // The first folder is 收件箱, a standard one, which can't be deleted.
  expect(await sales.mail('del_box', { account_id, box_id: boxs[0].id })).toMatchObject({ status: 0 })
  const fair = boxs.find(({ cn }) => cn === '展会')!
  await sales.mail('rename_box', { account_id, box_id: fair.id, name: 'Fairs' })
  const renamed = (await sales.mail('update_boxlist', { account_id })).data as MailAccount['boxs']
  // Renaming a folder must carry its subfolders along, as their `en` is a path that begins with
  // the parent's name.
  expect(renamed.map(({ en }) => en)).toContain('Fairs/春季')

  const past = { account_id, datetime: '2020-01-01 10:00', header: {}, receivers: {}, parts: [] }
  expect(await sales.rest('email/sendDelay', past)).toMatchObject({ state_code: 0 })
  const [sent] = await sales.list('已发送')
  const [{ email }] = sent.tolist as { email: string }[]
  // mail_date is in seconds, so it is read with dayjs.unix; a follow-up knows its mail only by
  // address and day here.
  const day = dayjs.unix(sent.mail_date).format('YYYY-MM-DD')
  expect((await sales.mail('match_mail_title', { email, date: day })).data).toMatchObject({ box_cn: '已发送' })
})

it('exports a mail with its sender, also if his name is an address', async () => {
  const { account, list } = await logIn('sales')
  const [{ id }] = await list()
  // The display name looks like an address itself. Written without quotes, the header would seem
  // to hold two addresses, so the export has to quote the name.
  titles.save({ id, from: 'ana@shop.example<notify@platform.example>' })
  // The export is plain text, while the helper of logIn reads each answer as JSON. So this test
  // makes its own request with a token of its own.
  const headers = { token: issueToken(account.user_id) }
  const eml = await (await fetch(`${service.origin}/email/get_eml?title_id=${id}`, { headers })).text()
  expect(eml).toContain('From: "ana@shop.example" <notify@platform.example>')
})

it('keeps the answered mail of a draft, and ends the links of deleted big files', async () => {
  const { rest, mail, account, list } = await logIn('sales')
  const [{ id: titleid }] = await list()
  const title = { subject: 'Re:', cmd: '回复', titleid, html: '<p>Soon</p>', account_id: account.id }
  const { id: title_id } = (await rest('email/addDraft', { title, toccList: [], atthList: [] })).Data
  expect((await mail('get_mail_content', { title_id, mode: 'click' })).data).toMatchObject({ cmd: '回复', titleid })

  const [{ source_id, url }] = (await rest('bigfile/getPageList', { keyword: 'Catalogue' })).Data.list
  // Checks that the link works before the deletion, as the 404 below would prove nothing
  // otherwise.
  expect((await fetch(url)).status).toBe(200)
  await rest('bigfile/del?ids=' + source_id)
  expect((await fetch(url)).status).toBe(404)
})

it('makes one follow-up for each sent mail, whatever the letter case of the address, and none for a draft', async () => {
  const { rest, mail, account } = await logIn('sales')
  // The capitals test the comparison of addresses. The '&' tests the follow-up's uniqueValue,
  // which is a query string: unless encoded, the address would be split there.
  const people = [{ name: 'Rita', email: 'R&D@Lampworks.example' }, { email: 'draft@lampworks.example' }]
  const saved = await rest('company/addCompanyandContacts', { company: { name: 'Lampworks' }, contacts: people })
  const { id: company_id } = saved.Data.company
  const [written, drafted] = people.map(({ email }) => email.toLowerCase())
  const letter = { account_id: account.id, mode: 'normal', parts: html('<p>Hello</p>') }
  const header = JSON.stringify({ subject: 'Lamps', cmd: '' })
  await mail('send_mail', { ...letter, header, receivers: to('buyer@elsewhere.example', written) })
  await mail('send_mail', { ...letter, header, receivers: to(written) })
  const title = { subject: 'Soon', cmd: '', html: '', account_id: account.id }
  await rest('email/addDraft', { title, toccList: [{ type: 1, email: drafted }], atthList: [] })
  // Zero earlier mails are left to record: the two sent ones got their follow-ups on sending, and
  // the draft to the second contact doesn't count.
  expect((await mail('get_company_related_email', { company_id })).data).toBe(0)
  const told = (await rest(`company/getDynamics?companyid=${company_id}`)).Data
  expect(told).toHaveLength(2)
  const source = Object.fromEntries(new URLSearchParams(told[0].data.uniqueValue))
  expect((await mail('match_mail_title', source)).data).toMatchObject({ subject: 'Lamps' })
})

it('marks the contacts that a mail was sent to, and those that have answered, also from another address of theirs', async () => {
  const [sales, sales2] = [await logIn('sales'), await logIn('sales2')]
  // The first two contacts share the name Olga and the third has none. By this an answer from one
  // address can count for the other, but not for the nameless colleague.
  const people = ['sales2@demo.example', 'first@oakhouse.example', 'colleague@oakhouse.example'].map((email, index) => {
    return { name: index < 2 ? 'Olga' : '', email }
  })
  await sales.rest('company/addCompanyandContacts', { company: { name: 'Oak House' }, contacts: people })
  const states = async (reply: string) => {
    const { list } = (await sales.rest('company/getContactPageList', { companyKeyword: 'Oak House', reply })).Data
    return list.map((row: { email: string; last_sendmail: string }) => [row.email, !!row.last_sendmail])
  }
  const letter = { mode: 'normal', parts: html('<p>Hello</p>'), header: JSON.stringify({ subject: 'Oak', cmd: '' }) }
  const [answering, first, colleague] = people.map(({ email }) => email)
  await sales.mail('send_mail', { ...letter, account_id: sales.account.id, receivers: to(first, colleague) })
  expect(await states('是')).toEqual([])
  // Nobody has answered yet, so all three are listed, and only the two that got the mail have a
  // last_sendmail.
  expect(await states('否')).toEqual([[answering, false], [first, true], [colleague, true]]) // prettier-ignore
  await sales2.mail('send_mail', { ...letter, account_id: sales2.account.id, receivers: to('sales@demo.example') })
  // The answer came from Olga's address at the demo service, and it counts for her other address
  // too. The answering one still has no last_sendmail, as no mail went there.
  expect(await states('是')).toEqual([[answering, false], [first, true]]) // prettier-ignore
  expect(await states('否')).toEqual([[colleague, true]])
})

it("counts mails with a customer's new buyer by the company's domain, unless many companies or colleagues have it", async () => {
  const emails = ['anna@birch-group.example', 'otto@birch-group.example', 'ann.cedar@gmail.com', 'shop@demo.example']
  // The first two customers share a domain but belong to sales (3) and sales2 (4). The other two
  // have a public mail domain and the colleagues' own one.
  const owners = [3, 4, 3, 3]
  const customers = emails.map((email, index) => {
    // The copied row brings its id along; setting it to undefined keeps the new company from
    // taking over that of the first.
    const { id } = companies.add({ ...companies.rows[0], id: undefined, name: email, user_id: owners[index] })
    contacts.add({ company_id: id, email, place: 0 })
    return id
  })
  const told = () => customers.map((id) => summaries.by('companyid', id).length)
  const write = async (writer: string, ...receivers: string[]) => {
    const { mail, account } = await logIn(writer)
    const header = JSON.stringify({ subject: 'Lamps', cmd: '' })
    const letter = { account_id: account.id, mode: 'normal', parts: html('<p>Hello</p>'), header }
    await mail('send_mail', { ...letter, receivers: to(...receivers) })
  }
  const newBuyer = 'New.Buyer@Birch-Group.example'
  // One mail reaches all three domains, but only the first customer gets a follow-up: the second
  // isn't this writer's, gmail.com is used by many companies, and demo.example belongs to
  // colleagues. The capitals in the address must not matter.
  await write('sales', newBuyer, 'new.buyer@gmail.com', 'manager@demo.example')
  expect(told()).toEqual([1, 0, 0, 0])
  // Two customers have this domain: each belongs to a salesperson of his own, and none of them to the manager.
  await write('sales2', newBuyer)
  await write('manager', newBuyer)
  expect(told()).toEqual([1, 1, 0, 0])
})

it("makes one follow-up for a customer's contact, and one for all his colleagues if no contact got the mail", async () => {
  const { rest, mail, account } = await logIn('sales')
  const people = ['ann@maple.example', 'ben@maple.example'].map((email) => ({ name: email.slice(0, 3), email }))
  const saved = await rest('company/addCompanyandContacts', { company: { name: 'Maple' }, contacts: people })
  const { id: company_id } = saved.Data.company
  const letter = { account_id: account.id, mode: 'normal', parts: html('<p>Hello</p>') }
  const header = JSON.stringify({ subject: 'Lamps', cmd: '' })
  const toldAfter = async (...names: string[]) => {
    // Remembers the length, so that the slice holds only the follow-ups that this one mail has
    // added at the end.
    const before = summaries.rows.length
    await mail('send_mail', { ...letter, header, receivers: to(...names.map((name) => `${name}@maple.example`)) })
    return summaries.rows.slice(before).map(({ contact_name }) => contact_name)
  }
  // Neither address is a contact, so there is one follow-up for both, named after the first
  // address.
  expect(await toldAfter('desk', 'office')).toEqual(['desk@maple.example'])
  // As soon as contacts are among the recipients, only they get follow-ups, in the order of the
  // recipients; store and office add none.
  expect(await toldAfter('store', 'ben', 'office', 'ann')).toEqual(['ben', 'ann'])
  expect((await mail('get_company_related_email', { company_id })).data).toBe(0)
  const { Data: reported } = await rest('report/getDepSummaryList', { type: '个人', typeid: 3 })
  const isOwn = (row: { company_id: number }) => row.company_id === company_id
  // One follow-up from the first mail and two from the second, which the report has to show as
  // three rows.
  expect(reported.filter(isOwn)).toHaveLength(3)
})

it('finds all earlier mails with a new customer, also copies and several of one day, and opens each of them', async () => {
  const { rest, mail, account } = await logIn('sales')
  const [buyer, agent] = ['buyer', 'agent'].map((name) => ({ email: `${name}@${name}.example`, name: '' }))
  const send = (subject: string, receivers: object) => {
    const letter = { account_id: account.id, mode: 'normal', parts: html('<p>Hello</p>') }
    const header = JSON.stringify({ subject, cmd: '' })
    return mail('send_mail', { ...letter, header, receivers: JSON.stringify(receivers) })
  }
  // Both mails go out before the customer exists, so no follow-up can be made for him on sending.
  // They have to be found afterwards.
  await send('First', { to: [buyer] })
  await send('Copy', { to: [agent], cc: [buyer] })
  const saved = await rest('company/addCompanyandContacts', { company: { name: 'Buyer' }, contacts: [buyer] })
  const { id: company_id } = saved.Data.company
  const count = async () => (await mail('get_company_related_email', { company_id })).data
  // The first call records the two earlier mails and the second finds nothing new. Without that,
  // each opening of the customer would add them again.
  expect([await count(), await count()]).toEqual([2, 0])
  await send('Blind copy', { to: [agent], bcc: [buyer] })
  const subjects = summaries.by('companyid', company_id).map(async ({ uniqueValue }) => {
    // The three mails have the same address and day, so uniqueValue must lead to the right one of
    // them and not just to some mail of that day.
    const { data } = await mail('match_mail_title', Object.fromEntries(new URLSearchParams(uniqueValue)))
    return data.subject
  })
  expect((await Promise.all(subjects)).sort()).toEqual(['Blind copy', 'Copy', 'First'])
})

/** Adds a mail that should have left some minutes ago. */
function addDue({ account }: Awaited<ReturnType<typeof logIn>>, subject: string, minutes: number, answered = {}) {
  // Written straight into the records, because sendDelay refuses a time in the past.
  const sendTime = dayjs().subtract(minutes, 'minute').format('YYYY-MM-DD HH:mm:ss')
  const receivers = { to: [{ email: 'emma@pine.example', name: 'Emma', label: 'Emma' }] }
  const header = { subject, cmd: '', ...answered }
  const content = JSON.stringify({ mailaccount: account, mode: 'normal', header, receivers, parts: [] })
  return delays.add({ user_id: account.user_id, content, sendTime, status: 0, createTime: sendTime }).id
}
const toldOfFailed = () =>
  messages
    .filter(({ sourceType }) => sourceType === messageCodes.mailFailed)
    .map(({ userId, keyword }) => [userId, keyword])

it('sends a scheduled mail late on its day, but not on a later one: its writer is told once', async () => {
  const writer = await logIn('sales')
  // One minute late and a week late, 7 * 24 * 60 = 10080 minutes: the first is still sent, the
  // second has missed its day.
  const ids = [addDue(writer, 'Good morning', 1), addDue(writer, 'Fair of last week', 7 * 24 * 60)]
  sendDue()
  // The second run must neither send the first mail again nor tell the writer a second time.
  sendDue()
  // Status 1 stands for sent, 2 for given up.
  expect(ids.map((id) => delays.get(id)!.status)).toEqual([1, 2])
  expect((await writer.list('已发送')).map(({ subject }) => subject)).toContain('Good morning')
  expect(toldOfFailed()).toEqual([[3, 'Fair of last week']])
})

it("reads and shows a traveller's times by his clock, and the service's own if it doesn't know his zone", async () => {
  const { rest, account, list } = await logIn('sales')
  // Next year, so that the dates lie in the future whenever the test runs; sendDelay takes no past
  // ones.
  const year = dayjs().year() + 1
  const mail = { account_id: account.id, header: {}, receivers: {}, parts: [] }
  const [timeZone, unknown] = ['America/Los_Angeles', 'Moon/Base']
  await rest('email/sendDelay', { ...mail, datetime: `${year}-07-01 09:00`, timeZone })
  const shown = async (zone?: string) => (await rest('email/getDelayList', { timeZone: zone })).Data.list[0]
  const { id, sendTime } = await shown(timeZone)
  expect(sendTime).toBe(`${year}-07-01 09:00:00`)
  // Los Angeles is seven hours behind UTC in July, so 09:00 there is 16:00 UTC. The record holds
  // the time by the service's clock, which dayjs reads as local time.
  expect(dayjs(delays.get(id)!.sendTime).toISOString()).toBe(`${year}-07-01T16:00:00.000Z`)
  const moved = await rest('email/editDelayTime', { id, sendTime: `${year}-07-02 10:00:00`, timeZone: unknown })
  // With an unknown zone the time isn't shifted: the answer, the list asked without a zone and the
  // record all hold it as typed.
  expect([moved.Data, await shown(), delays.get(id)]).toEqual(Array(3).fill(expect.objectContaining({ sendTime: `${year}-07-02 10:00:00` }))) // prettier-ignore

  // Summer time begins on this day in Berlin: it ends an hour earlier.
  const mails = (await list()).slice(0, 4).map((title, index) => {
    // In Berlin these are 23:30 on the 29th, 00:30 and 23:30 on the 30th, and 00:30 on the 31st.
    // The day runs from 23:00 UTC to 22:00 UTC, so only the middle two belong to it.
    const time = ['2031-03-29T22:30Z', '2031-03-29T23:30Z', '2031-03-30T21:30Z', '2031-03-30T22:30Z'][index]
    return titles.save({ id: title.id, mail_date: dayjs(time).unix() }).id
  })
  const day = { start_date: '2031-03-30', end_date: '2031-03-30', timeZone: 'Europe/Berlin' }
  const found = await rest('email/selectFromAll', { account_id: account.id, type: '主题', keyword: '', ...day })
  expect(found.Data.收件箱.idlist.sort()).toEqual([mails[1], mails[2]].sort())
})

it('gives a scheduled mail of somebody who has left to his superior, who can send it from his own mailbox', async () => {
  const [writer, superior] = [await logIn('sales2'), await logIn('manager')]
  const [{ id: titleid }] = await writer.list()
  const id = addDue(writer, 'New prices', 1, { cmd: '回复', titleid })
  // User 4, the writer, counts as having left only while sendDue runs. The state is put back right
  // after it, so that later logins of sales2 aren't affected.
  users.save({ id: 4, state: 0 })
  sendDue()
  users.save({ id: 4, state: 1 })
  // Looks at the last message only, since the earlier test has left one of its own; user 2 is the
  // manager.
  expect(toldOfFailed().at(-1)).toEqual([2, 'New prices'])
  const [mail] = (await superior.rest('email/getDelayList', {})).Data.list
  // The mail keeps its id and its status 2, so the superior takes over the same record and not a
  // copy.
  expect(mail).toMatchObject({ id, status: 2 })
  // The client would ask for the answered mail, which lies in the writer's mailbox.
  expect(JSON.parse(mail.content).header).toEqual({ subject: 'New prices', cmd: '' })
})
