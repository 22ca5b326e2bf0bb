import { numAddArr, numDiv, numMul, round, toStandardUnits, type Numeric } from './decimals'

/** The measures of a full carton with the goods of a line, in cm and kg. */
export interface Packing {
  /** Standard units in a carton. */
  packNum?: Numeric
  /** Standard units in one unit of the line. */
  beishu?: Numeric
  length?: Numeric
  width?: Numeric
  height?: Numeric
  weight?: Numeric
  netweight?: Numeric
}

export const containers = [
  { id: 1, name: '20尺标准箱', volume: 33.1, usable: 28 },
  { id: 2, name: '40尺标准箱', volume: 67.5, usable: 58 },
  { id: 3, name: '40尺高柜', volume: 76.2, usable: 68 },
]

/**
 * Cartons, volume (m³) and gross weight (kg) of a line. The last carton, which may not be full, counts with its whole volume and
 * tare, but only with the goods that are in it. Without a packing quantity, all three are 0.
 */
export function packed(line: Packing, quantity: Numeric) {
  const units = toStandardUnits(quantity, line.beishu)
  if (!units || !Number(line.packNum)) return { cartons: 0, volume: 0, weight: 0 }
  const cartons = Math.ceil(numDiv(units, line.packNum))
  const net = Number(line.netweight) || 0
  const tare = Number(line.weight) ? numAddArr([line.weight, -net]) : 0
  return {
    cartons,
    volume: numDiv(numMul([line.length, line.width, line.height, cartons]), 1_000_000),
    weight: numAddArr([numMul([cartons, tare]), numDiv(numMul([net, units]), line.packNum)]),
  }
}

export function packedTotals(lines: ReturnType<typeof packed>[]) {
  return {
    volume: numAddArr(lines, ({ volume }) => volume),
    weight: round(
      numAddArr(lines, ({ weight }) => weight),
      2,
    ),
  }
}
