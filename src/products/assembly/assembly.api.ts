import { $http, queryText } from '@/foundation'
import type { AssemblyOrder, AssemblyPreview, AssemblyRequest, PossibleKit } from '../products.types'

export const getPossibleKits = () => $http.getList<PossibleKit>('ware/combinationProducts')
export async function previewAssembly(product_id: number) {
  const path = 'ware/combProductPreview' + queryText({ product_id })
  const reply = await $http.get<AssemblyPreview>(path)
  // `batches` is missing where a part is out of stock.
  for (const part of reply.data?.children ?? []) part.batches ??= []
  return reply
}
export const assemble = (request: AssemblyRequest) => $http.post('ware/combineProduct', request)
/** null for a batch that wasn't assembled. */
export const getAssemblyOrder = (warebatchId: number) =>
  $http.get<AssemblyOrder | null>('ware/assemblyDetail' + queryText({ warebatchId }))
