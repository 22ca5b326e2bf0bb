import type { MailAccount, MailBox, StandardBox } from './mail.types'

export interface FolderNode {
  box: MailBox
  children: FolderNode[]
}

const parentOf = (path: string) => path.slice(0, path.lastIndexOf('/'))

/** The folders of an account as a tree, in the service's order; one whose parent is missing is left out. */
export function folderTree(boxs: MailBox[], level = 1, parent = ''): FolderNode[] {
  return boxs
    .filter((box) => box.level === level && (level === 1 || parentOf(box.en) === parent))
    .map((box) => ({ box, children: folderTree(boxs, level + 1, box.en) }))
}

/** Every folder after its sub-folders. */
export const flatFolders = (nodes: FolderNode[]): MailBox[] =>
  nodes.flatMap(({ box, children }) => [...flatFolders(children), box])

/** Whether a folder is this one, or lies in it. */
export const liesIn = (en: string, box: MailBox) => en === box.en || en.startsWith(box.en + '/')

export const isBox = (box: { cn: string } | undefined, ...names: StandardBox[]) =>
  names.includes(box?.cn as StandardBox)

/** Where mail of the account may be moved to. */
export const movableBoxes = ({ boxs }: MailAccount): MailBox[] =>
  flatFolders(folderTree(boxs))
    .sort((one, other) => one.level - other.level)
    .filter((box) => !isBox(box, '已发送', '草稿箱', '已删除'))

/** The last part of a sub-folder's name. */
export const shortName = ({ cn }: MailBox) => cn.slice(cn.lastIndexOf('/') + 1)
