export interface Size {
  width: number
  height: number
}

export const fullWidth = 1600

/** The page is drawn for 1600 pixels; narrower screens get the whole work area and a smaller page. */
export function zoomFor(workAreaWidth: number) {
  return Math.floor(Number((workAreaWidth / 160).toFixed(1))) / 10
}

export function sizeFor(workArea: Size): Size {
  return workArea.width < fullWidth ? workArea : { width: fullWidth, height: 860 }
}
