/*
 * Runs price inquiries between their creator and the buyer who is asked to answer. An inquiry has
 * lines, and a line counts as answered once its anTime is set; the waiting messages, the reply
 * notices and the statistics all derive from that field. Saving an inquiry can reopen lines and
 * call the buyer again, and answering the last open line informs the creator and clears the
 * buyer's message. Comments belong to a line, files to the whole inquiry.
 */
import dayjs from 'dayjs'
import type { MessageKind } from '../../src/foundation/util/messageKinds'
import type { Inquiry, InquiryLine } from '../../src/sales/sales.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { cents, sumOf } from '../flow/amounts'
import { parseForm } from '../flow/forms'
import { inquiryRow, listInquiries } from '../flow/lists/inquiries'
import { inquiries, inquiryComments, inquiryFiles, inquiryProducts, products } from '../flow/records'
import { paged } from '../lists'
import { dismissMessages, notify } from '../messages'
import { userName, worksAs } from '../people'
import { changeProduct } from '../products/save'
import { users } from '../seed/organisation'
import { now } from '../time'

const buyers = () => users.filter(({ id }) => worksAs(id, 'buyer'))
/** Sales, purchasing and product managers may open and change every inquiry. */
const needInquiries = ({ need }: Call) => need('sell', 'manageProducts', 'buy', 'manageSales')
/**
 * Checks the caller's rights before the lookup, so callers without them don't learn whether an
 * inquiry exists.
 */
function inquiryOf(call: Call, id: unknown) {
  needInquiries(call)
  return inquiries.get(id) ?? refuse('询价单不存在')
}
/**
 * Checks no rights itself. Its callers pass the line's inquiryid on to inquiryOf, which does.
 */
const lineOf = (id: unknown) => inquiryProducts.get(id) ?? refuse('询价单不存在')

/**
 * These three objects list the fields that parseForm takes from a request, with their starting
 * values. A field missing here isn't part of the parsed result.
 */
export const emptyInquiry = { inquiryCode: '', anUserid: 0, market: '', deliveryPoints: '', remark: '' }
export const emptyLine = { productid: 0, count: 0, brand: '', remark: '' }
/**
 * Price, delivery days and minimum count start as null, so that "not filled in" differs from 0.
 */
export const emptyAnswer = {
  price: null as number | null,
  currency: '',
  purchaseValidDate: '',
  VAT_rate: 0,
  deliveryDay: null as number | null,
  minCount: null as number | null,
  replyRemark: '',
}

/** The first values of a line's answer, taken from the product. */
const firstAnswer = (productid: number): Omit<InquiryLine, 'inquiryid' | keyof typeof emptyLine> => {
  // Currency, validity and VAT rate are prefilled, but price stays null and anTime empty, so the
  // new line still counts as unanswered.
  const { purchaseCurrency, purchaseValidDate, VAT_rate } = products.get(productid) ?? refuse('产品不存在')
  return { ...emptyAnswer, currency: purchaseCurrency, purchaseValidDate, VAT_rate: VAT_rate ?? 0, anTime: '' }
}

function notifyColleague(
  call: Pick<Call, 'user'>,
  receiver: number,
  text: string,
  kind: MessageKind,
  { id, inquiryCode }: Inquiry,
) {
  const values = [call.user.cname, inquiryCode]
  // Nobody gets a message about their own action, for example when creator and buyer are the same
  // person.
  if (receiver !== call.user.id) notify(kind, receiver, { text, values, keyword: inquiryCode, sourceid: id! })
}

/** Gives the open inquiries of a user who is no longer a buyer to another buyer. */
export function passInquiriesOn(userId: number) {
  const [next] = buyers()
  // Does nothing if no buyer is left to take over, or if the user still works as a buyer.
  if (!next || worksAs(userId, 'buyer')) return
  // Loops over a copy, because the save below changes anUserid, the very field this list is
  // selected by.
  for (const inquiry of inquiries.by('anUserid', userId).slice()) {
    // Fully answered inquiries stay with the old buyer. So does one without lines, as `every` is
    // true for an empty list.
    if (inquiryProducts.by('inquiryid', inquiry.id).every(({ anTime }) => anTime)) continue
    // Must come before the new message: it removes by kind and inquiry, without regard to the
    // receiver.
    dismissMessages('inquiryWaits', inquiry.id)
    inquiries.save({ id: inquiry.id, anUserid: next.id })
    // The request goes out in the name of the inquiry's creator. If the creator is also the next
    // buyer, no message is sent.
    notifyColleague({ user: users.get(inquiry.userid)! }, next.id, '{}请您报价：{}', 'inquiryWaits', inquiry)
  }
}

