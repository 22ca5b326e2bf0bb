/*
 * Fills the customs records with example trades of three kinds: those of a customer, those between
 * companies that the user's company doesn't deal with, and a fixed set for bamboo tableware. The
 * function for each kind picks parties, goods and ages and hands them to addTrade, which draws the
 * amounts and stores one record. All of them draw from one shared random sequence and restart it
 * under a text of their own, so the draws of one group don't depend on what ran before it.
 */
import { countryByCode, countryName } from '../countries'
import type { StoredCompany } from '../customers/records'
import { trades, type StoredTrade } from '../customs/records'
import { randomBelow, randomBetween, randomItem, restartRandom } from '../random'
import { dateAgo } from '../time'

/** Goods in customs records: description, its translation (untranslated), and HS code. */
export const cargo = [
  ['SOLAR GARDEN LANTERN, LED, METAL FRAME', '太阳能花园灯，LED，金属框架', '94054100'],
  ['HANGING CHAIR OF POLYETHYLENE RATTAN WITH STEEL STAND', '聚乙烯仿藤吊椅，带钢架', '94017900'],
  ['STAINLESS STEEL VACUUM BOTTLE 750 ML', '不锈钢真空保温瓶，750毫升', '73239300'],
  ['FOLDING CAMPING TABLE, ALUMINIUM', '折叠露营桌，铝制', '94032000'],
  ['LED STRING LIGHTS, 10 M, IP44', 'LED灯串，10米，IP44', '94054200'],
  ['STORAGE BASKETS OF BAMBOO, SET OF 3', '竹编收纳篮，三件套', '46021100'],
  ['GARDEN UMBRELLA WITH CRANK, POLYESTER', '手摇庭院伞，涤纶', '66011000'],
  ['CERAMIC FLOWER POT, ASSORTED COLOURS', '陶瓷花盆，多种颜色', '69139000'],
  ['BATH TOWELS OF COTTON, TERRY, 70 X 140 CM', '棉质毛圈浴巾，70×140厘米', '63026000'],
  [
    'GLASS TUMBLERS, MACHINE MADE, 300 ML, PACKED IN COLOUR BOXES OF SIX WITH DIVIDERS, 8 BOXES PER CARTON, FOR RETAIL ' +
      'SALE; SHIPPER DECLARES THAT NO WOOD PACKING MATERIAL IS USED IN THIS SHIPMENT',
    '机制玻璃杯，300毫升，六只装彩盒带隔板，每箱8盒，零售用；发货人声明本批货物未使用木质包装',
    '70133700',
  ],
  ['PLATES AND BOWLS OF BAMBOO, LACQUERED', '竹制盘碗，上漆', '44191900'],
] as const
/**
 * The first eight goods, from the lantern to the flower pot, are those that a customer's records
 * can contain.
 */
const ownGoods = cargo.slice(0, 8)
/**
 * Leaves out the last entry, the bamboo plates: addBambooTrades takes it by its position, and
 * strangers' random records must not add to its seven. New goods therefore belong before the last
 * entry.
 */
const allGoods = cargo.slice(0, -1)

/**
 * addCustomerTrades tells the origin from the start of these names: "TAM" means Vietnam,
 * everything else China. A shipper from a third country needs a change there too.
 */
const ownShippers = [
  'NINGBO WOLANDE IMP & EXP CO LTD',
  'XIANGSHAN BAY OUTDOOR CO LTD',
  'TAM COC RATTAN JSC',
  'YONGJIANG LIGHTING CO LTD',
]

