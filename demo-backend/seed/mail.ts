/*
 * Fills the mailboxes of the demo users. `seedMail` first opens a mailbox for each user, since
 * what follows looks up boxes by account, and then adds titles that point to stored letters by id;
 * many titles share one letter. The steps build on each other through the collections in the mail
 * records: the main inbox is topped up according to what is already in it, labels go to titles
 * that exist by then, and the last pass reads the finished titles. Customers, contacts, follow-ups
 * and suppliers have to be there beforehand.
 */
import dayjs from 'dayjs'
import { companies, contacts, summaries, type StoredCompany } from '../customers/records'
import { markMail } from '../devletters/refusals'
import { storeFile } from '../files'
import { supplierContacts } from '../flow/records'
import { addAccount } from '../mail/accounts'
import { addTitle, followUp } from '../mail/delivery'
import {
  bigFiles,
  boxes,
  boxNamed,
  delays,
  emailOf,
  isDraft,
  letters,
  mailLabels,
  openings,
  phrases,
  phraseTypes,
  signatures,
  titleLabels,
  titles,
  type StoredAccount,
} from '../mail/records'
import { peerOf } from '../mail/titles'
import { random, randomBelow } from '../random'
import { daysAgo, now } from '../time'
import { hostile } from './hostileMarkup'
import { everydayLetters, hostileLetters, oddLetters, type SeedLetter } from './letters'
import { users, type User } from './organisation'

/**
 * These ids follow the order in which `seedOrganisation` adds its people. Someone inserted in the
 * middle there would shift them; 7, the inspector, is left out.
 */
const [admin, manager, sales, sales2, merchandiser, buyer, finance, purchasingManager] = [1, 2, 3, 4, 5, 6, 8, 9]
/**
 * Boxes are found by their Chinese name within one account. A name that the account doesn't have
 * makes this throw, so a folder must be added before mail is put into it.
 */
const boxId = (account: StoredAccount, cn: string) => boxNamed(account.id, cn)!.id
const senderOf = (account: StoredAccount) => `${account.name}<${account.account}>`

/**
 * The signature belongs to the user, not to the account. The returned account goes into the map by
 * user id from which `seedMail` takes its mailboxes.
 */
function addMailbox({ id, cname, email }: User) {
  const account = addAccount({ user_id: id, account: email, name: cname })
  const content = `<p>${cname}<br>Ningbo Volanda Import & Export Co., Ltd.<br>${email}</p>`
  signatures.add({ user_id: id, name: '默认签名', content, default: 1 })
  return account
}

/** Adds the mails that the customers' follow-ups mention, to the mailboxes of the users who sent or got them. */
function addFollowUps(mailboxes: Map<number, StoredAccount>) {
  // The follow-up's own text becomes the letter, and its creation time the date of the mail, so
  // that the two agree.
  for (const { type, user_id, companyid, content, gmt_create, isOpen } of summaries.rows) {
    const account = mailboxes.get(user_id)
    // A customer can have several contacts; the first one stands for him.
    const [contact] = contacts.by('company_id', companyid)
    // Skips other kinds of follow-up, users without a mailbox and customers whose first contact
    // has no address. This comes before `letters.add`, so no letter is stored without a mail.
    if (type > 2 || !account || !contact?.email) continue
    const person = { name: contact.name, email: contact.email }
    const subject = `Re: ${companies.get(companyid)!.product}`
    const letter = letters.add({ html: `<p>${content}</p>`, files: [] }).id
    const fields = { subject, letter, mail_date: dayjs(gmt_create).unix() }
    // Type 1 is a mail from the customer and goes to the inbox. What remains was sent by the user.
    if (type === 1) {
      const from = `${person.name}<${person.email}>`
      addTitle(account.id, boxId(account, '收件箱'), { ...fields, from, tolist: [account.account], tag: 'Seen' })
      continue
    }
    // `titles.next` is read before the title is added, so each opened mail gets a different id. A
    // mail that wasn't opened gets none.
    const trace_id = isOpen ? `seed${titles.next}` : undefined
    addTitle(account.id, boxId(account, '已发送'), {
      ...fields,
      from: senderOf(account),
      tolist: [person],
      tag: 'Seen',
      trace_id,
    })
    // The customer opens the mail three hours after it was sent: 10:00 gives 13:00. The shared id
    // links the opening to the mail.
    if (trace_id) addOpening(trace_id, dayjs(gmt_create).add(3, 'hour').format('YYYY-MM-DD HH:mm:ss'))
  }
}

