/*
 * Fills the users' message lists with messages about records that exist. `messageTexts` joins a
 * kind and a text with a function that finds the fitting records of a user; `seedMessages` goes
 * through users and kinds and dates the messages at random, but not before their record. Reminders
 * of due days and the pool rules then run through their own modules. The other records must be
 * seeded first, since a list that is still empty simply yields no messages.
 */
import dayjs from 'dayjs'
import { isOrder } from '../../src/foundation/util/stateCodes'
import { messageCodes, type MessageKind } from '../../src/foundation/util/messageKinds'
import { applyPoolRules } from '../customers/poolRules'
import { companies } from '../customers/records'
import { subscriptionRuns } from '../customs/subscriptions'
import { approvals, type ApprovalKind } from '../flow/approvals'
import { receiptFigures, waitsForClaim } from '../flow/cash'
import {
  collects,
  deliveryNotices,
  inquiries,
  inquiryProducts,
  offers,
  payapplies,
  purchases,
  waybills,
} from '../flow/records'
import { dayOf } from '../lists'
import { messages } from '../messages'
import { may } from '../people'
import { inspectorsOf } from '../purchasing/arrivals'
import { random, restartRandom, timeOfDay } from '../random'
import type { Row } from '../records'
import { projects } from '../sales/projects'
import { daysAgo, now, today } from '../time'
import { remindOfDueDays } from '../workbench/due'
import { notices } from '../workbench/notices'
import { plans } from '../workbench/plans'
import { schedule } from '../workbench/schedule'
import { users } from './organisation'

/**
 * Apart from `since`, these fields are copied into the message, so their names must be those of a
 * message.
 */
interface Subject {
  /**
   * Takes the place of `{}` in the text unless `values` is given.
   */
  keyword: string
  /** Names for the text, if the message has no `keyword`. */
  values?: string[]
  /**
   * Id of the record that the message is about; 0 if there is none.
   */
  sourceid: number
  /** When the record was created: messages about it can't be older. */
  since?: number | string
}

/**
 * Takes the field's name first and the row second, so that the result fits into `map`. A row with
 * id 7 and `payCode` 'A1' gives keyword 'A1' and sourceid 7.
 */
const subjectWith =
  <Name extends string>(name: Name) =>
  (row: Row & Record<Name, string> & { gmt_create?: string; createTime?: number | string }): Subject => ({
    keyword: row[name],
    sourceid: row.id,
    since: row.gmt_create ?? row.createTime,
  })

/**
 * Functions instead of lists, so the records are read when the messages are made and not when the
 * module loads.
 */
const subjectsOf = {
  customers: (user: number) => companies.by('user_id', user).map(subjectWith('name')),
  payers: (user: number) =>
    collects
      .filter((receipt) => waitsForClaim({ ...receipt, ...receiptFigures(receipt) }))
      .flatMap(({ payName, registrationDate: since }) => {
        // A receipt is matched with a customer by the payer's exact name. `sourceid` is therefore
        // the customer, not the receipt.
        const payer = companies.by('user_id', user).find(({ name }) => name === payName)
        // A payer who isn't among the user's customers gives an empty list, which `flatMap`
        // removes.
        return payer ? { keyword: '', values: [payName], sourceid: payer.id, since } : []
      }),
  orders: (user: number) => offers.by('user_id', user).filter(isOrder).map(subjectWith('offer_number')),
  shipments: (user: number) => waybills.by('offerUserid', user).map(subjectWith('waybillCode')),
  purchases: (user: number) => purchases.by('user_id', user).map(subjectWith('purchaseCode')),
  // One subject per purchase, so a supplier can occur repeatedly. Without `since` the age of the
  // message has no limit from the record.
  suppliers: (user: number) =>
    purchases
      .by('user_id', user)
      .map(({ supplierid, supplierCompanyName }) => ({ keyword: supplierCompanyName, sourceid: supplierid })),
  requests: (user: number) => payapplies.by('user_id', user).map(subjectWith('payCode')),
  inquiries: (user: number) => inquiries.by('userid', user).map(subjectWith('inquiryCode')),
  // An inquiry counts as long as at least one of its products has no answer time.
  asked: (user: number) =>
    inquiries
      .by('anUserid', user)
      .filter(({ id }) => inquiryProducts.by('inquiryid', id).some(({ anTime }) => !anTime))
      .map(subjectWith('inquiryCode')),
  projects: (user: number) =>
    projects.filter(({ pitchuselist }) => pitchuselist.includes(user)).map(subjectWith('name')),
  arrivals: (user: number) => deliveryNotices.filter(({ id }) => inspectorsOf(id).has(user)).map(subjectWith('code')),
  schedule: (user: number) =>
    schedule
      .by('userId', user)
      .filter(({ reminded }) => reminded.length)
      .map(subjectWith('title')),
  plans: (user: number) => plans.by('userId', user).map(subjectWith('name')),
  customs: (user: number) => subscriptionRuns.by('user_id', user).map(subjectWith('companyName')),
  // Nobody is told of a notice he has written himself.
  notices: (user: number) => notices.filter(({ userId }) => userId !== user).map(subjectWith('title')),
  /** Goods that still have to be bought; there is no document yet. */
  buying: (user: number) => (may(users.get(user)!, 'buy') ? [{ keyword: '待采购产品', sourceid: 0 }] : []),
}

