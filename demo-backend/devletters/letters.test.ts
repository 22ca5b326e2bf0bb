/*
 * Runs the letter service's actions in-process and checks what they store, from filling templates
 * to claiming, restarting and bouncing letters. The records are seeded once and not reset between
 * tests, so whatever one test adds is still there for the tests after it. The usual path is that
 * mailing() prepares a task and its leads, create() stores it and reads back its letters, and
 * claim() asks whether a letter may leave now. The clock stands still unless a test moves it with
 * pass(), which makes waiting times exact.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Devlog, WrittenLetter } from '../../src/devletters/devletters.types'
import type { TaskDetail, TaskRow } from '../../src/devletters/log/log.api'
import type { FormerRecipients, SendingTask } from '../../src/devletters/sending/sending.api'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import { findAction, type Call } from '../actions'
import { companies, contacts, leads, type Lead } from '../customers/records'
import { titles } from '../mail/records'
import { detailOf } from '../mail/titles'
import { messages } from '../messages'
import { emptyRecords } from '../records'
import { seed } from '../seed'
import { users } from '../seed/organisation'
import '../areas'
import { addVariable, devlogs, subjects, tasks, templates } from './records'
import { deliver } from './sending'
import { fillLetter, writeLetter } from './writing'
import { readIn } from '../wording'

/**
 * Calls the action's handler directly and unwraps the data of its answer. A refusal comes back as
 * a rejected promise, which is what the tests with "rejects" rely on. The stubbed need() does
 * nothing, so whatever a handler demands through it counts as met.
 */
async function ask<T>(path: string, args: object = {}, account = 'sales') {
  // The "@" is needed: without it, "sales" would also match the address that begins with
  // "sales2@".
  const user = users.find(({ email }) => email.startsWith(account + '@'))!
  const call = { args, id: Number((args as Call).id), user, language: 'zh', need() {} } as unknown as Call
  return ((await findAction('api/' + path)!.run(call)) as { data: T }).data
}

beforeAll(() => {
  emptyRecords()
  seed()
})
// Only Date is faked. Promises and timeouts run as usual, so awaited handlers finish without the
// test having to advance any timers.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2027-03-01T09:00'), toFake: ['Date'] }))
afterEach(() => vi.useRealTimers())
afterAll(emptyRecords)

const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

/**
 * The company name has an ampersand and quotation marks to show the escaping, and 来源详情 is empty to
 * show that an empty value differs from an unknown one.
 */
const recipient = { 公司名: 'Mill & Sons "Ltd"', 客户名: 'Ada', 来源详情: '', 地区: 'Malta', 产品: 'lamps' }

// A known but empty value leaves nothing behind, while a variable without wordings and an unknown
// name both stay in their braces. Recipient values are escaped for HTML. A wording that is a
// single paragraph loses its own paragraph tags inside the template's paragraph, but a block with
// a list is put in whole.
test.each([
  ['{客户名} of {公司名}', 'Ada of Mill &amp; Sons &quot;Ltd&quot;'],
  ['{Customer Name}, {Company}', 'Ada, Mill &amp; Sons &quot;Ltd&quot;'],
  ['from {来源详情}.', 'from .'],
  ['{我方}', 'A &lt;b&gt;<br>B &amp; Ada'],
  ['<p>For {粗}.</p>', '<p>For <b>Ada</b>.</p>'],
  ['<p>{表}</p>', '<p><div><ul><li>Ada</li></ul></div></p>'],
  ['{无值} {别的}', '{无值} {别的}'],
])('the template %s makes the letter %s', (content, text) => {
  // This wording counts as plain text in spite of the tag in it: its signs are escaped and its
  // line break becomes a break tag. The next two are wrapped in block tags and keep their markup.
  addVariable(3, '我方', ['A <b>\nB & {客户名}'])
  addVariable(3, '粗', ['<p><b>{客户名}</b></p>'])
  addVariable(3, '表', ['<div><ul><li>{客户名}</li></ul></div>'])
  addVariable(3, '无值', [])
  const template = { id: 0, name: 'T', subjectids: '', user_id: 3, content }
  expect(fillLetter(writeLetter(template), recipient).content).toBe(text)
  // Writing alone leaves the recipient's variables in place. They are filled in afterwards by
  // fillLetter, for one recipient at a time.
  expect(writeLetter({ ...template, content: '{客户名}' }).content).toBe('{客户名}')
})

