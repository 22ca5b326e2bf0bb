import { actions, done, refuse } from '../actions'
import { formOf } from '../flow/forms'
import { rebates, rebateWaybills, waybills } from '../flow/records'
import { now } from '../time'

const rebateForm = { rebateno: '', rebateDate: '', remark: '', status: null as 0 | 1 | null, imgUrl: '' }

actions({
  /** Takes shipments without a rebate, or its own. */
  'rebateTax/add2'({ args, need, user }) {
    need(604)
    const { rebate, rebatewaybills = [] } = args
    const id = Number(rebate.id) || 0
    if (id && !rebates.get(id)) refuse('退税不存在或已被删除')
    const ids: number[] = rebatewaybills.map(({ waybillid }: { waybillid: number }) => Number(waybillid))
    for (const waybillid of ids) {
      const { waybillCode } = waybills.get(waybillid) ?? refuse('出运单不存在或已被删除')
      const taken = rebateWaybills.by('waybillid', waybillid).some(({ rebateid }) => rebateid !== id)
      if (taken) refuse('出运单{}已有退税', waybillCode)
    }
    const form = formOf(rebateForm, rebate)
    const saved = id ? rebates.save({ ...form, id }) : rebates.add({ ...form, user_id: user.id, createTime: now() })
    rebateWaybills.remove(rebateWaybills.by('rebateid', saved.id).map((row) => row.id))
    for (const waybillid of ids) rebateWaybills.add({ rebateid: saved.id, waybillid })
    return done()
  },
})
