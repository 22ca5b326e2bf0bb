/*
 * Builds the application menu, which only macOS gets, and the context menus of a window, whose
 * labels are translated anew at each click.
 */
import { Menu, type BrowserWindow, type MenuItemConstructorOptions } from '#electron'
import { t } from './texts'

export function setApplicationMenu(quit: () => void) {
  Menu.setApplicationMenu(
    process.platform !== 'darwin'
      ? null
      : Menu.buildFromTemplate([
          { label: 'Application', submenu: [{ label: 'Quit', accelerator: 'Command+Q', click: quit }] },
          // On macOS, Command+Z, X, C, V and A work only if the menu has them.
          { label: 'Edit', role: 'editMenu' },
        ]),
  )
}

const editItems = (): MenuItemConstructorOptions[] => [
  { label: t('复制'), role: 'copy' },
  { label: t('粘贴为纯文本'), role: 'pasteAndMatchStyle' },
  { label: t('粘贴'), role: 'paste' },
  { label: t('剪切'), role: 'cut' },
  { label: t('全选'), role: 'selectAll' },
  { label: t('删除'), role: 'delete' },
]

export function installContextMenus(window: BrowserWindow) {
  window.webContents.on('context-menu', (_event, { isEditable, mediaType, srcURL }) => {
    const save = { label: t('保存图片'), click: () => window.webContents.downloadURL(srcURL) }
    const menus = [...(isEditable ? [editItems()] : []), ...(mediaType === 'image' && srcURL ? [[save]] : [])]
    // Shows the queued menus one after another: the callback runs when a menu closes and takes the
    // next, until none is left. For an image inside editable content, the editing menu comes first
    // and the one for saving the image follows.
    const showNext = () => {
      const items = menus.shift()
      if (items) Menu.buildFromTemplate(items).popup({ window, callback: showNext })
    }
    showNext()
  })
}