/** Stores the lines of an inquiry, and deletes those that aren't sent any more. */
function storeLines(inquiryid: number, sent: Partial<InquiryLine>[]) {
  // A sent id counts only if it belongs to this inquiry; otherwise the line is treated as new and
  // starts with the product's values.
  const lines = sent.map((line) => {
    const stored = inquiryProducts.by('inquiryid', inquiryid).find(({ id }) => id === Number(line.id))
    const written = parseForm(emptyLine, line)
    // A new quantity or brand needs a new price: drop the old answer.
    const isAnother = stored && (stored.count !== written.count || stored.brand !== written.brand)
    // Later spreads win: stored or first values, then the sent fields, then the reset. If a line
    // answered for 100 pieces is sent with 200, price and anTime are cleared; if only its remark
    // changes, the answer stays.
    return { ...(stored ?? firstAnswer(written.productid)), ...written, ...(isAnother && { anTime: '', price: null }) }
  })
  // Add all lines again, with their old ids: the collection then keeps the user's order.
  inquiryProducts.remove(inquiryProducts.by('inquiryid', inquiryid).map(({ id }) => id))
  for (const line of lines) inquiryProducts.add({ ...line, inquiryid })
}

interface SentFile {
  id?: number
  name: string
  url: string
  size: number
}
const addFile = (source_id: number, { name, url, size }: SentFile) =>
  inquiryFiles.add({ source_id, name: String(name), url: String(url), size: Number(size) || 0, gmt_create: now() })
function storeFiles(source_id: number, sent: SentFile[]) {
  // The sent list is the complete new state: stored files whose id isn't in it are removed.
  const removed = inquiryFiles
    .by('source_id', source_id)
    .filter(({ id }) => !sent.some((file) => Number(file.id) === id))
  inquiryFiles.remove(removed.map(({ id }) => id))
  for (const file of sent) {
    // For a file that this inquiry already has, only the name is updated. An unknown id, or one
    // from another inquiry, leads to a new record.
    const stored = inquiryFiles.get(file.id)
    if (stored?.source_id === source_id) inquiryFiles.save({ id: stored.id, name: file.name })
    else addFile(source_id, file)
  }
}

/**
 * Also true for an inquiry without lines.
 */
const isAnswered = (id: number) => inquiryProducts.by('inquiryid', id).every(({ anTime }) => anTime)
/** Once all lines are answered, removes the message that asks the buyer for prices. */
function settle(id: number) {
  if (isAnswered(id)) dismissMessages('inquiryWaits', id)
}

/**
 * Creates an inquiry, or changes the one given as previous. All refusals come before the first
 * write. After that the order matters: open lines are noted, lines and files are stored, and
 * messages are sent by comparing before and after.
 */