test('subjects are plain text, and a variable has the same wording in the subject and in the text', () => {
  const { id } = subjects.add({ user_id: 3, subject: 'For {公司名}: {色}, {色} & more' })
  addVariable(3, '色', ['red', 'blue', 'green', 'grey'])
  const template = { id: 0, name: 'T', subjectids: `${id}`, user_id: 3, content: '{色}' }
  // If each of the three places drew its own wording out of the four, they would still agree in
  // one letter of sixteen. Twenty letters make such luck practically impossible.
  for (let letter = 0; letter < 20; letter++) {
    const { subject, content } = fillLetter(writeLetter(template), recipient)
    expect(subject).toBe(`For Mill & Sons "Ltd": ${content}, ${content} & more`)
  }
})

test('variables are filled in under their Chinese and English names, in either language of the records', () => {
  const template = { id: 0, name: 'T', subjectids: '', user_id: 3, content: '我们的{公司产品}, {Our Products}' }
  for (const language of ['en', 'zh'] as const) {
    // Unknown names stay in braces, so a remaining brace would show that one of the two names was
    // not recognised in this language.
    expect(readIn(language, () => writeLetter(template)).content).not.toContain('{')
  }
})

test('a mail made of variables puts products, certificates and sentences into fitting sentences', async () => {
  const variables = ' solar lanterns\n outdoor lamps\n CE\n GS\n Every lamp is tested for 48 hours.\n'
  const brief = { variables, useHtml: false, language: '英文', textLength: 300 }
  const { subject, content } = await ask<WrittenLetter>('AiEmail/generateEmailWithVariables', brief)
  expect(subject).toBe('Solar lanterns for your business')
  // The first line is left out of the comparison. The two products share one sentence and so do
  // the two certificates, while the finished sentence is taken over as it is and moves ahead of
  // the certificates.
  expect(content.split('\n').slice(1, 4)).toEqual([
    'We make solar lanterns and outdoor lamps.',
    'Every lamp is tested for 48 hours.',
    'All our goods come with CE and GS.',
  ])
})

test('the name of the sender stands below the letter, all other variables above', async () => {
  addVariable(3, 'Company strengths', ['Founded in 1998.'])
  addVariable(3, 'Offer', ['<p>Ten percent off in spring</p>'])
  addVariable(3, '本人姓名', ['Lily'])
  // The request holds only the wordings, and in the reverse of the expected order, so a letter
  // that merely kept the order of the input would fail.
  const variables = ' Lily\n Ten percent off in spring\n Founded in 1998.\n'
  const brief = { variables, language: '英文', textLength: 300 }
  for (const useHtml of [true, false]) {
    const { content } = await ask<WrittenLetter>('AiEmail/generateEmailWithVariables', { ...brief, useHtml })
    // The "s" flag lets the dots run across line breaks, so one pattern serves both the HTML and
    // the plain letter.
    expect(content).toMatch(/Founded in 1998.*Ten percent off in spring.*Best regards,.*Lily/s)
  }
})

// Only the name in a greeting is replaced. "Hi," has no name and stays as it is. "High quality"
// also begins with "Hi" but is no greeting, so its line gives way to the opening variable.
test.each([
  ['Dear Emma,', 'Dear {客户名},'],
  ['尊敬的王先生：', '尊敬的{客户名}：'],
  ['Hi, thank you for your visit.', 'Hi, thank you for your visit.'],
  ['High quality lamps, made in Ningbo', '{开场白}'],
])('a template made of a mail that begins with "%s" begins with "%s"', async (line, begun) => {
  const mail = { theme: 'Lamps', content: `${line}\nWe make lamps.\nMay I call you?` }
  const { analysis } = await ask<{ analysis: { template: string } }>('AiEmail/analysisTask', mail)
  expect(analysis.template.split('\n')[0]).toBe(begun)
})

/**
 * Has a side effect: it adds a lead of user 3 for each address, even for a repeated one. These
 * leads have a company name but no person, which is why letters address them as "Acorn".
 */
