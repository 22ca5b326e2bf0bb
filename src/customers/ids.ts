/** Ids that a record keeps as one text, "1,11"; compared as a set, never by substring. */
export const splitIds = (ids?: string | null) => (ids ? String(ids).split(',').filter(Boolean) : [])

export const hasId = (ids: string | null | undefined, id: number | string) => splitIds(ids).includes(String(id))

export const toggleId = (ids: string | null | undefined, id: number | string) =>
  (hasId(ids, id) ? splitIds(ids).filter((other) => other !== String(id)) : [...splitIds(ids), id]).join(',')
