/*
 * Seeds the mailing part of the demo: variables, templates with their subjects, mailings with the
 * fate of each letter, and analyses of pasted mails. Content is added first, because mailings name
 * their templates in `sence`. Mailings are created through the same `createTask` that is imported
 * from the backend, then moved into the past by rewriting the task and its letters. Users,
 * companies, contacts, leads, products and product files must exist before the exported function
 * runs.
 */
import dayjs from 'dayjs'
import type { SendingTask } from '../../src/devletters/sending/sending.api'
import { recipientOf } from '../../src/devletters/variables'
import { companies, contacts, leads } from '../customers/records'
import { addSubject } from '../devletters/content'
import { addVariable, analyses, devlogs, tasks, templates, type StoredDevlog } from '../devletters/records'
import { createTask } from '../devletters/tasks'
import { productFiles, products } from '../flow/records'
import { openings } from '../mail/records'
import { daysAgo } from '../time'
import { users, type User } from './organisation'

/**
 * The users are looked up at each call, not on import, so they need to exist only once the seeding
 * runs.
 */
const admin = () => users.get(1)!
const manager = () => users.get(2)!
const sales = () => users.get(3)!
const sales2 = () => users.get(4)!

/**
 * Finds the product by its model number and then its first file. Without either, the destructuring
 * throws, so a model used here must be among the seeded products and have a picture.
 */
function advert(line: string, model: string) {
  const [{ id }] = products.by('model_number', model)
  const [{ url }] = productFiles.by('source_id', id)
  return `<p>${line}</p><p><img src="${url}" width="200" height="200"></p>`
}

const card = (name: string) => `<p><b>${name}</b><br>Ningbo Volanda Import & Export Co., Ltd.<br>Ningbo, China</p>`

/**
 * Stores each subject line as a record of its own and keeps the ids in the template, joined by
 * commas. Each paragraph gets its own `<p>`. Text in braces stays as it is, so placeholders are
 * still there when the template is used.
 */
function addTemplate({ id }: User, name: string, lines: string[], paragraphs: string[], shared_state: 0 | 1 = 0) {
  const subjectids = lines.map((line) => addSubject(users.get(id)!, line).id).join()
  const content = paragraphs.map((text) => `<p>${text}</p>`).join('')
  return templates.add({ name, subjectids, content, shared_state, user_id: id })
}

function addContent() {
  const wordings: Record<string, string[]> = {
    公司产品: ['solar lanterns', 'garden string lights', 'outdoor lamps'],
    产品卖点1: ['Every lamp is tested for 48 hours.', 'Our lanterns shine for twelve hours & survive the winter.'],
    认证: ['CE', 'GS', 'ISO 9001'],
    公司网址: [],
    我的名片: [card('Lily Lin')],
    主推产品: [advert('Our lantern of the season:', 'SL-120')],
  }
  // The names become the placeholders in the templates below: the variable 公司产品 fills {公司产品}. 公司网址
  // has an empty list, the case of a variable without wordings.
  for (const [name, list] of Object.entries(wordings)) addVariable(sales().id, name, list)

  addTemplate(
    sales(),
    '开发信：户外灯具',
    ['Garden lanterns for the new season', 'Direct from the factory in Ningbo', '{公司产品} for {公司名}'],
    [
      'Dear {客户名},',
      'we make {公司产品} for garden centres in twelve countries. {产品卖点1} May I send you our new catalogue?',
      '{我的名片}',
    ],
    1,
  )
  const greeting = addTemplate(
    sales(),
    '节日问候',
    [],
    ['Dear {客户名},', 'we wish you and your team happy holidays and look forward to the new year.'],
  )
  // Its subject has since been deleted.
  templates.save({ id: greeting.id, subjectids: '9999' })
  // This name contains a comma. In `sence`, commas stand between template names, so the mailing
  // 展会跟进 writes it as 新品douhao 春季.
  addTemplate(
    sales(),
    '新品, 春季',
    ['New for spring: {公司产品}'],
    ['Dear {客户名},', 'our spring range is ready, all of it with {认证}.', '{主推产品}'],
  )

  addVariable(sales2().id, '见面地点', ['the spring fair in Cologne', 'our stand in hall 7'])
  addTemplate(
    sales2(),
    '展会邀请',
    ['Will we meet at {见面地点}?'],
    ['Dear {客户名},', 'we would be glad to welcome {公司名} at {见面地点}.'],
    1,
  )
}

