import { actions, data, done, refuse } from '../actions'
import { usableStock } from '../flow/goods'
import { stockLocks, warebatches } from '../flow/records'
import { locked } from '../flow/sums'
import { userName } from '../people'
import type { User } from '../seed/organisation'
import { now } from '../time'
import { seenWaybillLine } from './access'

/** Gives back what is still held for a shipment line. */
export function releaseLocks(waybillProductid: number, user: Pick<User, 'id'>) {
  const own = stockLocks.by('waybillProductid', waybillProductid)
  for (const warebatchid of new Set(own.map((lock) => lock.warebatchid))) {
    const count = locked(own.filter((lock) => lock.warebatchid === warebatchid))
    if (count > 0)
      stockLocks.add({ waybillProductid, warebatchid, type: '解除锁定', count, user_id: user.id, createTime: now() })
  }
}

actions({
  /** Newest first. */
  'waybill/getLockedInfo': (call) =>
    data(
      stockLocks
        .by('waybillProductid', seenWaybillLine(call, call.id).id)
        .map(({ warebatchid, count, type, user_id, createTime }) => ({
          batch: warebatches.get(warebatchid)?.batch ?? '',
          ...{ count, type, userName: userName(user_id), createTime },
        }))
        .reverse(),
    ),
  'waybill/lockBatch'(call) {
    const line = seenWaybillLine(call, call.id)
    const wanted = ((call.args.locaklist ?? []) as { id: number; bindCount: unknown }[]).map(({ id, bindCount }) => {
      const batch = warebatches.get(id) ?? refuse('参数错误')
      const count = Number(bindCount)
      if (!(count > 0)) refuse('数量必须大于0')
      if (batch.productid !== line.product_id) refuse('参数错误')
      if (count > usableStock(batch.id)) refuse('{}：批次{}的可用库存不足', line.productCname, batch.batch)
      return { warebatchid: batch.id, count }
    })
    const about = { waybillProductid: line.id, type: '锁定' as const, user_id: call.user.id, createTime: now() }
    for (const lock of wanted) stockLocks.add({ ...lock, ...about })
    return data({ lockCount: locked(stockLocks.by('waybillProductid', line.id)) })
  },
  'waybill/unlockBatch'(call) {
    releaseLocks(seenWaybillLine(call, call.id).id, call.user)
    return done()
  },
})
