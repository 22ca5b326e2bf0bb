/*
 * Orders the mining and the email checks of customers and leads as background tasks. The kinds of
 * task are registered when the module loads; the handlers then only queue tasks with the data that
 * the work needs. The work itself runs later and reads contacts and leads anew by their ids, so a
 * refusal in it fails the task and not the request that ordered it.
 */
import { actions, done, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { editableCompany } from '../customers/access'
import { requestedLeads } from '../customers/leads'
import { contacts, contactsOf, leads } from '../customers/records'
import { validity } from '../customers/validity'
import { idList } from '../records'
import { mineForTask } from './mining'
import { taskKind } from './queue'
import { siteOf } from './sites'

// Tasks that are started in the lists of customers and leads.
const mineCustomer = taskKind('联系客户挖掘', ({ name }, user) => mineForTask(user, siteOf(String(name))))
const checkCustomer = taskKind('联系客户邮箱验证', ({ id }) => {
  const people = contactsOf(Number(id)).filter(({ email }) => email)
  if (!people.length) refuse('没有可以验证的邮箱')
  for (const contact of people) contacts.save({ id: contact.id, effect: validity(contact.email!).status })
})
const mineLead = taskKind('陌生客户挖掘', ({ web, keyword, country }, user) =>
  mineForTask(user, String(web || siteOf(String(keyword), String(country ?? '')))),
)
const checkLeads = taskKind('陌生客户邮箱验证', ({ ids }) => {
  // Leads that were deleted after the task was ordered are skipped.
  const chosen = idList(ids).flatMap((id) => leads.get(id) ?? [])
  if (!chosen.some(({ email }) => email)) refuse('没有可以验证的邮箱')
  for (const { id, email } of chosen) if (email) leads.save({ id, effect: validity(email).status })
})

/**
 * The whole list is built before the first task is ordered. If `editableCompany` throws for one
 * id, no task is queued for the others either.
 */
const editableCompanies = (call: Call) => idList(call.args.ids).map((id) => editableCompany(call, id))

actions({
  'CustomerDevelop/addCompanyAutoTask'(call) {
    for (const { name } of editableCompanies(call)) mineCustomer(call.user, { name })
    return done()
  },
  'CustomerDevelop/addCompanyEmailValidTask'(call) {
    for (const { id, name } of editableCompanies(call)) checkCustomer(call.user, { id, name })
    return done()
  },
  'Unfamiliar/addUnfamiliarCustomerTask'(call) {
    for (const { web, company_name: keyword, country: name } of requestedLeads(call)) {
      // A lead has its country by Chinese name, but `siteOf` needs the code. An unknown name gives
      // undefined, which the task turns into an empty code.
      const country = countries.find(({ countryCname }) => countryCname === name)?.code
      mineLead(call.user, { web, keyword, country })
    }
    return done()
  },
  'CustomerDevelop/addUnfamiliarEmailValidTask'(call) {
    const ids = requestedLeads(call).map(({ id }) => id)
    // All leads share one task, with their ids joined by commas. No task is ordered if there are
    // none.
    if (ids.length) checkLeads(call.user, { ids: ids.join() })
    return done()
  },
})
