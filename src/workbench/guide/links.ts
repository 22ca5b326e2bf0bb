import type { Area, StepName } from './steps'

type Point = [x: number, y: number]

/**
 * A line from one step to another, with the sides at which it leaves and arrives. `turn`: how far from a step the line bends, from
 * the first step if positive, else from the second.
 */
type Link = [from: StepName, out: 'right' | 'below', to: StepName, into: 'left' | 'above' | 'below', turn?: number]

const links = (isZh: boolean): Link[] => [
  ['customer', 'right', 'order', 'left', -24],
  ['product', 'right', 'order', 'left', -24],
  ['order', 'right', 'purchase', 'left', 15],
  ['order', 'right', 'shipment', 'left', 15],
  ['purchase', 'right', 'dispatch', 'left', -32],
  ['shipment', 'right', 'dispatch', 'left', -32],
  ['dispatch', 'right', 'orders', 'left'],
  ['receipt', 'right', 'claim', 'left', -21],
  ['claim', 'right', 'orders', 'below'],
  ['shipment', 'below', 'payment', 'left'],
  ['payment', 'right', 'statistics', 'below'],
  ['orders', 'right', 'statistics', isZh ? 'left' : 'above'],
]

function pointsOf([from, out, to, into, turn = 0]: Link, areas: Record<StepName, Area>): Point[] {
  const [left, right, top, bottom] = areas[from]
  const [toLeft, toRight, toTop, toBottom] = areas[to]
  const start: Point = out === 'right' ? [right, (top + bottom) / 2] : [(left + right) / 2, bottom]
  const middle = (toTop + toBottom) / 2
  if (into !== 'left') {
    // Above a step, the line ends at its icon.
    const x = (toLeft + toRight) / 2
    return [start, [x, start[1]], [x, into === 'below' ? toBottom + 4 : toTop - 42]]
  }
  const end: Point = [toLeft - 4, middle]
  if (out === 'below') return [start, [start[0], middle], end]
  if (Math.abs(start[1] - middle) < 6) return [[start[0], middle], end]
  const x = turn > 0 ? start[0] + turn : toLeft + turn
  return [start, [x, start[1]], [x, middle], end]
}

/** The SVG path of a line through the points, with rounded corners. */
function pathOf(points: Point[]) {
  const corners = points.slice(1, -1).map(([x, y], index) => {
    /** The point 12 pixels from the corner towards another one. */
    const towards = ([toX, toY]: Point) => {
      const distance = Math.hypot(toX - x, toY - y)
      const share = Math.min(12, distance / 2) / distance
      return `${x + (toX - x) * share} ${y + (toY - y) * share}`
    }
    return `L${towards(points[index])}Q${x} ${y} ${towards(points[index + 2])}`
  })
  return `M${points[0]}${corners.join('')}L${points.at(-1)}`
}

export const linkPaths = (areas: Record<StepName, Area>, isZh: boolean) =>
  links(isZh)
    .filter(([from, , to]) => areas[from] && areas[to])
    .map((link) => pathOf(pointsOf(link, areas)))
