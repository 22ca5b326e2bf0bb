/** What a stored search was for: "q=Smith & Co&gl=DE". Values come as typed, so only its own keys end them. */
export function readParams(text = ''): { q?: string; gl?: string; index?: string; filterWeb?: string } {
  const [, ...parts] = text.split(/(?:^|&)(q|gl|index|filterWeb)=/)
  return Object.fromEntries(parts.flatMap((key, at) => (at % 2 ? [] : [[key, parts[at + 1]]])))
}
