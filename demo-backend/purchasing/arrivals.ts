/*
 * Manages notices of arriving goods, the inspection of their lines and the messages about both. A
 * notice has lines, each for one purchase line, and an inspection has results that each belong to
 * one notice line; whether goods are inspected is derived from these results and not stored.
 * Messages are derived from the same rows, so handlers first store or remove rows, then update the
 * messages, and call `deleteEmpty` last, because telling inspectors needs the notice to exist.
 */
import { roleCodes } from '../../src/foundation/session/codes'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { approvalStates } from '../../src/foundation/util/stateCodes'
import type { ArrivalRow, DeliveryNoticeLine } from '../../src/purchasing/purchasing.types'
import type { UploadResult } from '../../src/foundation/kit'
import { actions, done, refuse, type Call } from '../actions'
import { seesPurchase, visiblePurchase } from '../flow/access'
import { among, flagged, holds, ofId, paged } from '../lists'
import { purchaseLineRow, redactLines } from '../flow/lists/purchases'
import {
  deliveryNoticeProducts,
  deliveryNotices,
  offerNotes,
  purchaseProducts,
  purchases,
  qualityCheckProducts,
  qualityChecks,
  type Stored,
} from '../flow/records'
import { addOfferNote } from '../flow/moves'
import { dismissMessages, notify } from '../messages'
import { may, userName, worksAs } from '../people'
import { idList } from '../records'
import { users, type User } from '../seed/organisation'
import { now, today } from '../time'
import { readIn } from '../wording'

/**
 * A line of a notice as it is stored: the goods of one purchase line, whether they need an
 * inspection, and who is to do it.
 */
type Line = Stored<DeliveryNoticeLine>

/**
 * Whether the user may work with arrival notices and inspections. Inspectors may by their role; `manageQuality` also
 * allows to appoint inspectors.
 */
const mayInspect = (user: User) => user.roles.includes(roleCodes.inspector) || may(user, 'buy', 'manageQuality')
function needInspector({ user }: Call) {
  if (!mayInspect(user)) refuse('您没有权限执行此操作')
}

/**
 * Lines have no time of their own; all lines of a notice share this one.
 */
const announcedAt = (line: Line) => deliveryNotices.get(line.deliverynoticeid)!.createTime
/**
 * An empty list means that the goods weren't inspected. Where one result is needed, the last one
 * counts.
 */
const resultsOf = (line: Line) => qualityCheckProducts.by('deliverynoticeproductid', line.id)

/**
 * Joins a notice line with its purchase line, its notice, its last result and that result's
 * inspection. The purchase line is spread first because `id`, `remark` and other fields below must
 * replace its own. `id` is the id of the result and null before an inspection; the notice line's
 * id is `deliverynoticeproductid`.
 */
function arrivalRow(line: Line): ArrivalRow & { offer_id: number } {
  const notice = deliveryNotices.get(line.deliverynoticeid)!
  const result = resultsOf(line).at(-1)
  const check = result && qualityChecks.get(result.qualitycheckid)
  const { id: deliverynoticeproductid, deliverynoticeid, qualityRequired, inspectorid, inspectorTime } = line
  const bought = purchaseLineRow(purchaseProducts.get(line.purchaseproductid)!)
  return {
    ...bought,
    deliverynoticeproductid,
    deliverynoticeid,
    qualityRequired,
    inspectorid,
    inspectorTime,
    deliverynoticeproductRemark: line.remark,
    deliverynoticeCode: notice.code,
    deliveryDate: notice.deliveryDate,
    deliverynoticeRemark: notice.remark,
    deliverynoticeUserName: userName(notice.user_id),
    inspectorName: userName(inspectorid),
    id: result?.id ?? null,
    state: result?.state ?? null,
    remark: result?.remark ?? '',
    qualitycheckid: check?.id ?? null,
    code: check?.code ?? '',
    qualitycheckRemark: check?.remark ?? '',
    filelist: check?.filelist ?? [],
    userName: userName(check?.user_id),
    createTime: check?.createTime.slice(0, 16) ?? '',
  }
}

