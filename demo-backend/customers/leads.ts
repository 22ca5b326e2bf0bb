import type { UnfamiliarContact } from '../../src/customers/customers.types'
import { isEmail } from '../../src/foundation/util/texts'
import { actions, data, done, refuse, type Call } from '../actions'
import { now } from '../time'
import { isAdmin } from './access'
import { leads, type Lead } from './records'

const fields = [
  'company_name, web, email, effect, contact_person, phone, position, label, engine, source_type, country, product',
  'back_email, unsubscribe, linkedin, facebook, whatsapp, instagram, star, remark',
].flatMap((line) => line.split(', ')) as (keyof UnfamiliarContact)[]

function checked(record: UnfamiliarContact): UnfamiliarContact {
  const lead = Object.fromEntries(
    fields.filter((field) => field in record).map((field) => [field, record[field] ?? '']),
  )
  if (!lead.company_name && !lead.email && !lead.web) refuse('公司名，邮箱，网址至少存在一个才能保存成陌生客户')
  if (lead.email && !isEmail(String(lead.email))) refuse('邮箱格式输入不正确')
  return lead
}

const ownLeads = ({ user }: Call) => leads.filter(({ user_id }) => isAdmin(user) || user_id === user.id)
const ownLead = (call: Call, id: unknown): Lead =>
  ownLeads(call).find((lead) => lead.id === Number(id)) ?? refuse('陌生客户不存在或已被删除')

const add = ({ user }: Call, record: UnfamiliarContact) =>
  leads.add({ ...checked(record), user_id: user.id, gmt_create: now(), last_sendmail: '' })

actions({
  'Unfamiliar/add'(call) {
    const { id } = call.args
    return data(
      id ? leads.save({ ...checked({ ...ownLead(call, id), ...call.args }), id: Number(id) }) : add(call, call.args),
    )
  },

  /** Records that can't be kept are left out of the count. */
  'Unfamiliar/addList'(call) {
    const list: UnfamiliarContact[] = call.args.contacts ?? []
    const usable = list.filter(
      ({ company_name, email, web }) => (company_name || email || web) && (!email || isEmail(email)),
    )
    return data(usable.map((record) => add(call, record)).length)
  },

  'Unfamiliar/getDetail': (call) => data(ownLead(call, call.id)),

  /** One record by its id, or all of a company by its name. */
  'Unfamiliar/delUnfamiliarContact'(call) {
    const { id, name } = call.args
    const gone = ownLeads(call).filter((lead) => (id ? lead.id === Number(id) : !!name && lead.company_name === name))
    leads.remove(gone.map((lead) => lead.id))
    return done()
  },
})
