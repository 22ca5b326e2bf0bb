/** Ids in one text, "1,11". Search them with `hasId`: a search for the text "1" would also find 11. */
export const splitIds = (ids?: string | null) => (ids ? String(ids).split(',').filter(Boolean) : [])

export const hasId = (ids: string | null | undefined, id: number | string) => splitIds(ids).includes(String(id))

export const toggleId = (ids: string | null | undefined, id: number | string) =>
  (hasId(ids, id) ? splitIds(ids).filter((other) => other !== String(id)) : [...splitIds(ids), id]).join(',')
