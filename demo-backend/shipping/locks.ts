/*
 * Locks batches of stock for shipment lines and releases them. The functions here add an entry for
 * each lock and each release instead of changing earlier ones, so the entries double as the
 * history that users see. What is locked now is worked out from the entries by lockedCount.
 * Releasing goes through unlockStock, which limits the amount to what is still locked for that
 * line and batch.
 */
import { toStandardUnits } from '../../src/foundation/util/decimals'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import { progressStates } from '../../src/foundation/util/stateCodes'
import { actions, data, done, refuse } from '../actions'
import { editableWaybillLine, visibleWaybillLine } from '../flow/access'
import { roundFloat } from '../flow/amounts'
import { lockedCount, waybillLineFigures } from '../flow/boughtAndSent'
import { usableStock } from '../flow/goods'
import { stockLocks, warebatches, type StoredWaybillLine } from '../flow/records'
import { userName } from '../people'
import type { User } from '../seed/organisation'
import { now } from '../time'

/** The quantity of a batch that is locked for a shipment line. */
export const lockedFor = (waybillProductid: number, warebatchid: number) =>
  lockedCount(stockLocks.by('waybillProductid', waybillProductid).filter((lock) => lock.warebatchid === warebatchid))

/**
 * Checks nothing itself: the caller has to make sure that the batch fits the product and has
 * enough usable stock, as lockBatch does.
 */
export const lockStock = (waybillProductid: number, warebatchid: number, count: number, user: Pick<User, 'id'>) =>
  stockLocks.add({ waybillProductid, warebatchid, count, type: '锁定', user_id: user.id, createTime: now() })

/** Unlocks up to `most` pieces of a batch, and returns how many. */
export function unlockStock(
  waybillProductid: number,
  warebatchid: number,
  most: number,
  user: Pick<User, 'id'>,
): number {
  // With 6 pieces locked, a request for 10 releases 6. If nothing is locked, no entry is written
  // and 0 is returned.
  const count = Math.min(most, lockedFor(waybillProductid, warebatchid))
  const about = { waybillProductid, warebatchid, user_id: user.id, createTime: now() }
  if (count > 0) stockLocks.add({ ...about, type: '解除锁定', count })
  return Math.max(0, count)
}

/** Unlocks the stock that a shipment line no longer needs, from the newest lock on. */
export function unlockSpareStock(line: StoredWaybillLine, user: Pick<User, 'id'>, needed = stillNeeded(line)) {
  const locks = stockLocks.by('waybillProductid', line.id)
  let spare = roundFloat(lockedCount(locks) - needed)
  // A set keeps the first place of each value, so a batch stands where its newest entry is:
  // entries for A, B, A give A, then B. With 6 spare and 4 locked in A, A gives up 4 and B the
  // other 2.
  for (const batch of new Set(locks.map(({ warebatchid }) => warebatchid).reverse())) {
    if (spare > 0) spare = roundFloat(spare - unlockStock(line.id, batch, spare, user))
  }
}
function stillNeeded(line: StoredWaybillLine) {
  const { dispatchState, dispatchCount } = waybillLineFigures(line)
  // A line whose state is fully dispatched needs nothing, whatever difference remains. Otherwise,
  // 10 ordered with 4 dispatched leaves 6, converted to standard units for comparison with the
  // locks.
  return dispatchState === progressStates.all ? 0 : toStandardUnits(line.count - dispatchCount, line.beishu)
}

actions({
  /** Locks and unlocks of a line, the newest first. */
  'waybill/getLockedInfo': (call) =>
    data(
      stockLocks
        .by('waybillProductid', visibleWaybillLine(call, call.id).id)
        .map(({ warebatchid, count, type, user_id, createTime }) => ({
          batch: warebatches.get(warebatchid)?.batch ?? '',
          count,
          type,
          userName: userName(user_id),
          createTime,
        }))
        .reverse(),
    ),
  'waybill/lockBatch'(call) {
    const line = editableWaybillLine(call, call.id)
    const wanted = ((call.args.locaklist ?? []) as { id: number; bindCount: unknown }[]).map(({ id, bindCount }) => {
      const batch = warebatches.get(id) ?? refuse('参数错误')
      const count = Number(bindCount)
      // Written as a negation so that NaN, from a missing or unreadable number, is refused too.
      if (!(count > 0)) refuse('数量必须大于0')
      if (batch.productid !== line.product_id) refuse('参数错误')
      if (count > usableStock(batch.id)) refuse('{}：批次{}的可用库存不足', nameWithCode(line), batch.batch)
      return { warebatchid: batch.id, count }
    })
    // Locks are written after the whole list has passed, so one bad batch leaves no partial
    // result.
    for (const { warebatchid, count } of wanted) lockStock(line.id, warebatchid, count, call.user)
    return data({ lockCount: lockedCount(stockLocks.by('waybillProductid', line.id)) })
  },
  'waybill/unlockBatch'(call) {
    // A need of 0 makes every lock spare, so the line gives up all its batches, even if goods
    // still wait for dispatch.
    unlockSpareStock(editableWaybillLine(call, call.id), call.user, 0)
    return done()
  },
})