/**
 * The kind, six digits for the day and the next number with at least three digits: 7 gives `007`,
 * 1234 stays as it is.
 */
const codeFor = (kind: 'DH' | 'ZJ', next: number) =>
  kind + today().slice(2).replaceAll('-', '') + String(next).padStart(3, '0')
const textOf = (value: unknown) => String(value ?? '')

/** The lines of arrival notices in a request. `field` contains their ids. */
const linesOf = (sent: unknown, field: 'id' | 'deliverynoticeproductid') =>
  ((sent ?? []) as Record<string, unknown>[]).map(
    (line) => deliveryNoticeProducts.get(line[field]) ?? refuse('记录不存在或已被删除'),
  )

/**
 * Deletes arrival notices and inspections that have no lines left, and copies of reports in sales orders whose goods
 * are no longer part of the inspection.
 */
function deleteEmpty() {
  // Whether a notice is empty depends on its lines, so these have to be removed before the call.
  const empty = deliveryNotices.filter(({ id }) => !deliveryNoticeProducts.by('deliverynoticeid', id).length)
  deliveryNotices.remove(empty.map(({ id }) => id))
  // Loops over a copy, as inspections are removed on the way.
  for (const { id, noteids = [] } of qualityChecks.rows.slice()) {
    const results = qualityCheckProducts.by('qualitycheckid', id)
    if (!results.length) qualityChecks.remove(id)
    if (!noteids.length) continue
    const orders = results.map(
      (result) => arrivalRow(deliveryNoticeProducts.get(result.deliverynoticeproductid)!).offer_id,
    )
    // If an inspection covered goods of orders 5 and 8 and loses those of 8, the copy in order 8
    // goes and the one in order 5 stays. Without any results left, all copies go.
    offerNotes.remove(noteids.filter((noteid) => !orders.includes(offerNotes.get(noteid)?.offer_id ?? 0)))
  }
}

const uninspected = (noticeId: number) =>
  deliveryNoticeProducts
    .by('deliverynoticeid', noticeId)
    .filter((line) => line.qualityRequired && !resultsOf(line).length)

/** The users who have to inspect goods of a notice: the appointed inspector, or all inspectors if there is none. */
export function inspectorsOf(noticeId: number) {
  const inspectors = users.rows.flatMap(({ id }) => (worksAs(id, 'inspector') ? id : []))
  // An appointed person who no longer works as an inspector counts as nobody, so all inspectors
  // are asked. Lines can have different inspectors, and the set names each user once. It is empty
  // when nothing is left to inspect.
  return new Set(
    uninspected(noticeId).flatMap(({ inspectorid }) => (inspectors.includes(inspectorid) ? inspectorid : inspectors)),
  )
}

const waitingText = '到货通知{}等待您质检'

/**
 * Replaces the requests to inspect a notice. The old ones go first so that nobody has two, while
 * messages about failed goods stay. If nothing waits any more, it only dismisses. The notice must
 * still be stored, since its code is read.
 */
function tellInspectors(noticeId: number) {
  dismissMessages('inspection', noticeId, ({ text }) => text === waitingText)
  const { code } = deliveryNotices.get(noticeId)!
  const message = { text: waitingText, values: [code], keyword: code, sourceid: noticeId }
  for (const id of inspectorsOf(noticeId)) notify('inspection', id, message)
}

/**
 * Several lines of one notice give its id once, so its inspectors are told once.
 */
const noticesOf = (lines: readonly Line[]) => new Set(lines.map(({ deliverynoticeid }) => deliverynoticeid))

/** Tells the other inspectors of open inspections if a user is no longer an inspector. */
export function passInspectionsOn(userId: number) {
  // Looks up the user's present role, so a change of roles has to be stored before the call. Lines
  // stay assigned to the user; `inspectorsOf` passes over the appointment.
  if (!worksAs(userId, 'inspector')) noticesOf(deliveryNoticeProducts.by('inspectorid', userId)).forEach(tellInspectors)
}

