import { computed, reactive } from 'vue'
import { useScreenTab } from '@/foundation'

export interface ChosenPicture {
  file: File
  /** The picture itself, or one out of the video. */
  picture: string
}

/** What has been prepared for somebody and not sent yet. */
export interface Draft {
  text: string
  pictures: ChosenPicture[]
  caption: string
  documents: File[]
  documentsCaption: string
  /** The panel that lies over the messages. */
  panel: '' | 'pictures' | 'documents'
}

const empty = (): Draft => ({
  ...{ text: '', caption: '', documentsCaption: '', panel: '' },
  ...{ pictures: [], documents: [] },
})

/** Every partner keeps his own: nothing goes to the wrong one, and nothing is lost by a look at another chat. */
export function useDrafts(key: () => string | undefined) {
  const drafts = new Map<string, Draft>()
  useScreenTab().guard(() =>
    [...drafts.values()].some(({ text, pictures, documents }) => text.trim() || pictures.length || documents.length),
  )
  return computed(() => {
    const own = key() ?? ''
    if (!drafts.has(own)) drafts.set(own, reactive(empty()))
    return drafts.get(own)!
  })
}
