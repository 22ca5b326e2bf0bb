/*
 * Adds a wider range of products to the example data, with groups, stock batches, kits, special
 * fields and discounts. The groups come first, since products look up their group by name, and the
 * parts come before the kits that contain them. Stock is entered through `moveStock` and the
 * camping sets are put together through `assemble`, so both go through the same functions as the
 * program's own movements. It relies on products, groups and users that were seeded before.
 */
import dayjs from 'dayjs'
import type { CustomField } from '../../src/products/products.types'
import { listBatches } from '../flow/lists/products'
import { moveStock } from '../flow/moves'
import {
  bomLines,
  customFields,
  customFieldValues,
  productDiscounts,
  productFiles,
  productGroups,
  products,
  type StoredProduct,
} from '../flow/records'
import { assemble } from '../products/assembly'
import { daysAgo } from '../time'
import { users } from './organisation'
import { addGoods, addGroup, picture, type Goods } from './products'

/** A product: its group, its `Goods`, the quantity in stock, the warning level, and special fields. */
type Line = [group: string, goods: Goods, stock: number, alert: number | null, own?: Partial<StoredProduct>]

/**
 * Spread last over a product's fields, so these values win. The price is null here, and the line's
 * own numbers don't replace it.
 */
const variable: Partial<StoredProduct> = { price_type: 2, price: null, basic_profit: 22 }
const retired: Partial<StoredProduct> = { is_del: 1 }

/**
 * The position in the list sets the creation date, the colour, the age of the batches and whether
 * there are two of them. Inserting a line shifts all of this for the lines after it. The date is
 * 420 - 17 × index days ago, so index 24 gives 12 days, and index 25 would already lie in the
 * future.
 */
const lines: Line[] = [
  [
    '太阳能灯',
    ['太阳能草坪灯', 'Solar path light', 'SP-40', '40 cm, stainless steel', 3.1, 21, '个', '9405410000'],
    640,
    300,
  ],
  [
    '太阳能灯',
    ['太阳能壁灯', 'Solar wall light', 'SW-15', '15 lm, motion sensor', 5.2, 35.5, '个', '9405410000'],
    0,
    100,
  ],
  [
    '太阳能灯',
    ['太阳能柱头灯', 'Solar post cap light', 'SC-10', 'fits 10 × 10 cm posts', 4.4, 30, '个', '9405410000'],
    85,
    200,
  ],
  ['装饰灯', ['冰条灯', 'Icicle lights', 'IL-6M', '6 m, 240 LED', 5.9, 40, '个', '9405420090'], 1200, null],
  ['装饰灯', ['窗帘灯', 'Curtain lights', 'CL-3', '3 × 3 m, 300 LED, 8 modes', 7.4, 50, '个', '9405420090'], 300, 300],
  [
    '装饰灯',
    ['铜线灯', 'Copper wire lights', 'CW-5M', '5 m, 50 LED, battery', 1.3, 8.6, '个', '9405420090'],
    5200,
    2000,
    retired,
  ],
  [
    '户外家具',
    ['折叠沙滩椅', 'Folding beach chair', 'BC-2', 'steel, 600D polyester, 120 kg', 11.8, 79, '个', '9401790000'],
    150,
    null,
    variable,
  ],
  [
    '户外家具',
    ['竹制躺椅', 'Bamboo lounger', 'BL-1', 'foldable, 180 × 60 cm', 42, 288, '个', '9401530000'],
    24,
    50,
    variable,
  ],
  [
    '户外家具',
    ['铝合金花园桌', 'Aluminium garden table', 'GT-150', '150 × 90 cm', 76, 520, '个', '9403200000'],
    12,
    null,
  ],
  ['户外家具', ['吊床', 'Hammock', 'HM-200', '200 × 100 cm, cotton, 150 kg', 9.6, 64, '个', '6306409000'], 480, 100],
  [
    '户外家具',
    ['双人秋千椅', 'Two-seat garden swing', 'SW-2', 'with canopy, 250 kg', 88, 602, '个', '9401790000'],
    0,
    null,
    retired,
  ],
  [
    '家居日用',
    ['不锈钢咖啡杯', 'Stainless steel mug', 'SM-350', '350 ml, double wall', 2.6, 17.5, '个', '7323930000'],
    2400,
    500,
  ],
  ['家居日用', ['陶瓷马克杯', 'Ceramic mug', 'CM-330', '330 ml, glazed', 1.2, 7.8, '个', '6912001000'], 3600, 1000],
  [
    '家居日用',
    ['硅胶折叠水壶', 'Collapsible silicone bottle', 'CB-600', '600 ml, food grade', 3.3, 22, '个', '3924100000'],
    760,
    null,
  ],
  [
    '家居日用',
    ['棉质沙滩巾', 'Cotton beach towel', 'BT-170', '170 × 90 cm, 400 g/m²', 5.7, 38.5, '个', '6302600090'],
    900,
    400,
  ],
  ['家居日用', ['藤编托盘', 'Rattan tray', 'RT-40', 'Ø 40 cm', 4.9, 33, '个', '4602120000'], 60, 100, variable],
  ['家居日用', ['餐具套装', 'Cutlery set', 'CS-24', '24 pieces, 18/10', 13.5, 92, '套', '8215200000'], 210, null],
  ['家居日用', ['玻璃花瓶', 'Glass vase', 'GV-30', '30 cm, smoked glass', 4.1, 27.5, '个', '7013990000'], 90, null],
  [
    '亚非定制',
    ['定制遮阳伞', 'Branded parasol', 'PU-200L', '2 m, with printed logo', 21, 143, '个', '6601100000'],
    0,
    null,
    variable,
  ],
  ['', ['样品盒', 'Sample case', 'SA-01', '', 0, 12, '个', '3923100090'], 35, null, { ...variable, market: '内销' }],
]
/**
 * Parts are given by model number and must exist when the kit is added. `CT-60` isn't in `lines`,
 * so it has to come from the products seeded earlier. The camping set must stay last, because the
 * assembly below takes the last kit and the last product.
 */