/** Companies in customs records that the company doesn't trade with. */
const strangers: Record<'buyers' | 'suppliers', [code: string, names: string][]> = {
  buyers: [
    ['DE', 'ROSENHAIN GARTENWELT GMBH; TORFHAUS IMPORT GMBH; WEIDENGRUND HANDELS GMBH; KIESELBACH & SOHN KG'],
    ['US', 'RIVER BEND PATIO LLC; GRANITE PEAK HOME INC; SALT MARSH SUPPLY CO; HOLLOW OAK RETAIL LLC; TWIN BUTTES INC'],
    ['GB', 'FOXHOLLOW GARDENS LTD; MARLPIT TRADING LTD; SEAGRASS & CO LTD; BRAMBLEGATE HOMEWARE LTD'],
    ['FR', 'JARDINERIE DU VALLON SARL; COMPTOIR DES TILLEULS SAS; AUBEPINE DISTRIBUTION SAS'],
    ['ES', 'TERRAZAS DEL SUR SL; ALMACENES LA NORIA SA; JARDIN Y PATIO LEVANTE SL'],
    ['NL', 'HOOGVEEN TUINMEUBELEN BV; KANAALZICHT IMPORT BV; SEEBRUGGE FREIGHT FORWARDING BV'],
    ['PL', 'OGRODY POLNOCY SP Z O O; BRZOZOWY DOM SP Z O O'],
    ['MX', 'IMPORTADORA SIERRA CLARA SA DE CV; PATIOS DE ORIENTE SA DE CV'],
    ['BR', 'VERDE LITORAL COMERCIO LTDA; CASA DO BAMBU IMPORTADORA LTDA'],
    ['CL', 'COMERCIAL LOS ARRAYANES SPA; TERRAZA AUSTRAL LTDA'],
    ['AU', 'BLUE GUM OUTDOOR PTY LTD; REEFSIDE LIVING PTY LTD; WATTLE CREEK IMPORTS PTY LTD'],
    ['AE', 'OASIS TERRACE TRADING LLC; DUNE LIGHT GENERAL TRADING LLC'],
    ['ZA', 'VELDFLOWER GARDENS PTY LTD; TABLE BAY HOMEWARE PTY LTD'],
    ['KE', 'ACACIA COURT TRADERS LTD'],
    ['JP', 'SAKURAGAOKA SHOJI KK; MIDORI NO OKA KK'],
    ['IN', 'LOTUS COURTYARD RETAIL PVT LTD; MALABAR HOME IMPEX PVT LTD'],
  ],
  suppliers: [
    [
      'CN',
      'TAIZHOU HONGYE LEISURE PRODUCTS CO LTD; FUJIAN QINGSHAN BAMBOO INDUSTRY CO LTD; ZHONGSHAN MINGHUI LIGHTING CO LTD; ' +
        'YIWU FENGLIN HOMEWARE CO LTD; CHAOZHOU YUTAO CERAMICS CO LTD; SHAOXING LANTIAN UMBRELLA CO LTD; ' +
        'FOSHAN JIAYUAN FURNITURE CO LTD; YONGKANG HAOSHUI CUP CO LTD; ANJI CUIZHU CRAFTS CO LTD; ' +
        'LINHAI XINGGUANG LAMPS CO LTD; QINGDAO BEIHAI GLASSWARE CO LTD; NANTONG YUNSI TEXTILE CO LTD; ' +
        'DONGGUAN RUIFENG OUTDOOR GEAR CO LTD; WENZHOU SHANHE ARTS & CRAFTS CO LTD',
    ],
    ['VN', 'BINH MINH RATTAN CO LTD; SONG HONG FURNITURE JSC; HOA SEN CERAMICS CO LTD; LANG NGHE CRAFTS JSC'],
    ['IN', 'JAIPUR LANTERN WORKS PVT LTD; KAVERI TEXTILE EXPORTS; MORADABAD METALCRAFT LLP'],
    ['TR', 'EGE HAVLU TEKSTIL AS; KAPADOKYA SERAMIK LTD STI'],
    ['TH', 'CHAO PHRAYA RATTAN CO LTD; LANNA POTTERY CO LTD'],
    ['ID', 'PT JEPARA TEAK GARDEN; PT BALI ROTAN LESTARI; PT KAPAL LOGISTICS INDONESIA'],
    ['PT', 'VIDROS DA MARINHA LDA'],
    ['PL', 'HUTA SZKLA DOLINA SP Z O O'],
  ],
}

/**
 * Keyed by the Chinese name of the supplier's country. A country without an entry, such as
 * Thailand, gets an empty loading port in addTrade.
 */
const ports: Record<string, string> = { 中国: 'NINGBO', 越南: 'HAI PHONG', 印度: 'NHAVA SHEVA', 土耳其: 'IZMIR' }

type Party = [name: string, country: string]