/**
 * `message_id` is the mail's `trace_id` or, for a mail without one, `title-` and the title's id.
 */
const addOpening = (message_id: string, create_time: string) =>
  openings.add({ message_id, create_time, ip: '203.0.113.24', address: 'Hamburg', user_agent: 'Mail 16.0' })

/** Whether a customer writes. Some never do: reminders name them, and they fall into the public pool. */
const writes = ({ id, isOpen }: StoredCompany) => !isOpen && id % 5 > 0

/**
 * Letters from the user's customers, or from any if he has none. The newest one is `newestAge` minutes old or a little more;
 * the newest ones are unread. The newest letter of each customer is also a follow-up.
 */
function fillInbox(account: StoredAccount, written: SeedLetter[], count: number, unread: number, newestAge = 25) {
  // The index runs from the newest letter to the oldest; unread marks and follow-ups rely on this.
  const box = boxId(account, '收件箱')
  const writers = contacts.filter(({ company_id }) => writes(companies.get(company_id)!))
  const ownContacts = writers.filter(({ company_id }) => companies.get(company_id)!.user_id === account.user_id)
  const people = ownContacts.length ? ownContacts : writers
  // Mailboxes with letters from any customers each begin with other ones.
  const first = ownContacts.length ? 0 : 10 * account.user_id
  // Customers who have had their follow-up in this call. As the newest letters come first, the
  // first one met is the newest.
  const inTouch = new Set<number>()
  for (let index = 0; index < count; index++) {
    const { letter, subject, from, replyto, sender } = written[index % written.length]
    // Steps of 13 mix the customers: with 20 contacts, starting at 0, the order is 0, 13, 6, and
    // nobody repeats before all 20 have written.
    const person = people[(first + index * 13) % people.length]
    // Letter 0 is 25 to 144 minutes old by default, letter 1 is 215 to 334. The random part stays
    // below the step of 190, so the order never turns round.
    const mail_date = dayjs()
      .subtract(newestAge + index * 190 + randomBelow(120), 'minute')
      .unix()
    // Only a read letter can be answered, about one in five. A star can fall on an unread one too.
    // The `false` entries are dropped before joining, which gives for instance 'Seen,Answered'.
    const flags = [
      index >= unread && 'Seen',
      index >= unread && !randomBelow(5) && 'Answered',
      !randomBelow(40) && 'star',
    ]
    // A letter without its own `from` is written by the chosen contact. About one in six goes to
    // the manager in copy, but not in his own mailbox.
    const title = addTitle(account.id, box, {
      subject,
      letter,
      from: from ?? `${person.name}<${person.email}>`,
      replyto,
      sender,
      tolist: [{ name: account.name, email: account.account }],
      cclist: randomBelow(6) || account.user_id === manager ? [] : ['manager@demo.example'],
      mail_date,
      tag: flags.filter(Boolean).join(','),
    })
    // A letter with its own `from` doesn't come from the chosen customer, so it must not count as
    // contact with him.
    if (from || inTouch.has(person.company_id)) continue
    inTouch.add(person.company_id)
    followUp(account, 1, [emailOf(title.from)], title)
  }
}

function addFolders(account: StoredAccount, written: SeedLetter[], spam: SeedLetter[]) {
  // The level is the number of parts in the path: '展会' has 1, '展会/春季' has 2. The inbox, drafts,
  // deleted mail and spam aren't added here and must exist already.
  for (const cn of ['已归档', '广告邮件', '展会', '展会/春季', '展会/秋季'])
    boxes.add({ account_id: account.id, cn, en: cn, level: cn.split('/').length })
  const visitor = 'Marta Lindqvist<marta@baltic-surveyors.example>'
  // '展会/秋季' is missing here and gets no mail from this function.
  const counts = { 已删除: 14, 已归档: 50, 广告邮件: 9, 展会: 3, '展会/春季': 12 }
  const filed = Object.entries(counts).flatMap(([cn, count]) =>
    Array.from({ length: count }, (_, index) => ({ cn, index, ...written[index % written.length] })),
  )
  // Letters without a sender come from `visitor`, not from a customer. Spam brings its own `from`.
  for (const { cn, index, subject, letter, from = visitor } of [
    ...filed,
    ...spam.map((mail, index) => ({ cn: '垃圾邮件', index, ...mail })),
  ]) {
    // The index starts again in each folder: its mails are 3, 5, 7 days old and so on, up to 101
    // days in '已归档'.
    const mail_date = dayjs()
      .subtract(3 + index * 2, 'day')
      .unix()
    addTitle(account.id, boxId(account, cn), {
      subject,
      letter,
      from,
      tolist: [account.account],
      mail_date,
      tag: 'Seen',
    })
  }
  addTitle(account.id, boxId(account, '草稿箱'), {
    subject: 'Offer for the spring range',
    letter: letters.add({ html: '<p>Dear Emma,</p><p>here is our offer:</p>', files: [] }).id,
    from: senderOf(account),
    tag: 'Seen',
  })
  boxes.save({ id: boxId(account, '收件箱'), waiting: 12 })
}

