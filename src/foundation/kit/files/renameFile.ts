export interface FileEntry {
  name: string
  /** As typed, without the ending. */
  newname?: string
  /** The name before the last change. */
  oldname?: string
}

/** Gives an entry the name that was typed; its ending stays, and a file without one gets none. */
export function renameFile(entry: FileEntry) {
  const typed = entry.newname?.trim()
  if (!typed) return
  const dot = entry.name.lastIndexOf('.')
  const ending = dot < 0 ? '' : entry.name.slice(dot)
  const name = typed.endsWith(ending) ? typed : typed + ending
  if (name !== entry.name) Object.assign(entry, { name, oldname: entry.name })
}
