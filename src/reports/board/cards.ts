/**
 * A rectangle on the board, given by any two opposite corners. The board has 12 × 12 cells, numbered from 0 row by row.
 */
export interface Corners {
  start: number
  end: number
}

export interface ChartCard extends Corners {
  /** The kind of chart; missing until the user has chosen one. */
  code?: number
}

export const side = 12

export const chartKinds = [
  { code: 11, name: '周月订单收款额' },
  { code: 12, name: '周月已装运金额' },
  { code: 13, name: '周月订单总金额' },
  { code: 14, name: '周月出运发货额' },
  { code: 21, name: '直属部门月订单收款额' },
  { code: 22, name: '直属部门月装运出运额' },
  { code: 31, name: '下属月销售额排名' },
  { code: 32, name: '下属月已装运出运额排名' },
  { code: 41, name: '部门新增客户数量' },
  { code: 51, name: '周月新增客户数量' },
  { code: 61, name: '近期邮件收发数量' },
  { code: 71, name: '订单月度金额与同期比较' },
  { code: 72, name: '订单月度收款与同期比较' },
  { code: 81, name: '直属部门人员年度销售额' },
  { code: 91, name: '直属部门订单销售完成率' },
  { code: 101, name: '各国年度出运额' },
] as const

export type ChartCode = (typeof chartKinds)[number]['code']

/** The first and last column, and the first and last row. */
function edgesOf({ start, end }: Corners) {
  const columns = [start % side, end % side]
  const rows = [Math.floor(start / side), Math.floor(end / side)]
  return [Math.min(...columns), Math.max(...columns), Math.min(...rows), Math.max(...rows)]
}

/** Whether the two rectangles have a cell in common. */
export function overlap(one: Corners, other: Corners): boolean {
  const [left, right, top, bottom] = edgesOf(one)
  const [left2, right2, top2, bottom2] = edgesOf(other)
  return left <= right2 && left2 <= right && top <= bottom2 && top2 <= bottom
}

/** The rectangle as a CSS `grid-area`. */
export function gridArea(corners: Corners): string {
  const [left, right, top, bottom] = edgesOf(corners)
  return `${top + 1} / ${left + 1} / ${bottom + 2} / ${right + 2}`
}