/** Adds a customs record. Its source is the country that has declared the goods. */
export function addTrade(
  daysAgo: number,
  [CONSIGNEE, buyerCountry]: Party,
  [SHIPPER, supplierCountry]: Party,
  [GOODS_DESC, , HS_CODE]: readonly [string, string, string],
  own: Partial<StoredTrade> = {},
) {
  // Weight and value are multiples of the quantity, so the three fit together: factors of 10, 2
  // and 12 give 500 pieces, 1,000 kg and 6,000 USD. They are drawn even if `own` replaces them, so
  // a gap in one record doesn't shift the draws for the next.
  const QUANTITY = randomBetween(2, 60) * 50
  // Needed before the record is built, because SOURCE follows from it: an import (进口, the default)
  // is declared in the buyer's country, an export (出口) in the supplier's. The fields of `own` are
  // spread last and win over the drawn ones.
  const EXP_IMP = own.EXP_IMP ?? '进口'
  return trades.add({
    DATE: dateAgo(daysAgo),
    GOODS_DESC,
    HS_CODE,
    CONSIGNEE,
    DEST_COUNTRY_TC_KEYWORD: buyerCountry,
    SHIPPER,
    ORIGIN_COUNTRY_TC_KEYWORD: supplierCountry,
    QUANTITY,
    QUANTITY_UNIT: 'PCS',
    WEIGHT: QUANTITY * randomBetween(1, 6),
    WEIGHT_UNIT: 'KG',
    VALUE: QUANTITY * randomBetween(4, 48),
    VALUE_UNIT: 'USD',
    SOURCE: EXP_IMP === '进口' ? buyerCountry : supplierCountry,
    EXP_IMP,
    TRANSPORT: '海运',
    LOADING_PORT: ports[supplierCountry] ?? '',
    DISCHARGE_PORT: '',
    ...own,
  })
}

/** Customs records of a customer in thirteen months, some of them under the name of a branch. */
export function addCustomerTrades({ name, firstArea = '', country_id }: StoredCompany) {
  // The key contains the customer's name, so the draws for one customer don't depend on how many
  // others came first.
  restartRandom(`trades of ${name}`)
  const country = countryName(country_id)
  for (let count = randomBetween(4, 26); count > 0; count--) {
    // Counts divisible by six go to the branch: a run that starts at 13 has two such records, at
    // 12 and 6, and a run of 4 or 5 has none.
    const buyer = (count % 6 ? name : `${name} - ${firstArea} branch`).toUpperCase()
    const shipper = randomItem(ownShippers)
    const origin = shipper.startsWith('TAM') ? '越南' : '中国'
    addTrade(randomBetween(5, 390), [buyer, country], [shipper, origin], randomItem(ownGoods))
  }
}

/**
 * Makes one pair per company: the entry for Chile holds two names and gives two parties with the
 * same country. The separator is a semicolon with a space, so no name may contain it.
 */
const parties = (list: [code: string, names: string][]): Party[] =>
  list.flatMap(([code, names]) => names.split('; ').map((name): Party => [name, countryByCode(code).countryCname]))

/** Fields that are missing in some customs records. */
const gaps: Partial<StoredTrade>[] = [
  { QUANTITY: '', QUANTITY_UNIT: '' },
  { WEIGHT: '', WEIGHT_UNIT: '' },
  { VALUE: '', VALUE_UNIT: '' },
  { VALUE: 0 },
  { TRANSPORT: '', LOADING_PORT: '' },
]

/**
 * Restarts the sequence for each buyer, so the number of records drawn for one doesn't change the
 * draws for the next.
 */
export function addStrangersTrades() {
  const suppliers = parties(strangers.suppliers)
  parties(strangers.buyers).forEach((buyer, index) => {
    restartRandom(`trades of ${buyer[0]}`)
    for (let count = randomBetween(3, 14); count > 0; count--) {
      // About one record in five draws a 0 here and gets a gap. Which gap it is rotates with buyer
      // and count: index 2 and count 6 give 8 % 5 = 3, the value of 0 instead of an empty one.
      const gap = randomBelow(5) ? {} : gaps[(index + count) % gaps.length]
      const direction: Partial<StoredTrade> = randomBelow(4) ? {} : { EXP_IMP: '出口' }
      addTrade(randomBetween(1, 390), buyer, randomItem(suppliers), randomItem(allGoods), { ...direction, ...gap })
    }
  })
}

/** Seven records of bamboo tableware; one is more than a year old. */
export function addBambooTrades() {
  // Ages and parties are fixed below and only the amounts are drawn, so the number of records in a
  // period is known: six lie within 365 days, the one of 384 days doesn't.
  restartRandom('bamboo')
  const [falkenau, huerta]: Party[] = [
    ['FALKENAU HANDELS GMBH', '德国'],
    ['HUERTA VERDE SL', '西班牙'],
  ]
  const [qingxi, maiChau]: Party[] = [
    ['QINGXI BAMBOO CO LTD', '中国'],
    ['MAI CHAU CRAFTS JSC', '越南'],
  ]
  const plates = cargo.at(-1)!
  for (const days of [18, 96, 211]) addTrade(days, falkenau, qingxi, plates)
  for (const days of [47, 160, 384]) addTrade(days, huerta, qingxi, plates)
  addTrade(75, falkenau, maiChau, plates)
}
