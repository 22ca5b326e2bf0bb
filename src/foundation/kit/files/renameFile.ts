export interface FileEntry {
  name: string
  /** The typed name, without the file's ending. */
  newname?: string
  /** The name before the last change. */
  oldname?: string
}

/** Renames an entry; the file's ending stays. */
export function renameFile(entry: FileEntry) {
  const typed = entry.newname?.trim()
  if (!typed) return
  const dot = entry.name.lastIndexOf('.')
  const ending = dot < 0 ? '' : entry.name.slice(dot)
  const name = typed.endsWith(ending) ? typed : typed + ending
  if (name !== entry.name) Object.assign(entry, { name, oldname: entry.name })
}
