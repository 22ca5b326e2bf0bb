import { fileURLToPath } from 'node:url'
import { shell, type Session, type WebContents } from '#electron'

const savedFiles = new Set<string>()

/** Files that other programs open, but that aren't programs themselves. */
const documents = /\.(pdf|docx?|xlsx?|pptx?|od[tsp]|rtf|txt|csv|eml|png|jpe?g|gif|webp|bmp|tiff?|mp[34]|zip|rar|7z)$/i

/** Calls `tell` for each file that could not be saved, with its name and the page that downloaded it. */
export function rememberSavedFiles(session: Session, tell: (name: string, page: WebContents) => void) {
  session.on('will-download', (_event, item, page) => {
    item.once('done', (_event, state) => {
      if (state === 'completed') savedFiles.add(item.getSavePath())
      if (state === 'interrupted') tell(item.getFilename(), page)
    })
  })
}

/** Opens web and mail addresses, and documents that the client saved, with the system's own programs. */
export async function openOutside(address: string) {
  const protocol = URL.canParse(address) ? new URL(address).protocol : ''
  const allowed =
    ['http:', 'https:', 'mailto:'].includes(protocol) ||
    (protocol === 'file:' && documents.test(fileURLToPath(address)) && savedFiles.has(fileURLToPath(address)))
  if (!allowed) throw new Error(`Not an address to open: ${address}`)
  await shell.openExternal(address)
}
