/*
 * Replaces a picture in the letter by a cropped or resized copy. The editor's dialog hands the
 * chosen box to `save`, which draws the copy, uploads it and only then points the picture at the
 * new address, so a failure before that leaves the letter as it was.
 */
import { Jodit } from 'jodit'
import { relayedAddress } from '../../app/config'
import type { UploadPicture } from './editorSettings'

interface Change {
  action: 'crop' | 'resize'
  box: { x: number; y: number; w: number; h: number }
}

async function change(picture: HTMLImageElement, { action, box }: Change): Promise<File> {
  const source = await createImageBitmap(await (await fetch(relayedAddress(picture.src))).blob())
  // A 200×100 box crops exactly that part at its own scale; for a resize, the whole source is
  // squeezed into 200×100.
  const part = action === 'crop' ? box : { x: 0, y: 0, w: source.width, h: source.height }
  const canvas = new OffscreenCanvas(Math.round(box.w), Math.round(box.h))
  canvas.getContext('2d')!.drawImage(source, part.x, part.y, part.w, part.h, 0, 0, canvas.width, canvas.height)
  return new File([await canvas.convertToBlob()], 'picture.png', { type: 'image/png' })
}

/** Lets the user crop a picture of the letter or change its size; the result is stored as a new picture. */
export function editPicture(editor: Jodit, picture: HTMLImageElement, upload: UploadPicture) {
  const tool = new Jodit.modules.ImageEditor(editor)
  const save = async (_name: unknown, changes: Change, close: () => void, fail: (failure: Error) => void) => {
    try {
      picture.src = await upload(await change(picture, changes))
      // The old size would stretch the new picture.
      for (const side of ['width', 'height'] as const) {
        picture.removeAttribute(side)
        picture.style[side] = ''
      }
      editor.synchronizeValues()
      close()
    } catch (failure) {
      fail(failure as Error)
    }
  }
  return tool.open(picture.src, save as never)
}