/** Variables and templates in English, for managers. */
function addEnglishContent(user: User, name: string) {
  // The variables belong to this user, so both managers get a full set of their own; just the name
  // on the card differs.
  const { id } = user
  addVariable(id, 'Products', ['solar lanterns', 'garden string lights', 'hanging chairs'])
  addVariable(id, 'Why us', ['Every lamp is tested for 48 hours.', 'We ship mixed containers from Ningbo every week.'])
  addVariable(id, 'Certificates', ['CE', 'GS', 'ISO 9001'])
  addVariable(id, 'New this spring', [advert('Our new hanging chair:', 'RC-08')])
  addVariable(id, 'My card', [card(name)])
  addTemplate(
    user,
    'First letter to garden centres',
    ['For {Company}: {Products}', 'Garden lights straight from the factory'],
    [
      'Dear {Customer Name},',
      'we make {Products} for garden centres in twelve countries. {Why us} May I send you our new catalogue?',
      '{My card}',
    ],
  )
  addTemplate(
    user,
    'New for spring',
    ['New for spring: {Products}'],
    [
      'Dear {Customer Name},',
      'our spring range is ready, all of it with {Certificates}.',
      '{New this spring}',
      '{My card}',
    ],
  )
}

/** Analyses of mails that users have pasted to make templates from them. */
function addAnalyses({ id: user_id }: User) {
  const message = [
    { topic: '开场白', content: 'I found your company at the garden fair.', common: 0 },
    { topic: '产品介绍', content: 'We make solar lanterns that shine for twelve hours.', common: 0 },
    { topic: '邀请', content: 'May I send you our catalogue?', common: 1 },
  ]
  // The pasted text is rebuilt from the same sentences as the result, so the two match: a
  // greeting, three sentences and a closing, five lines in all.
  const analysisRaw = ['Dear Emma,', ...message.map(({ content }) => content), 'Best regards'].join('\n')
  // The placeholders in `template` repeat the `topic` values of `message`, so a renamed topic has
  // to change in both.
  const result = JSON.stringify({ message, template: 'Dear {客户名},\n{开场白}\n{产品介绍}\n{邀请}\nBest regards' })
  const common = JSON.stringify({ message: [{ company: ['Velmora'], product: 'solar lanterns' }] })
  // One row per stage an analysis can show: finished, partly finished, and failed without any
  // result. The last one claims success, but its JSON breaks off, so parsing it throws; it shows
  // how the client copes with such an answer.
  const answers = [
    ['success', result, common],
    ['analysisSuccess', result, common],
    ['elementSuccess', null, common],
    ['failed', null, null],
    ['success', '{"message":[', common],
  ] as const
  // The rows start 9, 8, 7, 6 and 5 days ago. The three themes repeat from the fourth row on.
  answers.forEach(([status, analysisResult, analysisCommon], index) =>
    analyses.add({
      user_id,
      analysisRaw,
      analysisRawTheme: ['Solar lanterns', 'Our new range', 'Garden fair'][index % 3],
      analysisStart: daysAgo(9 - index, '15:20'),
      status,
      analysisResult,
      analysisCommon,
      product: 'solar lanterns',
    }),
  )
}

/**
 * `opened` counts how often a letter was opened. It isn't a field of the letter, and is taken out
 * before the letter is saved.
 */
