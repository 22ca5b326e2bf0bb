import { $http, $pyapi, currentUser, queryText } from '@/foundation'
import type { Page, UploadResult } from '@/foundation/kit'
import type {
  Company,
  CompanyColset,
  CompanyContact,
  CompanyDynamic,
  CompanyLabel,
  CompanyQuery,
  CompanyRow,
  CompanyWithContacts,
  CustomerFormLists,
  SaveAnswer,
  DynamicDigest,
  DynamicNote,
  DynamicQuery,
  SearchCollect,
  LeadQuery,
  PoolCustomer,
  PoolLogEntry,
  PoolSettings,
  StoredLead,
  UnfamiliarContact,
} from './customers.types'

/** A page of the customers that the user may see; with `isOpen`, of those in the public pool. */
export const getCompanyList = (query: CompanyQuery) => $http.ask<Page<CompanyRow>>('company/getCompanyList', query)
export const getCompany = (id: number) => $http.get<Company>(`company/getCompany?id=${id}`)
/** A customer with his contacts, as the detail and the form show him. */
export const getCompanyAndContactList = (id: number) =>
  $http.get<CompanyWithContacts>(`company/getCompanyAndContactList?id=${id}`)

/** `ids`: one customer, or several joined by ",". */
export const followCompany = (ids: number | string) => $http.post('company/fouceCompanys', { ids: String(ids) })
export const unfollowCompany = (company: CompanyRow) =>
  $http.post<{ fouceids: string }>('company/unfouceCompany', company)

export const getShareDetail = (id: number) =>
  $http.getList<{ id: number; cname: string }>(`company/getShareDetail?id=${id}`)
export const updateShare = (companyid: number, userids: number[]) =>
  $http.post('company/updateShare', { companyid, userids: userids.join(',') })

export const getColset = () => $http.get<CompanyColset>('setting/getCompanyColset')
export const updateColset = (colset: CompanyColset) => $http.post('setting/updateCompanyColSet', colset)

export const getSearchCollects = () => $http.getList<SearchCollect>('user/getCompanySearchCollects')

export const getLabels = () => $http.getList<CompanyLabel>('CompanyLabel/gets')

/** `code` 2: the user may open the customer; 1: `msg` says why not. */
export const maySeeCompany = (id: number) => $http.get<{ code: number; msg: string }>(`company/canSee?id=${id}`)

/** Claims a customer of the public pool for the current user. */
export const claimFromPool = (id: number) => $http.post('company/getCompanyFromOpensea', { id })

export const addAutoTask = (ids: string) => $http.post('CustomerDevelop/addCompanyAutoTask', { ids })

export type ContactRepeatQuery = { userid: number; email: string; company_id: number }
/** Warn (`state_code` 3) if another customer has this address already. */
export const checkContactEmail = (query: ContactRepeatQuery) =>
  $http.get('company/ContactEmailRepeat' + queryText(query))

export interface CompanyBody {
  company: Company
  contacts: CompanyContact[]
}

export const addSearchCollect = (name: string, querys: Partial<CompanyQuery>) =>
  $http.post('user/addCompanySearchCollect', { name, querys })
export const renameSearchCollect = (set: SearchCollect) => $http.post('user/updateCompanySearchCollectName', set)
export const deleteSearchCollect = (id: number) => $http.do(`user/delCompanySearchCollect?id=${id}`)
/** `newid`: the set that stands where the dragged one (`oldid`) was dropped. */
export const sortSearchCollect = (newid: number, oldid: number) =>
  $http.post('user/sortCompanySearchCollect', { newid, oldid })

export const getDynamicsDigest = (query: Pick<DynamicQuery, 'companyid' | 'showType' | 'year'>) =>
  $http.askList<DynamicDigest>('company/getDynamicsDigest', query)
/**
 * A customer's timeline, newest first. `type` tells what `data` is: 1 a follow-up (`Summary`), 2 a quotation, PI or
 * order (`OfferDynamic`), 3 a WhatsApp message (`WhatsappDynamic`). `dateTime`: "yyyy-MM-dd HH:mm:ss".
 */
export const getDynamics = (query: DynamicQuery) => $http.askList<CompanyDynamic>('company/getDynamics', query)
/** Stores a follow-up about a customer with its files. */
export const saveDynamic = (data: DynamicNote, attachmentlist: UploadResult[]) =>
  $http.post('company/addDynamic2', { data, attachmentlist })
export const deleteSummary = (id: number) => $http.delete(`company/summary?id=${id}`)
export const deleteSummaryFile = (id: number) => $http.delete(`company/summaryFile?id=${id}`)