const kits: [Line, parts: Record<string, number>][] = [
  [
    [
      '太阳能灯',
      ['太阳能灯套装', 'Solar light set', 'SS-4', '2 wall lights, 2 post cap lights', 18.5, 126, '套', '9405410000'],
      0,
      null,
    ],
    { 'SW-15': 2, 'SC-10': 2 },
  ],
  [
    [
      '户外家具',
      ['露营套装', 'Camping set', 'CA-6', '2 chairs, 1 table, 4 mugs', 54, 366, '套', '9403200000'],
      0,
      null,
    ],
    { 'BC-2': 2, 'CT-60': 1, 'SM-350': 4 },
  ],
]
export const colors = ['#f2b84b', '#8fa3b0', '#6f9f8a', '#e58f65', '#5f8fc4', '#d6a2c2', '#b98a5e']
const carton = [12, 54, 42, 38, 11.5, 10.5]

/** Further products, which `seedFlow` doesn't use. */
export function seedAssortment() {
  // An unknown name gives 0 instead of an error. The sample case, whose group is empty, ends up
  // there; so would a product whose group is misspelt or added too late.
  const groupOf = (name: string) => productGroups.find((group) => group.name === name)?.id ?? 0
  addGroup('太阳能灯', groupOf('户外照明'))
  addGroup('装饰灯', groupOf('户外照明'))
  addGroup('亚非定制', 0, { depidlist: [4], key_words: '印有客户标志的产品' })

  const add = ([group, goods, stock, stockalert, own]: Line, index: number) => {
    // `own` comes last, so a line can replace any of the fields before it. A product without a
    // group gets no colour.
    const created = { gmt_create: daysAgo(420 - index * 17, '10:00') }
    const fields = { product_group_id: groupOf(group), stockalert, ...created, ...own }
    const productid = addGoods(goods, carton, fields, group ? colors[index % colors.length] : undefined)
    const [, , model] = goods
    // Enters one batch. The code joins the date and the index, padded to four digits, so the two
    // batches of a product differ by their dates.
    const enter = (batch: string, num: number, price: number, days: number) =>
      moveStock({ productid, batch, price, vatrate: 13 }, num, {
        user_id: 5,
        createTime: dayjs(daysAgo(days, '15:10')).unix(),
        code: `RK${dayjs(daysAgo(days)).format('YYMMDD')}${String(index).padStart(4, '0')}`,
      })
    // Every second product is in stock in two batches.
    const first = index % 2 ? Math.ceil(stock / 3) : stock
    // For `IL-6M`, at index 3 with 1200 in stock, batch A gets 400 at 40, entered 117 days ago.
    // Batch B gets the other 800 at 41.2, which is 3% more, 42 days ago. A product with stock 0
    // gets no batch at all.
    if (first) enter(`${model}-A`, first, goods[5], 120 - index)
    if (stock > first) enter(`${model}-B`, stock - first, Math.round(goods[5] * 103) / 100, 45 - index)
    return productid
  }
  const ids = lines.map(add)

  const [vase] = products.by('model_number', 'GV-30')
  // Gives the vase eleven more pictures, numbered 2 to 12. The seven colours are repeated because
  // they wouldn't be enough.
  for (const [index, color] of [...colors, ...colors].slice(0, 11).entries()) {
    productFiles.add({ source_id: vase.id, ...picture(`GV-30-${index + 2}`, color, vase.hs_code) })
  }

  const partOf = (model: string) => products.by('model_number', model)[0].id
  for (const [line, parts] of kits) {
    // Both kits get the same index, the number of `lines`. Their stock is 0, so `add` enters no
    // batch for them.
    const product_id = add(line, ids.length)
    Object.entries(parts).forEach(([model, quantity], at) =>
      bomLines.add({ product_id, child_product_id: partOf(model), quantity, sort: at + 1 }),
    )
  }
  const camping = products.rows.at(-1)!.id
  // Ten sets take ten times the parts: 20 chairs, 10 tables and 40 mugs. Only the first batch
  // found for each part is used, so that one must exist and hold the whole quantity.
  const sources = Object.entries(kits.at(-1)![1]).map(([model, quantity]) => ({
    warebatch_id: listBatches({ productid: partOf(model), haveUsableSurplus: 1 })[0].id,
    num: quantity * 10,
  }))
  // Works on the product added last. Adding another product between the kits and this call would
  // put the sets on the wrong one.
  assemble({ product_id: camping, num: 10, sources }, users.get(5)!, dayjs(daysAgo(6, '14:20')).unix())

  // `alterValue` lists the choices of a menu, separated by `&`; `value` is the preset text. Only
  // the field 色温 is required.
  const field = (group: string, name: string, type: CustomField['type'], alterValue: string, value = '') =>
    customFields.add({
      name,
      type,
      alterValue,
      value,
      available: 1,
      onlyread: 0,
      required: name === '色温' ? 1 : 0,
      targetid: groupOf(group),
      targetType: '产品',
      createTime: daysAgo(500, '09:30'),
    }).id
  const temperature = field('户外照明', '色温', '下拉菜单', '2700K&3000K&4000K&RGB')
  field('户外照明', '防护等级', '文本框', '', 'IP44')
  field('户外花园', '产品认证', '下拉菜单', 'CE&GS&UKCA')
  // Fills in the required field for two products seeded earlier, by their fixed ids, and for the
  // first three lines of this list.
  for (const productid of [1, 5, ...ids.slice(0, 3)]) {
    customFieldValues.add({ customFieldid: temperature, productid, value: '3000K' })
  }
  for (const [amount, discount] of [
    [500, 2],
    [2000, 4],
  ]) {
    productDiscounts.add({ productid: 1, amount, discount, remark: '', gmt_create: daysAgo(200, '11:00') })
  }
}
