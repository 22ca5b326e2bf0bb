import dayjs from 'dayjs'
import type { Receipt } from '../../src/finance/finance.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { receiptFigures } from '../flow/cash'
import { formOf } from '../flow/forms'
import { paged } from '../flow/lists/conditions'
import { listReceipts } from '../flow/lists/finance'
import { claim, undoClaim } from '../flow/moves'
import { claims, collects, offers, waybills } from '../flow/records'
import { banks, currencyList } from '../flow/terms'

const receiptForm = {
  collectCode2: '',
  registrationDate: '',
  currencyEname: '',
  exchangeRate: 0,
  money: 0,
  payName: '',
  payAccount: '',
  receiveAccount: '',
  countryid: 0,
  countryName: '',
  payMethod: '',
  purpose: '',
  remark: '',
}

/** A new receipt; one that carries the number of an order or shipment belongs to it at once. */
function register(form: Omit<Receipt, 'id' | 'collectCode' | 'user_id'>, call: Call) {
  const collectCode = `SK${dayjs().format('YYMMDD')}${String(collects.next).padStart(4, '0')}`
  const receipt = collects.add({ ...form, collectCode, user_id: call.user.id })
  const number = form.collectCode2.trim()
  if (!number || form.money <= 0) return
  const order = offers.find((one) => one.type === 3 && [one.offer_number, one.offerCode2].includes(number))
  const waybill = waybills.find((one) => [one.waybillCode, one.waybillCode2].includes(number))
  const part = { money: form.money, serviceMoney: 0, remark: '' }
  const targets = [
    ...(order ? [{ ...part, type: 1 as const, targetid: order.id }] : []),
    ...(waybill ? [{ ...part, type: 3 as const, targetid: waybill.id }] : []),
  ]
  if (targets.length) claim(receipt.id, targets, call, true)
}

actions({
  'collect/beforeAdd': () =>
    data({
      banklist: banks.rows,
      paynamelist: [...new Set(collects.rows.map(({ payName }) => payName))].filter(Boolean),
      currencylist: currencyList(),
    }),
  'collect/getCollectList2': (call) => paged(listReceipts(call.args, call), call.args),
  'collect/addCollect'(call) {
    call.need(604)
    const { newreceive, filelist = [] } = call.args
    const form = { ...formOf(receiptForm, newreceive), filelist }
    if (!form.registrationDate || !form.currencyEname || !form.money || !(form.exchangeRate > 0)) refuse('参数错误')
    if (!newreceive.id) register(form, call)
    else collects.save({ ...form, id: collects.get(newreceive.id)?.id ?? refuse('收款不存在或已被删除') })
    return done()
  },
  'collect/delCollect'(call) {
    call.need(604)
    if (claims.by('collectid', call.id).length) refuse('收款已被认领，不能删除')
    collects.remove(call.id)
    return done()
  },

  /** Code 2 asks for a confirmation: an order or shipment would get more than its total. */
  'collect/receive'(call) {
    const { collectId, targetlist, isOverReceiveConfirmed } = call.args
    if (!targetlist?.length) refuse('请选择订单或出运')
    if (!claim(collectId, targetlist, call, isOverReceiveConfirmed === true)) return data({ code: 2 })
    const receipt = collects.get(collectId)!
    return data({ code: 1, data: { collect: { ...receipt, ...receiptFigures(receipt) } } })
  },
  'collect/cancelReceiveMoney'(call) {
    undoClaim(call.id, call)
    return done()
  },
})
