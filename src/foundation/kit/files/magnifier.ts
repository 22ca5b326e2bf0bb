interface Size {
  width: number
  height: number
}

/** Whether a picture is larger than its box, so that enlarging it shows more. */
export const needsLens = (natural: Size, box: number) => Math.max(natural.width, natural.height) > box

/** The side of the lens: it covers 540 pixels of the original picture. */
export function lensSide(natural: Size, shown: Size): number {
  const side = natural.width >= natural.height ? 'width' : 'height'
  return Math.floor((540 * shown[side]) / natural[side])
}
