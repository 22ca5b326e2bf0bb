import { windowSize, type Size } from '@/foundation/kit'

export interface Place {
  left: number
  top: number
}

export const launcher: Size = { width: 68, height: 84 }
const panel: Size = { width: 460, height: 760 }
const storageKey = 'aiask_float_position_v2'

const between = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

/** Wherever the launcher was put or the window has shrunk to, all of it stays in sight. */
export function inWindow({ left, top }: Place, { width, height } = windowSize.getWindowSize()): Place {
  return {
    left: between(8, left, width - launcher.width - 8),
    top: between(8, top, height - launcher.height - 8),
  }
}

/** Where it was left; at first the lower right corner. */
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

/** Above the launcher, ending with it at the right, as far as the window has room. */
export function panelPlace({ left, top }: Place, { width, height } = windowSize.getWindowSize()): Place {
  return {
    left: between(16, left + launcher.width - panel.width, width - panel.width - 16),
    top: between(16, top - panel.height - 12, height - panel.height - 16),
  }
}