/**
 * Dismisses outdated messages: requests to inspect goods that are inspected or no longer announced, and news of failed
 * inspections that have been corrected.
 */
function dismissOutdated(lines: Line[]) {
  for (const id of noticesOf(lines)) {
    // Computed from the stored rows, so results and lines must be saved or removed before this
    // runs.
    const inspectors = inspectorsOf(id)
    const failed = deliveryNoticeProducts
      .by('deliverynoticeid', id)
      .filter((line) => resultsOf(line).at(-1)?.state === 0)
      .map(({ purchaseproductid }) => nameWithCode(purchaseProducts.get(purchaseproductid)!))
    // The second value of a failure message is the name of the goods, as `notifyBuyers` sets it.
    // The message stays only while goods with that name still fail in this notice, so the order of
    // the values matters.
    dismissMessages('inspection', id, ({ userId, text, values }) =>
      text === waitingText ? !inspectors.has(userId) : !failed.includes(values[1]),
    )
  }
}

/** Tells the buyers which goods have failed the inspection. */
function notifyBuyers(failed: Line[], { user }: Call) {
  for (const { deliverynoticeid: sourceid, purchaseproductid } of failed) {
    const bought = purchaseProducts.get(purchaseproductid)!
    const { user_id } = purchases.get(bought.purchaseid)!
    const { code: keyword } = deliveryNotices.get(sourceid)!
    const message = {
      text: '到货通知{}：{}质检不合格',
      values: [keyword, nameWithCode(bought)],
      keyword,
      sourceid,
    }
    // Buyers who inspect their own goods get no message.
    if (user_id !== user.id) notify('inspection', user_id, message)
  }
}

/**
 * Changes a notice and the lines that were sent; its other lines stay as they are. Inspectors are
 * asked again only if the code changes or goods start to wait for an inspection.
 */
function editNotice(call: Call, head: { code: string; deliveryDate: string; remark: string }) {
  const notice = deliveryNotices.get(call.args.data.id) ?? refuse('记录不存在或已被删除')
  // Has to be read before the lines are saved, as it is compared with what waits afterwards.
  const before = uninspected(notice.id).map(({ id }) => id)
  for (const [at, line] of linesOf(call.args.productlist, 'id').entries()) {
    // Ids come from the request, so a line of another notice is refused.
    if (line.deliverynoticeid !== notice.id) refuse('参数错误')
    const { qualityRequired, remark } = call.args.productlist[at]
    deliveryNoticeProducts.save({
      id: line.id,
      qualityRequired: Number(qualityRequired) ? 1 : 0,
      remark: textOf(remark),
    })
  }
  // An empty code keeps the present one.
  const { code } = deliveryNotices.save({ ...head, code: head.code || notice.code, id: notice.id })
  const waiting = uninspected(notice.id)
  // The message opens the notice by its code, so a new code needs a new message.
  if (code !== notice.code || waiting.some(({ id }) => !before.includes(id))) tellInspectors(notice.id)
  else dismissOutdated(linesOf(call.args.productlist, 'id'))
}

/**
 * Creates a notice with its lines. All purchase lines are looked up and their orders checked
 * before anything is stored, so a refusal leaves no notice behind.
 */
