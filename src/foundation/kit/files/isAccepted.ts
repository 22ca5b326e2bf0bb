/** Whether a file is of one of the kinds that a file input's `accept` names; drops and pastes pass the input by. */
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
