/*
 * Serves the list, deletion and saving of tax rebates for the 'account' right. A rebate row holds
 * only its own fields; its shipments hang on it through rebateWaybills links, from which the list
 * works out the total on each request. Saving checks everything first and then replaces all links
 * of the rebate.
 */
import type { RebateRow } from '../../src/finance/finance.types'
import { rebateStates } from '../../src/foundation/util/stateCodes'
import { actions, done, refuse } from '../actions'
import { sumOf } from '../flow/amounts'
import { parseForm } from '../flow/forms'
import { among, holds, paged, within } from '../lists'
import { rebates, rebateWaybills, waybills } from '../flow/records'
import { waybillFigures, waybillRow } from '../flow/shipments'
import { userName } from '../people'
import { now } from '../time'

const rebateForm = { rebateno: '', rebateDate: '', remark: '', status: null as 0 | 1 | null, imgUrl: '' }

/** Newest first. */
const listRebates = (): RebateRow[] =>
  rebates.rows
    .map((rebate) => {
      const own = rebateWaybills.by('rebateid', rebate.id).map(({ waybillid }) => waybillRow(waybills.get(waybillid)!))
      const money = sumOf(own, ({ preRebateMoney }) => preRebateMoney)
      return { ...rebate, userName: userName(rebate.user_id), money, waybillList: own }
    })
    .sort((one, other) => other.createTime.localeCompare(one.createTime) || other.id - one.id)

actions({
  'rebateTax/getPageList'({ args, need }) {
    need('account')
    // A rebate whose status is null is found under the waiting state. The shipment code is tested
    // only if one was given, so rebates without shipments stay in an unfiltered list.
    const rows = listRebates().filter(
      (row) =>
        holds(args.keyword, row.rebateno, row.remark) &&
        among(args.money, row.money) &&
        (!args.waybillCode || row.waybillList.some(({ waybillCode }) => holds(args.waybillCode, waybillCode))) &&
        among(args.status, row.status ?? rebateStates.waits) &&
        within(args.datestart, args.dateend, row.rebateDate),
    )
    return paged(rows, args)
  },
  'rebateTax/del'({ id, need }) {
    need('account')
    // Without its links, a shipment is free for another rebate.
    rebateWaybills.remove(rebateWaybills.by('rebateid', id).map((row) => row.id))
    rebates.remove(id)
    return done()
  },
  /** Stores a rebate with its shipments, which have no other one. */
  'rebateTax/add2'({ args, need, user }) {
    need('account')
    const { rebate, rebatewaybills = [] } = args
    // A missing or non-numeric id becomes 0, which means a new rebate.
    const id = Number(rebate.id) || 0
    if (id && !rebates.get(id)) refuse('退税不存在或已被删除')
    const ids: number[] = rebatewaybills.map(({ waybillid }: { waybillid: number }) => Number(waybillid))
    for (const waybillid of ids) {
      const { waybillCode } = waybills.get(waybillid) ?? refuse('出运单不存在或已被删除')
      // Links of the rebate being edited don't count. For a new one, id is 0, so a link to any
      // stored rebate blocks the shipment.
      const taken = rebateWaybills.by('waybillid', waybillid).some(({ rebateid }) => rebateid !== id)
      if (taken) refuse('出运单{}已有退税', waybillCode)
    }
    const form = parseForm(rebateForm, rebate)
    // The refunded amount stays, even if the cost of the goods is corrected later.
    const shipments = ids.map((waybillid) => {
      // Must run before the old links are removed below: they hold the amount of a rebate that was
      // already paid.
      const { preRebateMoney } = waybillFigures(waybills.get(waybillid)!)
      return { waybillid, money: form.status === rebateStates.paid ? preRebateMoney : undefined }
    })
    // An edit leaves the creator and creation time as they were.
    const saved = id ? rebates.save({ ...form, id }) : rebates.add({ ...form, user_id: user.id, createTime: now() })
    // The sent list replaces the old one, so an empty list releases all shipments.
    rebateWaybills.remove(rebateWaybills.by('rebateid', saved.id).map((row) => row.id))
    for (const shipment of shipments) rebateWaybills.add({ ...shipment, rebateid: saved.id })
    return done()
  },
})