const mailing = (to: string[], fields: Partial<SendingTask> = {}): SendingTask => ({
  name: 'Test',
  type: 'smtp',
  from: 'sales@demo.example',
  replyto: '',
  sence: '节日问候',
  isValid: 0,
  ignoreRisky: 0,
  isUnsubscribe: 0,
  isTrace: 0,
  list: to.map((email, index) => {
    const { id } = leads.add({ user_id: 3, company_name: 'Acorn', email })
    // The index 0 yields 0, so the first letter may leave at once, and each later one carries a
    // wait of 120 seconds.
    return { extendinfo: `customerid=${id}&type=陌生客户`, to: email, intervaltime: index && 120 }
  }),
  ...fields,
})
/**
 * The new task is taken to be the last row, which holds as long as nothing else creates tasks
 * meanwhile. letters() reads the records anew at each call, so it shows changes made since.
 */
async function create(task: SendingTask) {
  await ask('emailTemplate/sentRandomEmail2', task)
  const { id } = tasks.rows.at(-1)!
  return { id, letters: () => devlogs.by('task_id', id) }
}
/**
 * Reports a letter as being sent and returns whether the client may go on. A refused claim is an
 * answer of false, not a rejection.
 */
const claim = async (letter: Devlog | { id: number }, account?: string) =>
  (
    await ask<{ goon: boolean }>(
      'emailTemplate/updateDevlogSentstatus',
      { id: letter.id, sent_status: '已发送' },
      account,
    )
  ).goon

test('a letter can be claimed once, at its time, also after a pause, but not for a closed account', async () => {
  const { id, letters } = await create(mailing(['a@oak.example', 'b@elm.example', 'c@ash.example']))
  const [first, second, third] = letters()
  // The colleague's attempt must not use up the letter: its owner can still claim it in the next
  // line.
  expect(await claim(first, 'sales2')).toBe(false)
  expect([await claim(first), await claim(first), await claim(second)]).toEqual([true, false, false])
  // 119 seconds are one too few, and at exactly 120 the second letter is due. It is then held back
  // only by the pause.
  pass(119)
  expect(await claim(second)).toBe(false)
  pass(1)
  await ask('email/opLetterTask', { id, op: 'suspend' })
  expect(await claim(second)).toBe(false)
  pass(3600)
  await ask('email/opLetterTask', { id, op: 'start' })
  users.save({ id: 3, state: 0 })
  expect(await claim(second)).toBe(false)
  users.save({ id: 3, state: 1 })
  // The hour spent in the pause doesn't release everything at once: the second letter may leave,
  // but the third still has to wait its turn after it.
  expect([await claim(second), await claim(third)]).toEqual([true, false])

  // Unsubscribing needs no user, only the letter's message id. An hour later the third letter
  // would be due, so only the unsubscription can hold it back.
  await findAction('unsubscribe')!.run({ args: { letter: third.message_id }, language: 'zh' } as unknown as Call)
  pass(3600)
  expect(await claim(third)).toBe(false)

  await ask('emailTemplate/updateDevlogSentstatus', { id: first.id, sent_status: '发送成功' })
  await ask('emailTemplate/setDevletterFail', { id: second.id, err: 'No such user' })
  const detail = await ask<TaskDetail>('emailTemplate/getDevLetterTaskDetail', { id })
  // One letter for each outcome: the first was reported as sent, the second as failed, and the
  // third was cancelled by the unsubscription.
  expect(detail).toMatchObject({ successCount: 1, failCount: 1, cancelCount: 1 })
  expect(leads.find(({ email }) => email === 'a@oak.example')!.last_sendmail).toContain('2027-03-01')
  await expect(ask('email/opLetterTask', { id, op: 'delall' }, 'sales2')).rejects.toThrow()
})

test('a mailing that was interrupted for three days is paused, and its user gets one message', async () => {
  const { id, letters } = await create(mailing(['d@yew.example', 'e@yew.example', 'f@yew.example']))
  // The second value of the message is the number of letters still waiting: two, as one of the
  // three was claimed before the interruption.
  const pauseMessages = () =>
    messages.by('sourceType', messageCodes.mailingPaused).map(({ values, isSeen }) => [values[1], isSeen])
  expect(await claim(letters()[0])).toBe(true)
  pass(4 * 24 * 3600)
  // The first attempt pauses the mailing; the second must not add another message.
  for (let attempt = 0; attempt < 2; attempt++) expect(await claim(letters()[1])).toBe(false)
  expect(pauseMessages()).toEqual([['2', 0]])
  await ask('email/opLetterTask', { id, op: 'start' })
  // Starting the mailing marks the message as seen instead of deleting it, and the next letter may
  // leave right away.
  expect([await claim(letters()[1]), pauseMessages()]).toEqual([true, [['2', 1]]])
})

