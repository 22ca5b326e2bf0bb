/** The colour of an avatar: always the same for a name, none without a name. */
export function avatarColour(name: string): string | undefined {
  let hash = 0
  for (let index = 0; index < name.length; index++) hash = (Math.imul(hash, 31) + name.charCodeAt(index)) | 0
  const digits = BigInt(Math.abs(16777215 * hash * 333)).toString(16)
  return digits.length < 6 ? undefined : '#' + digits.slice(0, 6)
}
