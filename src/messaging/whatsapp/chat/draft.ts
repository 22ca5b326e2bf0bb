import { useRecordDraft } from '@/foundation/kit'

export interface ChosenPicture {
  file: File
  /** The address of the picture, or of a frame of the video. */
  picture: string
}

/** Texts and files for a partner that aren't sent yet. */
export interface Draft {
  text: string
  /** Texts that are being sent. */
  leaving: string[]
  pictures: ChosenPicture[]
  caption: string
  documents: File[]
  documentsCaption: string
  /** The panel that lies over the messages. */
  panel: '' | 'pictures' | 'documents'
}

const empty = (): Draft => ({
  text: '',
  leaving: [],
  caption: '',
  documentsCaption: '',
  panel: '',
  pictures: [],
  documents: [],
})

/** One draft for each partner: nothing goes to the wrong one, and nothing is lost when another chat is opened. */
export const useDrafts = (key: () => string | undefined) =>
  useRecordDraft(
    key,
    empty,
    ({ text, leaving, pictures, documents }) => text.trim() || leaving.length || pictures.length || documents.length,
  )
