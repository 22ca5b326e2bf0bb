import type { Letterhead } from './settings.types'

/** The letterhead with this id, else the default one, else the first. */
export const letterheadOrDefault = (heads: Letterhead[], id?: number): Letterhead | undefined =>
  heads.find((head) => head.id === id) ?? heads.find((head) => head.is_default) ?? heads[0]
