import { $http } from '@/foundation'

/** A customer with one of its contacts. */
export interface Duplicate {
  company_name: string
  companyCode: string
  country_cname: string
  company_phone: string
  url: string
  name: string
  email: string
  phone: string
  userName: string
  last_contact: string
  gmt_create: string
}

/** `type`: the Chinese name of what is compared. */
export const findDuplicates = (keyword: string, type: string) =>
  $http.askList<Duplicate>('company/duplicateCustomer', { keyword, type })