/** The options of the customer form. */
export const getFormLists = () => $http.get<CustomerFormLists>('company/beforeCompanyDetailInit')
/** Stores a customer with his contacts. */
export const saveCompany = (body: CompanyBody) => $http.post<SaveAnswer>('company/addCompanyandContacts', body)
/** Stores a new customer in the public pool. The answer is a text for the user. */
export const saveToPool = (body: CompanyBody) => $http.post<string>('company/addOpenSeaAndContacts', body)
/**
 * `code`: 1 the name is free, 2 a colleague has the customer, 3 he is in the public pool, 4 another name is alike, 5 he
 * is the user's own.
 */
export const checkCompanyName = (name: string) =>
  $http.get<{ code: number; msg: string; company?: Company }>('company/checkCompanyName' + queryText({ name }))
/** Names of stored customers that match what the user is typing. */
export const matchCompanyName = (name: string) =>
  $http.getList<string>('company/matchCompanyName' + queryText({ name }))
/** Warn (`state_code` 3) if another customer has this website already. */
export const checkCompanyDomain = (url: string) => $http.ask('company/checkCompanyDomain', { url })
/** Warn (`state_code` 3) if another customer has this number already. */
export const checkContactPhone = (phone: string) => $http.ask('company/ContactPhoneRepeat', { phone })
export const setContactToTop = (id: number) => $http.do(`company/setContactToTop?id=${id}`)
export const validateEmail = (email: string) =>
  $http.get<{ status: string; reason: string }>('emailTemplate/validEmail' + queryText({ email }))
export const addEmailValidTask = (id: number) => $http.post('CustomerDevelop/addCompanyEmailValidTask', { ids: id })

export const addLabel = (label: Omit<CompanyLabel, 'id'>) => $http.post<CompanyLabel>('CompanyLabel/add', label)
export const editLabel = (label: CompanyLabel) => $http.post<CompanyLabel>('CompanyLabel/edit', label)
export const deleteLabel = (label: CompanyLabel) => $http.post('CompanyLabel/del', label)

/** Asks the mail service to look at a new customer's mails. */
export const startMailSummary = (id: number) => $pyapi.get(`get_first_mail_summary?id=${id}`)

/** Makes follow-ups of the mails with a customer that have none yet; answers their number. */
export const summariseMails = (company_id: number | undefined, user_id: number) =>
  $pyapi.ask<number>('get_company_related_email', { company_id, user_id })
/** Finds the mail of a follow-up, whose `uniqueValue` stands in the address, too; no data if the user doesn't have it. */
export function findMail(uniqueValue = '') {
  const { organization_id: orgid, id: userid } = currentUser()
  return $pyapi.get<{ id: number }>(`match_mail_title${queryText({ orgid, userid })}&${uniqueValue}`)
}

/** A letter that the service has sent for a user. */
export const getDevletterDetail = (id: string) =>
  $http.get<{ subject: string; content: string }>('emailTemplate/getDevletterDetail' + queryText({ id }))

export const getPoolSettings = () => $http.get<PoolSettings>('config/getcustomerconfig')
export const getPoolCustomer = (id: number) => $http.ask<PoolCustomer>('company/getOpenseaDetail', { id })
/** The former owners of a customer, and when he came into the pool and out of it. */
export const getPoolLog = (id: number) => $http.askList<PoolLogEntry>('company/getOpensealog', { id })
/** The answer is a text for the user. */
export const claimManyFromPool = (ids: number[]) =>
  $http.post<string>('company/getCompanysFromOpenseas', { ids: ids.join(',') })
export const deleteCompany = (id: number) => $http.do(`company/DelCompany2?id=${id}`)

export const getLeads = (query: Partial<LeadQuery>) => $http.ask<Page<StoredLead>>('unfamiliar/getlist', query)
/** The answer has no data if the lead was deleted. */
export const getLead = (id: number) => $http.get<StoredLead | undefined>(`Unfamiliar/getDetail?id=${id}`)
export const getLeadLabels = () => $http.getList<string>('Unfamiliar/getLabelList')
export const saveLead = (lead: UnfamiliarContact) => $http.post<StoredLead>('Unfamiliar/add', lead)
/** The answer is how many were added. */
export const addLeads = (contacts: UnfamiliarContact[]) => $http.post<number>('Unfamiliar/addList', { contacts })
export const deleteLeads = (ids: number[]) => $http.post('Unfamiliar/delUnfamiliars', { ids: ids.join(',') })
/** `col`: the Chinese name of the column. */
export const changeLeads = (ids: number[], col: string, value: string) =>
  $http.post('unfamiliar/batchUpdateInfo', { ids: ids.join(','), col, value })
/** The answer is a text for the user. */
export const transferLeads = (ids: number[], receiveuserid: number) =>
  $http.post<string>('unfamiliar/transferCompanys', { ids: ids.join(','), receiveuserid })
export const mineLeads = (ids: number[]) => $http.post('Unfamiliar/addUnfamiliarCustomerTask', { ids: ids.join(',') })
export const validateLeads = (ids: number[]) =>
  $http.post('CustomerDevelop/addUnfamiliarEmailValidTask', { ids: ids.join(',') })
