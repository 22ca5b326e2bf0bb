/*
 * Handlers that list, save and delete the delivery addresses of a customer. Reading needs a
 * visible customer or a shipment of his that the user works on; saving and deleting go through
 * `editableCompany`.
 */
import dayjs from 'dayjs'
import { actions, data, done, refuse } from '../actions'
import { worksOnWaybill } from '../flow/access'
import { waybills } from '../flow/records'
import { trimmed } from '../texts'
import { editableCompany, visibleCompany } from './access'
import { consignees } from './records'

actions({
  /** Users who work on a shipment need the addresses for its customs documents, even if they may not see the customer. */
  'CompanyConsignee/getList'(call) {
    const shipped = waybills.by('companyid', Number(call.args.companyid)).some(worksOnWaybill(call.user))
    const id = shipped ? Number(call.args.companyid) : visibleCompany(call, call.args.companyid).id
    return data(consignees.filter(({ companyid }) => companyid === id))
  },

  'CompanyConsignee/add'(call) {
    const { id, consignee, address, contacts, phone } = call.args
    // For a stored address its own customer decides, and the `companyid` of the request is
    // ignored. So the right to edit is checked for the customer who has the address now.
    const companyid = editableCompany(call, id ? consignees.get(id)?.companyid : call.args.companyid).id
    if (!consignee) refuse('请输入收货人')
    if (!address) refuse('请输入收货地址')
    const fields = { companyid, consignee, address, contacts: trimmed(contacts), phone: trimmed(phone) }
    return data(consignees.save({ ...fields, id, updateTime: dayjs().unix() }))
  },

  'CompanyConsignee/del'(call) {
    const { id, companyid } = consignees.get(call.id) ?? refuse('收货地址不存在或已被删除')
    editableCompany(call, companyid)
    consignees.remove(id)
    return done()
  },
})
