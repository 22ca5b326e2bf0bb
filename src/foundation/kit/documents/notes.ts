import type { FileReference } from '../../server/files'

/** What notes of all kinds have; those that aren't stored yet have no `id`. */
export interface NoteRecord {
  id?: number
  content: string
  file?: FileReference | null
}