function save(call: Call, previous?: Inquiry & { id: number }) {
  const { form, list = [], attachmentlist = [] } = call.args
  const written = parseForm(emptyInquiry, form)
  if (!buyers().some(({ id }) => id === written.anUserid)) refuse('请先指定采购')
  if (!list.length) refuse('请先选择询价产品')
  // Written as a negated comparison so that texts that aren't numbers, which become NaN, are
  // refused as well.
  if (list.some(({ count }: { count: unknown }) => !(Number(count) > 0))) refuse('数量必须大于0')
  // Without a typed code, one is made from XJ, the day in six digits and the collection's next
  // number, padded to three digits: 7 becomes 007, and 1000 stays as it is.
  written.inquiryCode ||= `XJ${dayjs().format('YYMMDD')}${String(inquiries.next).padStart(3, '0')}`
  const stored = previous
    ? inquiries.save({ ...written, id: previous.id })
    : inquiries.add({ ...written, userid: call.user.id, createTime: now() })
  // A function rather than a list, because it is needed both before and after storeLines changes
  // the lines.
  const waiting = () => inquiryProducts.by('inquiryid', stored.id).filter(({ anTime }) => !anTime)
  // Must be taken before storeLines, or newly opened lines couldn't be told from those that were
  // already waiting.
  const before = new Set(waiting().map(({ id }) => id))
  storeLines(stored.id, list)
  storeFiles(stored.id, attachmentlist)
  // Messages open the inquiry by its number: after a change of the number, remove the old ones.
  const isRenumbered = !!previous && stored.inquiryCode !== previous.inquiryCode
  if (isRenumbered) for (const kind of ['inquiryAnswered', 'inquiryNoted'] as const) dismissMessages(kind, stored.id)
  // Also true for a new inquiry, since there is no previous buyer to compare with.
  const isNewTask = stored.anUserid !== previous?.anUserid || isRenumbered
  if (isNewTask) dismissMessages('inquiryWaits', stored.id)
  if (isNewTask || waiting().some(({ id }) => !before.has(id)))
    notifyColleague(call, stored.anUserid, '{}请您报价：{}', 'inquiryWaits', stored)
  // An edit can delete the last unanswered line, which leaves the buyer nothing to do.
  settle(stored.id)
  return stored
}

function ownComment({ id, user }: Call) {
  const comment = inquiryComments.get(id) ?? refuse('参数错误')
  // Someone else's comment gets the same refusal as a missing one.
  if (comment.userid !== user.id) refuse('参数错误')
  return comment
}

