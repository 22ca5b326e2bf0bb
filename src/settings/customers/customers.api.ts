import { $http } from '@/foundation'

/** A number as the user typed it, or none. */
type Typed = number | string | null

export interface CustomerLevel {
  id?: number
  name: string
  desc: string
  /** How many customers of this level somebody may have. */
  maxAdd: Typed
  /** Days without contact until a reminder. */
  contact2Remind: Typed
  /**
   * Days until a customer drops into the public pool: customers with orders (o) and without (u), counted from their last
   * order (ao) or contact (ac).
   */
  oao: Typed
  oac: Typed
  uao: Typed
  uac: Typed
}

export const getLevels = () => $http.get<CustomerLevel[]>('setting/getCompanyLevelSetList')
/** With an id it changes that level. */
export const saveLevel = (level: CustomerLevel) => $http.post<CustomerLevel>('setting/addCompanyLevel', level)
export const deleteLevel = (id: number) => $http.delete(`setting/delCompanyLevel?id=${id}`)