/** An enquiry of the first customer. Its attachment is also listed among the customer's files. */
function addEnquiry(account: StoredAccount) {
  const [{ name, email }] = contacts.rows
  const text = '800 solar lanterns SL-120\n150 hanging chairs RC-08\nFOB Ningbo, delivery in February\n'
  const file = 'Enquiry spring range.txt'
  // `text.length` equals the size in bytes because the list is pure ASCII; other characters would
  // need `Buffer.byteLength`, as in `write`.
  addTitle(account.id, boxId(account, '收件箱'), {
    subject: 'Enquiry for the spring range',
    letter: letters.add({
      html: '<p>Dear team,</p><p>please quote what the list asks for.</p>',
      files: [{ name: file, url: storeFile(file, text), size: text.length }],
    }).id,
    from: `${name}<${email}>`,
    tolist: [account.account],
    mail_date: dayjs().subtract(30, 'day').unix(),
    tag: 'Seen',
  })
}

/** A mail from the time before mails had tracking ids. */
function addOldMail(account: StoredAccount) {
  const [contact] = contacts.rows
  // Added without a `trace_id`. Its openings need the title's id instead, so the title has to come
  // first.
  const old = addTitle(account.id, boxId(account, '已发送'), {
    subject: 'Catalogue for the summer',
    letter: letters.add({ html: '<p>Dear customer,</p><p>our new catalogue is here.</p>', files: [] }).id,
    from: senderOf(account),
    tolist: [{ name: contact.name, email: contact.email! }],
    mail_date: dayjs('2026-05-11 10:00').unix(),
    tag: 'Seen',
  })
  for (const time of ['2026-05-11 15:20:00', '2026-05-12 08:05:00']) addOpening(`title-${old.id}`, time)
}

function addHelpers(account: StoredAccount) {
  const { user_id } = account
  const colours = { 重要客户: '#DA5050', 待报价: '#FF8649', 样品: '#008E47', 物流: '#5283F2' }
  // `place` takes the next id, so the labels stand in the order of their creation.
  const labels = Object.entries(colours).map(([name, color]) =>
    mailLabels.add({ user_id, name, color, place: mailLabels.next }),
  )
  // Runs over the titles already in the inbox, which must therefore be filled before. The second
  // label is the neighbour of the first, so a mail can't get the same one twice: index 3 takes
  // labels 3 and 0.
  titles.by('box_id', boxId(account, '收件箱')).forEach(({ id }, index) => {
    if (random() < 0.06) titleLabels.add({ title_id: id, label_id: labels[index % 4].id })
    if (random() < 0.01) titleLabels.add({ title_id: id, label_id: labels[(index + 1) % 4].id })
  })

  const receivers = {
    to: [{ label: 'Emma Walker<emma@pine.example>', email: 'emma@pine.example', name: 'Emma Walker' }],
  }
  const parts = [{ type: 'text/html', content: '<p>Dear Emma,</p><p>happy new year!</p>' }]
  const header = { subject: 'Happy new year', needreply: false, cmd: '' }
  // The waiting mail is kept as one JSON text, which the three delayed mails share.
  const content = JSON.stringify({
    mailaccount: { id: account.id, account: account.account },
    header,
    receivers,
    parts,
  })
  // Pairs of status and days back. Minus 6 lies ahead: that mail is due in six days and was
  // written six days ago, as `createTime` is 12 days earlier.
  const plan = [[0, -6] as const, [1, 4] as const, [2, 9] as const]
  for (const [status, days] of plan)
    delays.add({ user_id, content, status, sendTime: daysAgo(days), createTime: daysAgo(days + 12) })

  // The sizes are only stated. The stored file contains nothing but its own name, so no large data
  // is needed.
  for (const [name, size] of [
    ['Catalogue 2027.pdf', 186_420_000],
    ['Factory film.mp4', 1_320_000_000],
  ] as const)
    bigFiles.add({
      user_id,
      name,
      size,
      url: storeFile(name, name),
      createTime: daysAgo(20),
      expireTime: daysAgo(-70),
    })
}

