/*
 * Requests for the purchase list: its export columns, inspection dates, buyers and the transfer of
 * orders. The service keeps the export settings under names that start with `purchase`, so reading
 * takes this prefix off and saving puts it back, while `id` keeps its name in both directions.
 * Changes to several orders send their ids as one text, joined by ",".
 */
import { $http, roleCodes } from '@/foundation'
import { getUsersWith, type ChosenColumns, type ExportSet } from '@/foundation/kit'

type PurchaseExportSet = { id: number } & {
  [Field in Exclude<keyof ExportSet, 'id'> as `purchase${Field}`]: ExportSet[Field]
}
export async function getExportSet() {
  const { data, ...reply } = await $http.get<PurchaseExportSet>('purchase/getExportset')
  // Without data in the reply, the set stays undefined and the rest of the reply still reaches the
  // caller.
  const set: ExportSet | undefined = data && {
    id: data.id,
    ExportCols: data.purchaseExportCols,
    AllExportCols: data.purchaseAllExportCols,
    ProductExportCols: data.purchaseProductExportCols,
    ProductAllExportCols: data.purchaseProductAllExportCols,
    ExportRepeat: data.purchaseExportRepeat,
  }
  return { ...reply, data: set }
}
/**
 * `ExportCols`, for example, is sent as `purchaseExportCols`.
 */
export const saveExportSet = ({ id, ...chosen }: ChosenColumns) =>
  $http.post('setting/updatePurchaseSet', {
    id,
    ...Object.fromEntries(Object.entries(chosen).map(([field, value]) => ['purchase' + field, value])),
  })

export const setInspected = (ids: number[], date: string) =>
  $http.post('purchase/updateActQualitytestDate', { date, ids: ids.join(',') })
/** `preQualitytestDateRemind`: the list highlights the date from so many days before. */
export const setExpectedInspection = (ids: number[], date: string, preQualitytestDateRemind: number) =>
  $http.post('purchase/updatePreQualitytestDate', { date, preQualitytestDateRemind, ids: ids.join(',') })

export const getBuyers = () => getUsersWith({ includeRoles: roleCodes.buyer, isSub: 0 })
/** Gives the orders to another creator. The answer is their number. */
export const transferPurchases = (ids: number[], activeuserid: number) =>
  $http.post<number>('purchase/transferCreateUsers', { targetids: ids.join(','), activeuserid })
