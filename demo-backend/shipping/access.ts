import { refuse, type Call } from '../actions'
import { seenBy } from '../flow/lists/conditions'
import { waybillProducts, waybills, type StoredWaybill, type StoredWaybillLine } from '../flow/records'
import { keepsStock, userName } from '../people'

/** A shipment that the caller may look at. */
export function seenWaybill({ user }: Pick<Call, 'user'>, id: unknown): StoredWaybill {
  const waybill = waybills.get(id) ?? refuse('出运单不存在或已被删除')
  const { mers, user_id, offerUserid } = waybill
  if (!seenBy(user)(mers, user_id, offerUserid)) refuse('此单据属于{}，您没有权限查看', userName(offerUserid))
  return waybill
}

/** Of such a shipment a line, or of any for whoever keeps the stock. */
export function seenWaybillLine(call: Pick<Call, 'user'>, id: unknown): StoredWaybillLine {
  const line = waybillProducts.get(id) ?? refuse('出运单不存在或已被删除')
  if (!keepsStock(call.user)) seenWaybill(call, line.waybillid)
  return line
}
