export interface Size {
  width: number
  height: number
}

export const fullWidth = 1600

/** The page is designed for 1600 pixels. On a narrower screen, the zoom makes it smaller. */
export function zoomFor(workAreaWidth: number) {
  return Math.floor(Number((workAreaWidth / 160).toFixed(1))) / 10
}

export function sizeFor(workArea: Size): Size {
  return workArea.width < fullWidth ? workArea : { width: fullWidth, height: 860 }
}