test('no letter goes to invalid, unsubscribed or repeated addresses, nor to a company that gets enough letters', async () => {
  await ask('Unfamiliar/add', { company_name: 'Oak', email: 'out@oak2.example', unsubscribe: '是' })
  // Twelve addresses at one company are two more than it may get, so p10 and p11 are cancelled.
  const crowd = Array.from({ length: 12 }, (_, index) => `p${index}@crowd.example`)
  // Twelve addresses each at two mailbox providers. They exceed the same number but are all kept,
  // because people there don't belong to one company.
  const free = Array.from({ length: 24 }, (_, index) => `p${index}@${index % 2 ? 'mail.example' : 'gmail.com'}`)
  // In this order: no address at all, a general office address, an unsubscribed one and a repeated
  // one. The last two differ in case from their counterparts, so the comparison must ignore case.
  const odd = ['nobody', 'info@oak3.example', 'Out@oak2.example', 'P0@crowd.example']
  const { letters } = await create(
    mailing([...odd.slice(0, 3), ...crowd, ...free, odd[3]], { isValid: 1, ignoreRisky: 1 }),
  )
  const cancelled = letters().filter(({ sent_status }) => sent_status === '取消发送')
  // The repeated address stands last in the mailing, and it is the later copy that is cancelled,
  // not the first.
  expect(cancelled.map(({ to }) => to)).toEqual([...odd.slice(0, 3), 'p10@crowd.example', 'p11@crowd.example', odd[3]])
  expect(cancelled.every(({ reason }) => reason)).toBe(true)
})

test('an unsubscribed address gets no letter, also after its record was deleted, until a user subscribes it again', async () => {
  const address = 'ed@rowan.example'
  // Each call makes a new mailing and with it a new lead that bears no mark, so a cancelled letter
  // proves that the address itself is remembered.
  const states = async () => (await create(mailing([address]))).letters().map(({ sent_status }) => sent_status)
  const { letters } = await create(mailing([address]))
  await findAction('unsubscribe')!.run({ args: { letter: letters()[0].message_id }, language: 'zh' } as unknown as Call)
  await ask('Unfamiliar/delUnfamiliars', { ids: leads.filter(({ email }) => email === address).map(({ id }) => id) })
  expect(await claim(letters()[0])).toBe(false)
  expect(await states()).toEqual(['取消发送'])
  const typed = await ask<Lead>('Unfamiliar/add', { company_name: 'Rowan', email: address, unsubscribe: '否' })
  // A newly typed record can't lift the unsubscription, and the answer shows the mark set again.
  // Saving that existing record once more with 否 does lift it.
  expect(typed.unsubscribe).toBe('是')
  await ask('Unfamiliar/add', { ...typed, unsubscribe: '否' })
  expect(await states()).toEqual(['待发送'])
})

test('a search without unsubscribed and bounced addresses finds all others, also those that were just added', async () => {
  const { id: company_id } = companies.by('user_id', 3)[0]
  // The empty set of marks stands for a new record whose fields are still undefined; a search for
  // 否 has to find it too.
  for (const marks of [{}, { unsubscribe: '是' }, { bounce: '是', back_email: '是' }] as const) {
    const email = `${Object.keys(marks)[0] ?? 'new'}@alder.example`
    leads.add({ email, ...marks, user_id: 3, gmt_create: '2027-01-01' })
    contacts.add({ email, ...marks, company_id, place: 9 })
  }
  const without = { keyword: 'alder.example', unsubscribe: '否', back_email: '否', bounce: '否' }
  for (const path of ['Unfamiliar/getlist', 'company/getContactPageList'])
    expect(await ask(path, without)).toMatchObject({ total: 1, list: [{ email: 'new@alder.example' }] })
})

