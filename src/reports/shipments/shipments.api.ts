import { $http, queryText } from '@/foundation'

/**
 * The goods loaded and dispatched by a department or a person, and the money received for them. Some field names are
 * misspelled in the interface.
 */
export interface ShipmentNode {
  rowKey: string
  name: string
  type: string
  typeid: number
  waybillCount: number
  /** All amounts are in the base currency. */
  waybillMoney: number
  dispatchMoney: number
  reveiveMoney: number
  reveiveCount: number
  children?: ShipmentNode[]
}

export type ShipmentMonth = Pick<
  ShipmentNode,
  'name' | 'waybillCount' | 'waybillMoney' | 'dispatchMoney' | 'reveiveMoney' | 'reveiveCount'
>

/** A department or person with the amounts of twelve months, January first. */
export interface GroupMonths {
  name: string
  children: { name: string; waybillMoney: number }[]
}

export interface ShipmentTarget {
  id: number
  name: string
  /** In the base currency. */
  saleTarget: number
  /** Shipped, in the base currency. */
  waybillMoney: number
  waybillCount: number
}

export interface CountryShipments {
  /** The country's id. */
  id: number
  countryName: string
  money: number
  count: number
}

export const getShipmentTree = ([start, end]: string[]) =>
  $http.get<ShipmentNode>('data/getWaybillData' + queryText({ start, end }))
/**
 * Twelve entries, January first. `source`: of everybody whom the user leads ("departent"), or only his own ("user").
 */
export const getShipmentMonths = (year: number, source: 'departent' | 'user') =>
  $http.getList<ShipmentMonth>('report/getWaybillReveiveDatabyYear' + queryText({ year, source }))
export const getGroupMonths = (year: number) =>
  $http.getList<GroupMonths>('report/getDepartmentWaybillDatabyYear' + queryText({ year }))
/** The results of the departments right below the user's. */
export function getShipmentTargets(year: number, month: string) {
  const period = {
    year,
    /** 1 to 12, or "全年". */
    month,
  }
  return $http.getList<ShipmentTarget>('report/getChuyuneWanchenglv' + queryText(period))
}
export const getCountryShipments = ([start, end]: string[]) =>
  $http.getList<CountryShipments>('report/getWaybillCountryData' + queryText({ start, end }))
