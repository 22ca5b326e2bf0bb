import type { Letterhead } from './settings.types'

/** The company header with this id, else the default one, else the first. */
export const headOrDefault = (heads: Letterhead[], id?: number): Letterhead | undefined =>
  heads.find((head) => head.id === id) ?? heads.find((head) => head.is_default) ?? heads[0]
