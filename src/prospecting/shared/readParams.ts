/**
 * Reads a stored search's conditions, such as "q=Smith & Co&gl=DE". Values aren't encoded, so a value ends only where
 * one of the known keys follows.
 */
export function readParams(text = ''): { q?: string; gl?: string; index?: string; filterWeb?: string } {
  const [, ...parts] = text.split(/(?:^|&)(q|gl|index|filterWeb)=/)
  return Object.fromEntries(parts.flatMap((key, at) => (at % 2 ? [] : [[key, parts[at + 1]]])))
}
