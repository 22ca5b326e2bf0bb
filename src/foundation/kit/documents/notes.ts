import type { FileReference } from '../../server/files'

/** The fields that all kinds of notes have; a note without an `id` isn't stored yet. */
export interface NoteRecord {
  id?: number
  content: string
  file?: FileReference | null
}