actions({
  'inquiry/beforeAddInit': ({ user }) =>
    data({
      buyerlist: buyers().map(({ id, cname }) => ({ id, cname })),
      lastUserid: inquiries.by('userid', user.id).at(-1)?.anUserid,
    }),
  'inquiry/getInquiryProductList'(call) {
    needInquiries(call)
    return paged(listInquiries(call.args, call), call.args)
  },
  'inquiry/getInquiryDetail'(call) {
    const inquiry = inquiryOf(call, call.id)
    const { id } = inquiry
    return data({
      inquiry: { ...inquiry, anUsername: userName(inquiry.anUserid) },
      productlist: inquiryProducts.by('inquiryid', id).map(inquiryRow),
      attachmentlist: inquiryFiles.by('source_id', id),
    })
  },
  'inquiry/addInquiry'(call) {
    needInquiries(call)
    return data(save(call))
  },
  'inquiry/editInquiry'(call) {
    // The argument inquiryOf runs before save, so rights and existence are checked before anything
    // is written.
    save(call, inquiryOf(call, call.args.form?.id))
    return done()
  },

  /**
   * Stores a buyer's answer. If the client asks for this, the answer also replaces the product's price, validity and
   * VAT rate.
   */
  'inquiry/replyInquiryProduct'(call) {
    const line = lineOf(call.args.data?.id)
    const inquiry = inquiryOf(call, line.inquiryid)
    // The right to open inquiries isn't enough here: only the buyer named in the inquiry may
    // answer.
    if (inquiry.anUserid !== call.user.id) refuse('此询价指定{}报价', userName(inquiry.anUserid))
    const answer = parseForm(emptyAnswer, call.args.data)
    // A price or delivery time of 0 is a valid answer; only null, meaning not filled in, is
    // refused.
    if (answer.price === null || !answer.currency || answer.deliveryDay === null) refuse('参数错误')
    const { price: purchase, currency: purchaseCurrency, purchaseValidDate, VAT_rate } = answer
    if (call.args.overrideproduct === 'yes') {
      const product = products.get(line.productid) ?? refuse('产品不存在')
      changeProduct(product, { purchase, purchaseCurrency, purchaseValidDate, VAT_rate }, call)
    }
    // Setting anTime is what marks the line as answered. A later answer to the same line replaces
    // the earlier one and renews the time.
    const answered = inquiryProducts.save({ ...answer, id: line.id, anTime: now() })
    // With three open lines, the first two answers send nothing and the third informs the creator.
    // Changing an answer after that informs the creator again.
    if (isAnswered(inquiry.id)) notifyColleague(call, inquiry.userid, '{}已报价：{}', 'inquiryAnswered', inquiry)
    settle(inquiry.id)
    return data(inquiryRow(answered))
  },

  'inquiry/getInquiryComment'(call) {
    needInquiries(call)
    // In comments, inquiryid holds the id of an inquiry line, not of the inquiry, and call.id is
    // such a line id here.
    const own = inquiryComments.by('inquiryid', call.id)
    return data(own.map((comment) => ({ ...comment, userName: userName(comment.userid) })))
  },
  'inquiry/addInquiryComment2'(call) {
    const { q, atthlist = [] } = call.args
    // The sent inquiryid is a line id too; the inquiry itself is reached through the line.
    const line = lineOf(q?.inquiryid)
    const inquiry = inquiryOf(call, line.inquiryid)
    const pair = [inquiry.userid, inquiry.anUserid]
    if (!pair.includes(call.user.id)) refuse('只允许创建人和指定回复人添加沟通记录')
    // Files are stored with the inquiry, so they appear in its attachment list and aren't tied to
    // this comment.
    for (const file of atthlist) addFile(inquiry.id, file)
    // The set keeps a person who is both creator and buyer from being handled twice, and
    // notifyColleague leaves out the caller.
    for (const receiver of new Set(pair))
      notifyColleague(call, receiver, '{}就询价{}添加了沟通记录', 'inquiryNoted', inquiry)
    const content = String(q.content ?? '')
    const comment = inquiryComments.add({ content, inquiryid: line.id, userid: call.user.id, createTime: now() })
    return data({ ...comment, userName: call.user.cname })
  },

  /** Adds a comment without files. With an `id`, changes the caller's own comment. */
  'inquiry/addInquiryComment'(call) {
    const { id, inquiryid, content = '' } = call.args
    const inquiry = inquiryOf(call, lineOf(inquiryid).inquiryid)
    if (![inquiry.userid, inquiry.anUserid].includes(call.user.id)) refuse('只允许创建人和指定回复人添加沟通记录')
    // An edit replaces only the text; the line and creation time stay. Unlike the action above,
    // this one sends no message.
    const comment = id
      ? inquiryComments.save({ id: ownComment(call).id, content: String(content) })
      : inquiryComments.add({
          inquiryid: Number(inquiryid),
          content: String(content),
          userid: call.user.id,
          createTime: now(),
        })
    return data({ ...comment, userName: call.user.cname })
  },
  'inquiry/delInquiryComment'(call) {
    inquiryComments.remove(ownComment(call).id)
    return done()
  },

  'inquiry/getAttmentList': (call) => data(inquiryFiles.by('source_id', inquiryOf(call, call.args.inquiryid).id)),
  'inquiry/addAtth': (call) => data(addFile(inquiryOf(call, call.args.source_id).id, call.args as SentFile)),
  'inquiry/delAtth'(call) {
    needInquiries(call)
    inquiryFiles.remove(call.id)
    return done()
  },

  'inquiry/inquiryStat'(call) {
    needInquiries(call)
    return data(
      buyers().map(({ id, cname }) => {
        // createTime is text that starts with the year, so comparing the beginning selects the
        // inquiries of that year.
        const received = inquiries
          .by('anUserid', id)
          .filter(({ createTime }) => createTime.startsWith(String(call.args.year)))
        const lines = received.flatMap((inquiry) => inquiryProducts.by('inquiryid', inquiry.id))
        const answered = lines.filter(({ anTime }) => anTime)
        // Adds up the seconds from the inquiry's creation to each answer. Answers after 60 and 120
        // seconds give 180, and an average of 90.
        const waitingTime = sumOf(answered, ({ anTime, inquiryid }) =>
          dayjs(anTime).diff(inquiries.get(inquiryid)!.createTime, 'second'),
        )
        // The counts are of lines, not of inquiries. A buyer without answers gets an average of 0,
        // which avoids dividing by zero.
        return {
          userName: cname,
          inquiryCount: lines.length,
          offerCount: answered.length,
          unofferCount: lines.length - answered.length,
          averageReplyTime: answered.length ? cents(waitingTime / answered.length) : 0,
        }
      }),
    )
  },
})