type Outcome = Partial<Pick<StoredDevlog, 'sent_status' | 'remark'>> & { opened?: number }
const sent: Outcome = { sent_status: '发送成功' }
const opened: Outcome = { ...sent, opened: 2 }
const failed: Outcome = { sent_status: '发送失败', remark: '550 No such user' }
/**
 * Without a `sent_status`, the letter keeps the waiting state it was created with and gets no
 * sending time.
 */
const waiting: Outcome = {}

/**
 * Fields of a sending task given here replace the defaults in `addMailing`.
 */
interface Mailing extends Partial<SendingTask> {
  name: string
  to: string[]
  daysAgo: number
  /** What became of the letters, in their order. The last one counts for all others. */
  outcomes: Outcome[]
  paused?: boolean
}

/** Adds a mailing that began some days ago. */
function addMailing(user: User, { to, daysAgo: days, outcomes, paused, ...fields }: Mailing) {
  const start = dayjs(daysAgo(days, '10:20'))
  // `fields` is spread last, so a mailing can replace defaults such as `type` or `sence`. The
  // addresses are looked up while the list is built, so all recipients must still exist at this
  // point.
  const { id } = createTask(
    { user },
    {
      type: 'smtp',
      from: user.email,
      replyto: '',
      sence: '开发信：户外灯具',
      isValid: 1,
      ignoreRisky: 0,
      isUnsubscribe: 1,
      isTrace: 1,
      list: to.map((extendinfo) => ({ extendinfo, to: addressOf(extendinfo), intervaltime: 12 * 3600 })),
      ...fields,
    },
  )
  // Moves the new task to its start in the past; state 1 marks a paused mailing.
  tasks.save({ id, state: paused ? 1 : 0, createTime: start.unix(), runsSince: start.unix() })
  // Letters that `createTask` left in another state are passed over and use up no outcome. The
  // filtered list is a separate array, so the changes of state in the loop don't affect it.
  const letters = devlogs.by('task_id', id).filter(({ sent_status }) => sent_status === '待发送')
  letters.forEach((letter, index) => {
    // With five outcomes, the sixth letter and all later ones get the fifth. An empty `outcomes`
    // would leave nothing to destructure and throw.
    const { opened: times = 0, ...outcome } = outcomes[index] ?? outcomes.at(-1)!
    // Letters leave six minutes apart: the first at 10:20, the third at 10:32.
    const time = start.add(index * 6, 'minute')
    const sending = { claimed: time.unix(), gmt_send: time.format('YYYY-MM-DD HH:mm:ss') }
    // For a waiting letter, the spread of `undefined` adds nothing, so `claimed` and `gmt_send`
    // stay untouched.
    devlogs.save({ id: letter.id, ...outcome, ...(outcome.sent_status && sending) })
    // Openings follow 2 hours after sending, then every 5 hours: two openings come after 2 and 7
    // hours.
    for (let opening = 0; opening < times; opening++)
      openings.add({
        message_id: letter.message_id,
        create_time: time.add(opening * 5 + 2, 'hour').format('YYYY-MM-DD HH:mm:ss'),
        ip: '203.0.113.31',
        address: 'Rotterdam',
        user_agent: 'Mail 16.0',
      })
  })
  return id
}

/**
 * The key carries the id together with the kind of recipient, since a contact and a lead can have
 * the same id. `addressOf` uses the type to choose the table.
 */
const contactKey = ({ id }: { id: number }) => `customerid=${id}&type=已有客户`
const leadKey = ({ id }: { id: number }) => `customerid=${id}&type=陌生客户`
/**
 * Turns a key back into its record. It throws if the record is gone, so it serves while a mailing
 * is being created, not afterwards.
 */
const addressOf = (extendinfo: string) => {
  const { id, type } = recipientOf(extendinfo)
  return (type === '已有客户' ? contacts : leads).get(id)!.email!
}