function addNotice(call: Call, head: { code: string; deliveryDate: string; remark: string }) {
  const sent = call.args.productlist as { purchaseproductid: unknown; qualityRequired: unknown; remark: unknown }[]
  const lines = sent.map(
    ({ purchaseproductid }) => purchaseProducts.get(purchaseproductid) ?? refuse('记录不存在或已被删除'),
  )
  if (!lines.length) refuse('请先选中采购产品')
  for (const { purchaseid } of lines) {
    if (visiblePurchase(call, purchaseid).approveState !== approvalStates.passed)
      refuse('只有通过审核的采购才能生成到货通知')
  }
  const notice = deliveryNotices.add({
    ...head,
    code: head.code || codeFor('DH', deliveryNotices.next),
    user_id: call.user.id,
    createTime: now(),
  })
  // `lines` was mapped from `sent`, so the same index gives the fields sent for a line. An
  // `inspectorid` of 0 means that nobody is appointed, and all inspectors are asked.
  lines.forEach(({ id }, at) =>
    deliveryNoticeProducts.add({
      deliverynoticeid: notice.id,
      purchaseproductid: id,
      qualityRequired: Number(sent[at].qualityRequired) ? 1 : 0,
      remark: textOf(sent[at].remark),
      inspectorid: 0,
      inspectorTime: '',
    }),
  )
  // Comes last because the inspectors are found through the stored lines.
  tellInspectors(notice.id)
}

