import type { Head } from './settings.types'

/** The company header with this id, else the default one, else the first. */
export const headOrDefault = (heads: Head[], id?: number): Head | undefined =>
  heads.find((head) => head.id === id) ?? heads.find((head) => head.is_default) ?? heads[0]