function addPhrases() {
  // Phrases refer to their type by its name, not by its id, so these names must match those in
  // `texts`.
  for (const typeName of ['问候', '报价', '物流']) phraseTypes.add({ typeName, createTime: now(), userId: -1 })
  const texts = [
    ['Thank you for your mail.\nWe will come back to you within one working day.', '问候'],
    ['The price is valid for 30 days, FOB Ningbo.', '报价'],
    ['The goods left the port today; the documents follow by courier.', '物流'],
  ]
  for (const [phase, type] of texts) phrases.add({ phase, type, source: 'manual' })
}

/** Letters from suppliers to a buyer; the newest two are unread. */
function addOffers(account: StoredAccount) {
  // Three letters are stored per call and then shared by the suppliers in turn.
  const written = [
    ['新报价单', '您好，原材料价格有所下降，新的报价已更新，有效期30天。'],
    ['交期确认', '您好，本批货物可以按期交货，下周三安排验货。'],
    ['样品已寄出', '您好，两套样品今天已寄出，请注意查收。'],
  ].map(([subject, text]) => ({ subject, letter: letters.add({ html: `<p>${text}</p>`, files: [] }).id }))
  // The mails are 3, 44, 85 hours old and so on, newest first, so the two unread ones are the
  // newest.
  supplierContacts.rows.forEach(({ name, email }, index) =>
    addTitle(account.id, boxId(account, '收件箱'), {
      ...written[index % written.length],
      from: `${name}<${email}>`,
      tolist: [{ name: account.name, email: account.account }],
      mail_date: dayjs()
        .subtract(3 + index * 41, 'hour')
        .unix(),
      tag: index < 2 ? '' : 'Seen',
    }),
  )
}

export function seedMail() {
  // Called once, so that the mailboxes share the same stored letters.
  const everyday = everydayLetters()
  const odd = oddLetters()
  const mailboxes = new Map(users.rows.map((user) => [user.id, addMailbox(user)]))
  addFollowUps(mailboxes)
  const main = mailboxes.get(sales)!
  addFolders(main, everyday, hostileLetters(hostile))
  addEnquiry(main)
  // Counts the mails from follow-ups and the enquiry, so that the inbox ends at 2000: with 30
  // there, 1970 are added.
  const inboxSize = titles.by('box_id', boxId(main, '收件箱')).length
  // A round has 35 letters: the nine everyday ones three times, with four odd ones in each gap.
  // The newest nine are thus everyday letters.
  fillInbox(main, [...everyday, ...odd.slice(0, 4), ...everyday, ...odd.slice(4), ...everyday], 2000 - inboxSize, 90)
  addOldMail(main)
  addHelpers(main)
  addPhrases()
  const { name } = main
  // These two accounts aren't in `mailboxes` and get neither a signature nor letters here.
  addAccount({ user_id: sales, account: 'newsletter@velmora-trade.example', name, only_send: 1 })
  addAccount({ user_id: sales, account: 'lin@oldprovider.example', name, status: 1 })
  // Shared customers then don't come before those of `sales` in his list.
  fillInbox(mailboxes.get(sales2)!, everyday, 24, 3, 400)
  addOffers(mailboxes.get(buyer)!)

  // The empty list leaves this mailbox without hostile letters. Its inbox is filled before
  // `addHelpers`, which labels what it finds there.
  const first = mailboxes.get(admin)!
  addFolders(first, everyday, [])
  fillInbox(first, everyday, 45, 7)
  addHelpers(first)
  for (const user of [manager, merchandiser, finance]) fillInbox(mailboxes.get(user)!, everyday, 18, 4)
  addOffers(mailboxes.get(purchasingManager)!)

  // Comes last so that it covers the mails of all mailboxes. The second argument is true if the
  // other side wrote the mail; the date is turned from Unix seconds back into text.
  for (const title of titles.filter((one) => !isDraft(one))) {
    const peer = peerOf(title)
    markMail(peer, emailOf(title.from) === peer, dayjs.unix(title.mail_date).format('YYYY-MM-DD HH:mm:ss'))
  }
}
