import { $http, currentUser, queryText } from '@/foundation'
import { cloneWithNulls } from '@/foundation/util'
import { orEmpty } from '../orEmpty'

/** A number as the user typed it, or none. */
type Typed = number | string | null

export interface CustomerLevel {
  id?: number
  name: string
  desc: string
  /** The number of customers of this level that a person may have. */
  maxAdd: Typed
  /** Days without contact until a reminder. */
  contact2Remind: Typed
  /** Days since the last order after which a customer with orders drops into the public pool. */
  oao: Typed
  /** Days since the last contact after which a customer with orders drops into the public pool. */
  oac: Typed
  /** Days without an order after which a customer without orders drops into the public pool. */
  uao: Typed
  /** Days since the last contact after which a customer without orders drops into the public pool. */
  uac: Typed
}

export const getLevels = () => $http.getList<CustomerLevel>('setting/getCompanyLevelSetList')
/** With an id it changes that level. */
export const saveLevel = (level: CustomerLevel) => $http.post<CustomerLevel>('setting/addCompanyLevel', level)
export const deleteLevel = (id: number) => $http.delete(`setting/delCompanyLevel?id=${id}`)

/** A person's number of customers and the limit. The row has further fields, which are sent back unchanged. */
export interface HoldingLimit {
  cname: string
  companyCount: number
  maxCompany: Typed
}

export const getHoldingLimits = () => $http.getList<HoldingLimit>('setting/getMaxCompanyList')
export const saveHoldingLimit = (line: HoldingLimit) => $http.post('setting/updateMaxCompany', cloneWithNulls(line))

/** Which data of pool customers everybody sees, and when the customers drop into the pool above. */
export interface PoolRules {
  id: number
  showtab: 0 | 1
  showphone: 0 | 1
  showcontact: 0 | 1
  is_autofullsup: 0 | 1
  /** The days without a claim until a customer drops; empty: 30. */
  autofullsupday: Typed
}

export const getPoolRules = async () => orEmpty(await $http.get<PoolRules | null>('setting/getCompanySet'))
const switches = {
  showtab: (on: 0 | 1) => $http.post('config/showAlltab', { showalltab: on }),
  showphone: (on: 0 | 1) => $http.post('config/showCompanyPhone', { showphone: on }),
  showcontact: (on: 0 | 1) => $http.post('config/showContact', { showcontact: on }),
}
export type PoolSwitch = keyof typeof switches
export const savePoolSwitch = (name: PoolSwitch, on: 0 | 1) => switches[name](on)
export const saveDropRule = ({ id, is_autofullsup, autofullsupday }: PoolRules) =>
  $http.post('config/updateautofullsup', { id, is_autofullsup, autofullsupday })

/** Mailboxes with a public suffix belong to different companies. Several suffixes are joined by commas. */
export interface PublicSuffixes {
  id: number
  email_suffix?: string | null
}

export const getDefaultSuffixes = () => $http.getList<string>('config/getCommonEmailSuffix')
export const getPublicSuffixes = () =>
  $http.get<PublicSuffixes>('config/getcustomerconfig' + queryText({ organization_id: currentUser()?.organization_id }))
/** Both calls send one suffix, and answer all that there are now. */
export const addSuffix = (id: number, email_suffix: string) =>
  $http.post<PublicSuffixes>('config/updateEmailSuffix', { id, email_suffix })
export const deleteSuffix = (id: number, email_suffix: string) =>
  $http.post<PublicSuffixes>('config/delEmailSuffix', { id, email_suffix })

export interface DictionaryEntry {
  id?: number
  /** 1 industry, 2 progress, 3 customer type, 4 source. */
  type: 1 | 2 | 3 | 4
  name: string
  /** 0: the organisation's own; the others come with the system and stay as they are. */
  isforbid?: number
}

const dictionaries = {
  1: 'setting/getIndustry',
  2: 'setting/getCompanyProgress',
  3: 'setting/getCompanyType',
  4: 'setting/getCompanySource',
} as const
export const getDictionary = (type: DictionaryEntry['type']) => $http.getList<DictionaryEntry>(dictionaries[type])
/** With an id it renames that entry. */
export const saveEntry = ({ id, type, name }: DictionaryEntry) =>
  $http.post<DictionaryEntry>('setting/addCompanyDict', { id, type, name })
export const deleteEntry = (id: number) => $http.do(`setting/delCompanyDict?id=${id}`)
export const sortEntries = (idList: number[]) => $http.post('setting/updateCompanySort', { idList })

/** A size of customers, by the value of their shipments in the past year; both limits are inclusive. */
export interface CustomerScale {
  id?: number
  name: string
  minMoney: Typed
  maxMoney: Typed
}

export const getScales = () => $http.getList<CustomerScale>('setting/getCompanyScaleList')
export const saveScale = (scale: CustomerScale) => $http.post<CustomerScale>('setting/addCompanyScale', scale)
export const deleteScale = (id: number) => $http.do(`setting/delCompanyScale?id=${id}`)

export interface RegionCountry {
  id: number
  country_id: number
  /** In Chinese. */
  all_name: string
  country_ename: string
}

/** A sales region; every country belongs to one. */
export interface Region {
  id: number
  cname: string
  areaCountryList?: RegionCountry[] | null
}

export const getRegionCountries = () => $http.getList<Region>('setting/getAreaCountryList')
/** With an id it renames that region. */
export const saveRegion = (region: Partial<Region>) => $http.post<Region>('setting/addArea', region)
export const deleteRegion = (region: Region) => $http.post('setting/delArea', region)
export const moveCountry = (country_id: number, oldarea_id: number, newarea_id: number) =>
  $http.post('setting/updateAreaCountry', { country_id, oldarea_id, newarea_id })