test('a letter to a deleted lead is not sent, unless the address belongs to a customer now', async () => {
  const { id, letters } = await create(mailing(['gone@larch.example', 'new@larch.example']))
  leads.remove(leads.filter(({ email }) => !!email?.endsWith('@larch.example')).map(({ id }) => id))
  const { id: company_id } = companies.by('user_id', 3)[0]
  // The capital letter shows that the address is matched without regard to case.
  contacts.add({ company_id, email: 'New@larch.example', place: 9 })
  expect([await claim(letters()[0]), await claim(letters()[1])]).toEqual([false, true])
  const again = await ask<FormerRecipients>('email/getTasktos', { id })
  // The former lead now appears among the contacts, and the deleted one appears in neither list.
  expect([again.contact.map(({ email }) => email), again.unfamilier]).toEqual([['New@larch.example'], []])
})

test('if the record of a recipient was changed before the mailing, the letter has the new name and address', async () => {
  // The leads are stored here, so the changes below come after the list of recipients was put
  // together. The task still holds the old address.
  const task = mailing(['former@elder.example', 'elder@elder.example', 'nameless@elder.example'])
  leads.save({ id: leads.find(({ email }) => email === 'nameless@elder.example')!.id, company_name: '' })
  const { id } = leads.find(({ email }) => email === 'former@elder.example')!
  leads.save({ id, email: 'next@elder.example', contact_person: 'Next', country: 'Türkiye' })
  templates.add({ name: 'Name', subjectids: '', content: '{客户名}{地区}', shared_state: 0, user_id: 3 })
  const { letters } = await create({ ...task, sence: 'Name' })
  // The name falls back from the person to the company and then to "Sir or Madam". A missing
  // country leaves nothing behind.
  expect(letters().map(({ to, content }) => [to, content])).toEqual([
    ['next@elder.example', 'NextTürkiye'],
    ['elder@elder.example', 'Acorn'],
    ['nameless@elder.example', 'Sir or Madam'],
  ])
  // A waiting letter names the former person: it isn't sent to the new address.
  leads.save({ id, email: 'third@elder.example', contact_person: 'Third' })
  expect([await claim(letters()[0]), await claim(letters()[1])]).toEqual([false, true])
  await expect(ask('email/restartTask', { id: letters()[0].id })).rejects.toThrow('邮箱已更改')
})

test('of two templates with the same name, the chosen one is sent, else the own one; a copy gets a new name', async () => {
  const copied = { name: 'Spring', subjectids: '', content: '{色2} of {客户名}', shared_state: 1 as const, user_id: 4 }
  // Both users have a variable of this name with different wordings. The copied template therefore
  // brings its own along as "色2 2" and leaves the existing one alone.
  addVariable(4, '色2', ['Theirs'])
  addVariable(3, '色2', ['Mine'])
  const { id } = templates.add(copied)
  await ask('emailTemplate/EmailTemplateSaveMine', { id })
  expect(templates.rows.at(-1)).toMatchObject({ name: 'Spring 2', content: '{色2 2} of {客户名}', user_id: 3 })
  await expect(ask('emailTemplate/postEmailTemplate', { ...copied, id: 0 })).rejects.toThrow()
  // Added straight to the records, past the check that refused the name just before, so that two
  // templates called "Spring" exist.
  templates.add({ ...copied, content: 'My own', user_id: 3 })
  const { letters } = await create(mailing(['x@plum.example', 'y@plum.example'], { sence: 'Spring' }))
  expect(letters().map(({ content }) => content)).toEqual(['My own', 'My own'])
  // The id in templateids outweighs the name, which alone would have led to the user's own
  // template.
  const chosen = await create(mailing(['z@plum.example'], { sence: 'Spring', templateids: `${id}` }))
  expect(chosen.letters()[0].content).toContain(' of Acorn')
})

test('a letter lies among the sent mails as it was sent, and as it was written', async () => {
  templates.add({ name: 'Lamps', subjectids: '', content: '<p>{公司名}</p>', shared_state: 0, user_id: 3 })
  const { id, letters } = await create(mailing(['z@fig.example'], { sence: 'Lamps', isTrace: 1 }))
  deliver(letters()[0].message_id)
  const mail = detailOf(titles.rows.at(-1)!)
  // With tracing on, an image follows the text that was sent. The written version keeps its
  // variable unfilled and has no image.
  expect(mail).toMatchObject({ html: expect.stringContaining('<p>Acorn</p><img'), written_html: '<p>{公司名}</p>' })
  expect(JSON.stringify(await ask('emailTemplate/getDevLetterTaskDetail', { id }))).not.toContain('{公司名}')
})