function addMailings() {
  const ownedBy = ({ id }: User) =>
    contacts.filter(({ company_id, email }) => !!email && companies.get(company_id)!.user_id === id)
  const ownContacts = ownedBy(sales())
  // Copied before the two Closed Gardens leads are added, so these don't slip into the slices of
  // later mailings.
  const strangers = [...leads.by('user_id', sales().id)]
  const pooled = contacts.find(({ company_id, email }) => !!email && !!companies.get(company_id)!.isOpen)!
  // The first address lacks a top-level domain, the second is complete.
  const passing = ['owner@closed-gardens', 'info@closed-gardens.example'].map((email) =>
    leads.add({ user_id: sales().id, company_name: 'Closed Gardens Ltd', email }),
  )
  // Mixes up to nine own contacts, one contact of an open company, six leads and the two passing
  // leads.
  addMailing(sales(), {
    name: '秋季新品',
    to: [...ownContacts.slice(0, 9), pooled]
      .map(contactKey)
      .concat([...strangers.slice(0, 6), ...passing].map(leadKey)),
    daysAgo: 12,
    outcomes: [opened, sent, opened, failed, sent],
  })
  // The leads are removed after their letters exist. Doing it earlier would make `addressOf`
  // throw; now the mailing has recipients whose records are gone.
  leads.remove(passing.map(({ id }) => id))
  addMailing(sales(), {
    name: '买家集团',
    type: '代发',
    replyto: sales().email,
    ignoreRisky: 1,
    // More letters than one company may get.
    to: strangers.slice(-30).map(leadKey),
    daysAgo: 6,
    outcomes: [sent, opened, { ...failed, remark: '邮箱不存在' }, sent],
  })
  // The first two letters are sent and the others wait, in a paused task.
  addMailing(sales(), {
    name: '展会跟进',
    sence: '新品douhao 春季,开发信：户外灯具',
    isTrace: 0,
    to: strangers.slice(8, 18).map(leadKey),
    daysAgo: 2,
    outcomes: [sent, sent, waiting],
    paused: true,
  })
  const running = addMailing(sales(), {
    name: '春季预订',
    isUnsubscribe: 0,
    to: ownContacts.slice(9, 15).map(contactKey),
    daysAgo: 0,
    outcomes: [sent, waiting],
  })
  // The next letter isn't sent before tomorrow, so that nothing leaves while somebody tries the client.
  const [first] = devlogs.by('task_id', running)
  // Replaces the time of 10:20 that `addMailing` sets for a sent letter with the present moment,
  // from which the wait for the next letter counts.
  devlogs.save({ id: first.id, claimed: dayjs().unix() })
  addMailing(sales2(), {
    name: '展会邀请',
    sence: '展会邀请',
    to: ownedBy(sales2()).slice(0, 8).map(contactKey),
    daysAgo: 20,
    outcomes: [sent, opened, sent],
  })
  const customers = ownedBy(admin())
  addMailing(admin(), {
    name: 'Spring collection',
    sence: 'New for spring',
    to: customers.slice(0, 18).map(contactKey),
    daysAgo: 9,
    outcomes: [opened, sent, opened, failed, opened, sent],
  })
  // These leads belong to sales although the admin sends the letters. The owner isn't checked when
  // the address is looked up.
  addMailing(admin(), {
    name: 'Garden centres',
    type: '代发',
    replyto: admin().email,
    sence: 'First letter to garden centres',
    to: strangers.slice(20, 44).map(leadKey),
    daysAgo: 4,
    outcomes: [sent, opened, { ...failed, remark: '邮箱不存在' }, sent, opened, sent],
  })
}

/**
 * Templates come before the mailings that name them. The manager gets content but no mailings.
 */
export function seedDevletters() {
  addContent()
  addEnglishContent(admin(), 'Emma Shen')
  addEnglishContent(manager(), 'Daniel Lu')
  addMailings()
  addAnalyses(sales())
  addAnalyses(admin())
}
