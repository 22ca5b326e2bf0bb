import { windowSize, type Size } from '@/foundation/kit'

export interface Place {
  left: number
  top: number
}

export const launcher: Size = { width: 68, height: 84 }
const panel: Size = { width: 460, height: 760 }
const storageKey = 'aiask_float_position_v2'

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

/** Moves a place so that the whole launcher is inside the window. */
export function inWindow({ left, top }: Place, { width, height } = windowSize.getWindowSize()): Place {
  return {
    left: between(8, left, width - launcher.width - 8),
    top: between(8, top, height - launcher.height - 8),
  }
}

/** The launcher's stored place; without one, the lower right corner. */
export function storedPlace(size = windowSize.getWindowSize()): Place {
  const corner = { left: size.width - launcher.width - 24, top: size.height - launcher.height - 24 }
  try {
    const stored = JSON.parse(localStorage.getItem(storageKey) ?? '')
    return inWindow({ left: Number(stored.left) || corner.left, top: Number(stored.top) || 24 }, size)
  } catch {
    return inWindow(corner, size)
  }
}

export const storePlace = (place: Place) => localStorage.setItem(storageKey, JSON.stringify(place))

/** The panel's place: above the launcher, with the same right edge, if the window has room. */
export function panelPlace({ left, top }: Place, { width, height } = windowSize.getWindowSize()): Place {
  return {
    left: between(16, left + launcher.width - panel.width, width - panel.width - 16),
    top: between(16, top - panel.height - 12, height - panel.height - 16),
  }
}
