interface Size {
  width: number
  height: number
}

/** A picture that fits its box as it is has nothing more to show. */
export const needsLens = (natural: Size, box: number) => Math.max(natural.width, natural.height) > box

/** The lens covers 540 of the picture's own pixels. */
export function lensSide(natural: Size, shown: Size): number {
  const side = natural.width >= natural.height ? 'width' : 'height'
  return Math.floor((540 * shown[side]) / natural[side])
}
