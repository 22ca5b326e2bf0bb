/** Checks a dropped or pasted file against an `accept` attribute, as the browser does only for chosen files. */
export function isAccepted(file: { name: string; type: string }, accept = ''): boolean {
  const kinds = accept.toLowerCase().split(',').map((kind) => kind.trim()).filter(Boolean) // prettier-ignore
  return (
    !kinds.length ||
    kinds.some((kind) =>
      kind.startsWith('.')
        ? file.name.toLowerCase().endsWith(kind)
        : kind.endsWith('/*')
          ? file.type.startsWith(kind.slice(0, -1))
          : file.type === kind,
    )
  )
}