actions({
  /** Lines of arrival notices, newest notice first. `id`: only lines of this notice. */
  'purchase/getQualityCheckProductList'(call) {
    const { args, user } = call
    // Those who may inspect see the lines of all purchases; other users only those whose purchase
    // they may see.
    const sees = mayInspect(user) ? () => true : seesPurchase(user)
    // Lines of one notice have the same time, so their id decides, with the newest first. The
    // filters on codes and results come after the mapping because they need fields that
    // `arrivalRow` joins.
    const rows = deliveryNoticeProducts
      .filter(({ deliverynoticeid, purchaseproductid }) => {
        const { purchaseid } = purchaseProducts.get(purchaseproductid)!
        const isWanted = ofId(args.id, deliverynoticeid) && ofId(args.purchaseid, purchaseid)
        return isWanted && sees(purchases.get(purchaseid)!)
      })
      .toSorted((one, other) => announcedAt(other).localeCompare(announcedAt(one)) || other.id - one.id)
      .map(arrivalRow)
      .filter(
        (row) =>
          holds(args.code, row.code) &&
          holds(args.deliveryNoticeCode, row.deliverynoticeCode) &&
          holds(args.purchaseCode, row.purchaseCode) &&
          flagged(args.qualityRequired, row.qualityRequired === 1) &&
          flagged(args.hasQualityCheckProductid, row.state !== null) &&
          among(args.qualityCheckState, row.state),
      )
    return paged(redactLines(call, rows), args)
  },

  'purchase/addDeliveryNotice'(call) {
    needInspector(call)
    const { id, code, deliveryDate, remark } = call.args.data
    const head = { code: textOf(code), deliveryDate: textOf(deliveryDate), remark: textOf(remark) }
    if (id) editNotice(call, head)
    else addNotice(call, head)
    return done()
  },
  'purchase/delDeliveryNotice'(call) {
    needInspector(call)
    const lines = linesOf(call.args.productlist, 'id')
    // Checked for all lines before the first is removed: one inspected line refuses the whole
    // request.
    if (lines.some((line) => resultsOf(line).length)) refuse('选择的产品必须不存在质检结果后才能执行删除操作')
    deliveryNoticeProducts.remove(lines.map(({ id }) => id))
    // The removed lines still tell which notices are concerned, while the stored rows no longer
    // count them as waiting.
    dismissOutdated(lines)
    deleteEmpty()
    return done()
  },

  'purchase/addQualityCheck'(call) {
    needInspector(call)
    const { args, user } = call
    const sent = args.productlist as { state: unknown; remark: unknown }[]
    const lines = linesOf(sent, 'deliverynoticeproductid')
    // Only the numbers 0 (failed) and 1 (passed) are accepted; a missing state or a text such as
    // "1" is refused.
    if (!lines.length || sent.some(({ state }) => state !== 0 && state !== 1)) refuse('请选择质检结果')
    const stored = args.data.id ? (qualityChecks.get(args.data.id) ?? refuse('记录不存在或已被删除')) : undefined
    // For a new inspection `stored` is undefined and no result matches, so the results below are
    // saved without an id, as new ones.
    const storedResult = (line: Line) => resultsOf(line).find(({ qualitycheckid }) => qualitycheckid === stored?.id)
    // An existing inspection can only be corrected for lines that it already covers; further lines
    // are refused.
    if (stored && !lines.every(storedResult)) refuse('记录不存在或已被删除')
    // A new inspection takes only lines without a result. Corrections have to go through the
    // existing inspection.
    const inspected = !stored && lines.find((line) => resultsOf(line).length)
    if (inspected) refuse('{}已有质检结果', nameWithCode(purchaseProducts.get(inspected.purchaseproductid)!))
    const files = args.filelist as (UploadResult & { id?: number; share2order?: boolean })[]
    // The creator and the time are set only for a new inspection, so a correction doesn't replace
    // them. Files are numbered from 1 again at each save.
    const check = qualityChecks.save({
      ...(stored ? { id: stored.id } : { user_id: user.id, createTime: now() }),
      code: textOf(args.data.code) || stored?.code || codeFor('ZJ', qualityChecks.next),
      remark: textOf(args.data.remark),
      filelist: files.map(({ name, url, size }, at) => ({ id: at + 1, name, url, size })),
    })
    lines.forEach((line, at) =>
      qualityCheckProducts.save({
        id: storedResult(line)?.id,
        qualitycheckid: check.id,
        deliverynoticeproductid: line.id,
        state: sent[at].state as 0 | 1,
        remark: textOf(sent[at].remark),
      }),
    )
    // Runs after the results are saved: requests for goods that are now inspected go, and so does
    // the news of a failure that was corrected to passed.
    dismissOutdated(lines)
    const failed = lines.filter((_, at) => !sent[at].state)
    readIn('zh', () => notifyBuyers(failed, call))
    // A set, so that several lines of one sales order get one copy of a report. Two new shared
    // files for goods of orders 5 and 8 make four notes; goods without an order make none.
    const orders = new Set(lines.map((line) => arrivalRow(line).offer_id))
    // A file with an id was saved before. Skipping it keeps a correction from copying the same
    // report again.
    const shared = files.filter((file) => !file.id && file.share2order)
    const notes = shared.flatMap(({ name, url, size }) =>
      [...orders].flatMap((id) => (id ? addOfferNote(id, '质检报告', { name, url, size }) : [])),
    )
    // Adds to the earlier ids instead of replacing them, because `deleteEmpty` finds the copies in
    // sales orders through this list.
    qualityChecks.save({ id: check.id, noteids: [...(check.noteids ?? []), ...notes.map(({ id }) => id)] })
    return done()
  },
  'purchase/delQualityCheck'(call) {
    needInspector(call)
    const lines = linesOf(call.args.productlist, 'deliverynoticeproductid')
    qualityCheckProducts.remove(lines.flatMap(resultsOf).map(({ id }) => id))
    dismissOutdated(lines)
    // Without their results, the goods that need an inspection wait again, so their inspectors are
    // asked anew. This comes before `deleteEmpty`, which then removes inspections without results.
    noticesOf(lines).forEach(tellInspectors)
    deleteEmpty()
    return done()
  },

  'purchase/AppointInspector'(call) {
    call.need('manageQuality')
    const inspectorid = Number(call.args.targetid)
    if (!worksAs(inspectorid, 'inspector')) refuse('请选择质检人')
    // All ids are resolved before the first line is saved, so an unknown one leaves every
    // appointment unchanged.
    const lines = idList(call.args.deliverynoticeproductidlist).map(
      (id) => deliveryNoticeProducts.get(id) ?? refuse('记录不存在或已被删除'),
    )
    for (const { id } of lines) deliveryNoticeProducts.save({ id, inspectorid, inspectorTime: now().slice(0, 16) })
    // Withdraws the requests from those asked before and sends them to the appointed inspector,
    // for lines that still wait.
    noticesOf(lines).forEach(tellInspectors)
    return done()
  },
})
