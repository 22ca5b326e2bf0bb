import { countries } from '../countries'
import { tradeRecords } from '../customers/customs'
import type { StoredCompany } from '../customers/records'
import { between, pick } from '../random'
import { dateAgo } from '../time'

const cargo = [
  ['SOLAR GARDEN LANTERN, LED, METAL FRAME', '94054210'],
  ['HANGING CHAIR OF POLYETHYLENE RATTAN WITH STEEL STAND', '94017900'],
  ['STAINLESS STEEL VACUUM BOTTLE 750 ML', '96170011'],
  ['FOLDING CAMPING TABLE, ALUMINIUM', '94032000'],
  ['GARDEN UMBRELLA WITH CRANK, POLYESTER', '66011000'],
  ['CERAMIC FLOWER POT, ASSORTED COLOURS', '69139000'],
] as const
const shippers = [
  'NINGBO WOLANDE IMP & EXP CO LTD',
  'XIANGSHAN BAY OUTDOOR CO LTD',
  'TAM COC RATTAN JSC',
  'YONGJIANG LIGHTING CO LTD',
]

/** What the customs of the last year know of a customer, also under the name of a branch. */
export function addTradeRecords({ name, firstArea = '', country_id }: StoredCompany) {
  const country = countries.find(({ id }) => id === country_id)!.countryCname
  for (let count = between(4, 26); count > 0; count--) {
    const [GOODS_DESC, HS_CODE] = pick(cargo)
    const SHIPPER = pick(shippers)
    const QUANTITY = between(2, 60) * 50
    tradeRecords.add({
      DATE: dateAgo(between(5, 360)),
      GOODS_DESC,
      HS_CODE,
      CONSIGNEE: (count % 6 ? name : `${name} - ${firstArea} branch`).toUpperCase(),
      DEST_COUNTRY_TC_KEYWORD: country,
      SHIPPER,
      ORIGIN_COUNTRY_TC_KEYWORD: SHIPPER.startsWith('TAM') ? '越南' : '中国',
      QUANTITY,
      QUANTITY_UNIT: 'PCS',
      WEIGHT: QUANTITY * between(1, 6),
      WEIGHT_UNIT: 'KG',
      VALUE: QUANTITY * between(4, 48),
      VALUE_UNIT: 'USD',
      SOURCE: country,
      EXP_IMP: '进口',
    })
  }
}
