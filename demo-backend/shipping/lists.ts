import { actions, data, refuse, type Call } from '../actions'
import { paged, seenBy } from '../flow/lists/conditions'
import { listDispatched, listWaybills } from '../flow/lists/waybills'
import { waybillNotes, waybills, type StoredWaybill } from '../flow/records'
import { userName } from '../people'

/** A shipment that the caller may look at. */
export function seenWaybill({ user }: Call, id: unknown): StoredWaybill {
  const waybill = waybills.get(id) ?? refuse('出运单不存在或已被删除')
  const { mers, user_id, offerUserid } = waybill
  if (!seenBy(user)(mers, user_id, offerUserid)) refuse('此单据属于{}，您没有权限查看', userName(offerUserid))
  return waybill
}

actions({
  'waybill/getWaybillList': (call) => paged(listWaybills(call.args, call), call.args),
  'dispatch/getDispatchProductList': (call) => paged(listDispatched(call.args, call), call.args),

  'waybill/getCommentList'(call) {
    const { id } = seenWaybill(call, call.args.id)
    const own = waybillNotes.by('waybillInfoid', id).filter(({ file }) => !call.args.hasfile || file)
    return data(own.reverse())
  },
})
