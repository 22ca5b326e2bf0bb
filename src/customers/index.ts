import { useRootStore } from '@/foundation'
import { lazy, lazyDialog, type Counted } from '@/foundation/kit'
import type { CompanyQuery } from './customers.types'

/** Types, calls and components for other areas. */
export type {
  Company,
  CompanyContact,
  CompanyRow,
  CompanyWithContacts,
  Effect,
  KnownCustomer,
  LeadQuery,
  NewCustomer,
  StoredLead,
  UnfamiliarContact,
} from './customers.types'
export {
  addLeads,
  getCompany,
  getCompanyAndContactList,
  getLabels,
  getLead,
  getLeads,
  maySeeCompany,
  saveLead,
  validateEmail,
} from './customers.api'
export { getConsignees, type Consignee } from './detail/addresses/consignees.api'
export { default as OwnershipTags } from './ownership/OwnershipTags.vue'
export { fromChatPartner, fromSender, withSender } from './form/prepared'

/** Creates a customer: `v-model`, `start`; emits `added` with the stored record and the `start` that was used. */
export const NewCustomerDialog = lazyDialog(() => import('./form/NewCustomerDialog.vue'))
/** Lets the user choose a customer: `v-model`, `own` for his own only; emits `pick`. */
export const CustomerPicker = lazyDialog(() => import('./picker/CustomerPicker.vue'))
/** Creates a lead, or edits the given one (`lead`); emits `saved` with the stored record. */
export const LeadForm = lazy(() => import('./leads/LeadForm.vue'))
/** Edits a stored lead (`lead`) in a dialog; emits `saved`, `closed`. */
export const LeadDialog = lazyDialog(() => import('./leads/LeadDialog.vue'))
/** "原文": opens the mail or the letter that a follow-up (`of`) is about. */
export const FollowUpSource = lazy(() => import('./FollowUpSource.vue'))
/** Edits a `LeadQuery` in place (`query`); emits `search`. */
export const LeadFilter = lazy(() => import('./leads/LeadFilter.vue'))

export const openCustomer = (id: number, name?: string) =>
  useRootStore().newTabEvent({ name: '客户详情', route: 'companydetail', query: { id, name } })

/** Opens the customer list with these conditions. */
export const openCustomerList = (
  query: Partial<CompanyQuery> & Counted & { cmd?: string; from?: string },
  name = '联系客户',
) => useRootStore().newTabEvent({ name, route: 'customerlist', query: { ...query } })