/**
 * Finds the approvals of one kind that still wait for this user and turns their targets into
 * whatever `subject` returns. The result is again a function of the user, as `messageTexts` needs
 * it.
 */
const toDecide =
  <T>(kind: ApprovalKind, subject: (id: number) => T) =>
  (user: number) =>
    approvals
      .by('approveUserid', user)
      .filter((approval) => approval.kind === kind && approval.state === 'waits')
      .map(({ targetid }) => subject(targetid))
/**
 * Quotations, PIs and orders share the approval kind 'offer', so the offers are fetched first and
 * then separated by type 1, 2 or 3.
 */
const offersToDecide = (type: number) => (user: number) =>
  toDecide('offer', (id) => offers.get(id)!)(user)
    .filter((offer) => offer.type === type)
    .map(subjectWith('offer_number'))

/**
 * A kind may stand in several rows, as 'offerWaits' does, if its text depends on the record.
 */
const messageTexts: [kind: MessageKind, text: string, subjects: (user: number) => Subject[]][] = [
  ['customerMoved', '客户{}已转移给您', subjectsOf.customers],
  ['moneyWaits', '客户{}有新的收款等待领取（财务 → 领款）', subjectsOf.payers],
  ['paid', '订单{}收到一笔款项', subjectsOf.orders],
  ['offerDecided', '订单{}已通过审核', subjectsOf.orders],
  ['offerWaits', '报价{}等待您审核', offersToDecide(1)],
  ['offerWaits', 'PI {}等待您审核', offersToDecide(2)],
  ['offerWaits', '订单{}等待您审核', offersToDecide(3)],
  ['customerShared', '同事与您共享了客户{}', subjectsOf.customers],
  ['schedule', '日程：{}', subjectsOf.schedule],
  ['plan', '提醒：{}', subjectsOf.plans],
  ['notice', '新公告：{}', subjectsOf.notices],
  ['paymentDecided', '付款申请{}已通过审核', subjectsOf.requests],
  ['orderBought', '订单{}有产品已采购', subjectsOf.orders],
  ['moneyClaimed', '{}的款项已被领取', subjectsOf.customers],
  ['orderChanged', '订单{}的内容有修改', subjectsOf.orders],
  [
    'purchaseWaits',
    '采购单{}等待您审核',
    toDecide('purchase', (id) => subjectWith('purchaseCode')(purchases.get(id)!)),
  ],
  ['purchaseDecided', '采购单{}已通过审核', subjectsOf.purchases],
  ['paymentWaits', '付款申请{}等待您审核', toDecide('payapply', (id) => subjectWith('payCode')(payapplies.get(id)!))],
  ['supplierPrice', '供应商{}更新了报价', subjectsOf.suppliers],
  ['inquiryWaits', '同事请您报价：{}', subjectsOf.asked],
  ['inquiryAnswered', '询价{}已有报价', subjectsOf.inquiries],
  ['inquiryNoted', '询价{}有新的沟通记录', subjectsOf.inquiries],
  ['customsRecords', '{}有新的海关交易记录', subjectsOf.customs],
  ['projectInvitation', '同事邀请您参与项目：{}', subjectsOf.projects],
  ['projectProgress', '项目{}有新的进度', subjectsOf.projects],
  ['inspection', '到货通知{}等待您质检', subjectsOf.arrivals],
  ['costsConfirmed', '订单{}的费用已确认', subjectsOf.orders],
  ['goodsToBuy', '有新的{}', subjectsOf.buying],
]

/** Messages of three months. Those older than three days are read. */
export function seedMessages() {
  for (const { id: userId } of users.rows) {
    for (const [kind, text, subjects] of messageTexts) {
      const sourceType = messageCodes[kind]
      // The random sequence depends only on user and kind, so more or fewer messages of one kind
      // don't change the dates of the others.
      restartRandom(`messages ${userId} ${sourceType}`)
      // At most the last five records of a kind. `since` is taken out here because it isn't part
      // of a message.
      for (const { since, ...subject } of subjects(userId).slice(-5)) {
        // Most messages are new.
        const days = Math.floor(90 * random() ** 2)
        // Without a creation date `days` stands in, and the minimum below changes nothing.
        const age = since ? dayjs().diff(dayOf(since), 'day') : days
        // The square favours small numbers: 0.2 gives 3 days, still unread, and 0.5 gives 22.
        // About a fifth stay unread.
        const isSeen = days > 3 ? 1 : 0
        // `values` stands before the spread so that a subject's own `values` replace it. The time
        // is the earlier of the drawn one and now, since a random hour of today may still lie
        // ahead.
        messages.add({
          text,
          values: [subject.keyword],
          ...subject,
          sourceType,
          userId,
          isSeen,
          remindTime: [daysAgo(Math.min(days, age), timeOfDay()), now()].sort()[0],
        })
      }
    }
    // Remembered before the reminders are made, so that the loop below touches only the new ones.
    const { next } = messages
    remindOfDueDays(userId)
    // The last value of a reminder is its due day. The days are compared as text, and a reminder
    // whose day has passed is marked as read.
    for (const { id, values } of messages.filter((one) => one.id >= next))
      if (values.at(-1)! < today()) messages.save({ id, isSeen: 1 })
  }
  // Runs once, after the loop over the users.
  applyPoolRules()
}
