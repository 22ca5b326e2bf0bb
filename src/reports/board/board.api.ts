import { $http, type Answer } from '@/foundation'
import { readJson } from '@/foundation/util'
import type { ChartCard } from './cards'

/** The cards of the user's board; none if he has no board yet. */
export async function getCards(): Promise<Answer<ChartCard[]>> {
  const { data, ...reply } = await $http.get<{ content: string } | null>('user/getChartLayout')
  return { ...reply, data: reply.ok ? (readJson(data?.content) ?? []) : undefined }
}

export const saveCards = (cards: ChartCard[]) => $http.post('user/saveChartLayout', { content: JSON.stringify(cards) })

export const getBoardLink = () => $http.get<string | null>('user/getViewableChartUrl')
/** Makes a new link; the previous one stops working. */
export const renewBoardLink = () => $http.do<string>('user/createViewableChartUrl')