test('a renamed variable is renamed in templates too; a template with a deleted variable is refused', async () => {
  const variable = addVariable(3, '旧名', ['lamps & {客户名}'])
  const { id } = templates.add({
    name: 'Tokens',
    subjectids: '',
    content: '<p>{旧名}</p>',
    shared_state: 0,
    user_id: 3,
  })
  const write = async () => (await create(mailing(['z@pear.example'], { sence: 'Tokens' }))).letters()[0].content
  // The new name contains an ampersand, which HTML writes differently from plain text; the
  // template must still find its variable.
  await ask('emailTemplate/editVarName', { id: variable, name: '新 & 名' })
  expect(await write()).toBe('<p>lamps &amp; Acorn</p>')
  await ask('emailTemplate/delVarName', { id: variable })
  // These names belong to a field of the recipient, in both languages, so no variable may take
  // them.
  for (const name of ['产品', 'Product']) await expect(ask('emailTemplate/addVarName', { name })).rejects.toThrow()
  const refusal = { values: ['Tokens', '新 & 名'] }
  await expect(write()).rejects.toMatchObject(refusal)
  await expect(ask('email/getPreviewEmail', { id, rv: 2 })).rejects.toMatchObject(refusal)
})

test('a mailing can not use the mailbox, the leads or the unshared templates of a colleague', async () => {
  const refused = (fields: Partial<SendingTask>, account = 'sales') =>
    expect(ask('emailTemplate/sentRandomEmail2', mailing(['x@yew.example'], fields), account)).rejects.toThrow()
  await refused({ from: 'manager@demo.example' })
  await refused({ from: 'lin@oldprovider.example' })
  // The lead belongs to user 3 but the sender is another user. The mailing as a whole is accepted,
  // and only the letter to this lead is cancelled.
  await ask(
    'emailTemplate/sentRandomEmail2',
    mailing(['x@yew.example'], { from: 'sales2@demo.example', sence: '展会邀请' }),
    'sales2',
  )
  const letter = devlogs.rows.at(-1)!
  expect(letter).toMatchObject({ to: 'x@yew.example', sent_status: '取消发送' })
  // Nor can the letter be restarted: without its recipient's name, it would begin with "Dear ,".
  await expect(ask('email/restartTask', { id: letter.id }, 'sales2')).rejects.toThrow()
  // Refused because no such template exists yet. Two lines on it exists, but belongs to user 4 and
  // isn't shared.
  await refused({ sence: 'Unshared' })
  templates.add({ name: 'Unshared', subjectids: '', content: '', shared_state: 0, user_id: 4 })
  await refused({ sence: 'Unshared' })
})

test('the service sends the letters of a 代发 task itself; a letter that bounces marks its recipient', async () => {
  // The service sends these letters in its own time, so the real clock has to run while the test
  // waits.
  vi.useRealTimers()
  const kim = contacts.add({ ...contacts.rows[0], id: 0, email: 'kim@fir.example', reply: '' })
  const task = mailing(['kim@fir.example', 'bounce@fir.example'], { type: '代发' })
  const { id } = await create({ ...task, list: task.list.map((one) => ({ ...one, intervaltime: 0 })) })
  const rows = async () => (await ask<{ list: TaskRow[] }>('emailTemplate/getDevLetterTaskPageList', {})).list
  // Progress 3 means that no letter is waiting or on its way any more.
  await vi.waitFor(async () => expect((await rows()).find((one) => one.id === id)!.progress).toBe(3))
  expect(devlogs.by('task_id', id).map(({ sent_status }) => sent_status)).toEqual(['发送成功', '发送失败'])
  expect(contacts.get(kim.id)!.reply).toBe('否')
  expect(leads.find(({ email }) => email === 'bounce@fir.example')!.back_email).toBe('是')
  // The same recipients again, now with the address check on: the bounce of the first mailing
  // cancels the second letter.
  const again = await create({ ...task, type: 'smtp', isValid: 1 })
  expect(again.letters().map((one) => one.sent_status)).toEqual(['待发送', '取消发送'])
  const lead = leads.find(({ email }) => email === 'bounce@fir.example')!
  // Saving the lead with another address clears the mark, which belonged to the old one.
  const corrected = await ask<Lead>('Unfamiliar/add', { ...lead, email: 'bo@fir.example' })
  expect(corrected.back_email).toBe('否')
})
