import { useRecordDraft } from '@/foundation/kit'

export interface ChosenPicture {
  file: File
  /** The picture itself, or one out of the video. */
  picture: string
}

/** What has been prepared for somebody and not sent yet. */
export interface Draft {
  text: string
  /** Texts on their way. */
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

/** Nothing goes to the wrong partner, and nothing is lost by a look at another chat. */
export const useDrafts = (key: () => string | undefined) =>
  useRecordDraft(
    key,
    empty,
    ({ text, leaving, pictures, documents }) => text.trim() || leaving.length || pictures.length || documents.length,
  )
