import type { PageQuery } from '@/foundation/kit'
import type { RecordPage } from './generator.api'
import type { Answer } from '@/foundation'

/** The service's pages in the form that lists read. */
export const pageFrom =
  <Row>(fetch: (page: number) => Promise<Answer<RecordPage<Row>>>) =>
  async ({ index }: PageQuery) => {
    const { data, ...reply } = await fetch(index)
    return { ...reply, data: data && { list: data.data, total: data.size } }
  }
