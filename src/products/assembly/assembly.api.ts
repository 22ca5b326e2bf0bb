import { $http, queryText } from '@/foundation'
import type { AssemblyOrder, AssemblyPreview, AssemblyRequest, PossibleKit } from '../products.types'

export const getPossibleKits = () => $http.getList<PossibleKit>('ware/combinationProducts')
export const previewAssembly = (product_id: number) =>
  $http.get<AssemblyPreview>('ware/combProductPreview' + queryText({ product_id }))
export const assemble = (request: AssemblyRequest) => $http.post('ware/combineProduct', request)
/** Nothing for a batch that wasn't assembled. */
export const getAssemblyOrder = (warebatchId: number) =>
  $http.get<AssemblyOrder | null>('ware/assemblyDetail' + queryText({ warebatchId }))
