/*
 * Builds the catalogue of example products, with groups, pictures, carton units and the parts of
 * one kit. seedProducts first adds the groups, whose ids the products need, then walks through
 * goods and takes the carton, colour and group at the same index, so these four lists must stay
 * equally long and in the same order. addGoods turns each entry into a full product, has its
 * picture drawn and stores the carton as a unit. The parts of the kit are added last, by product
 * ids that follow from the order of goods.
 */
import type { ProductGroup } from '../../src/products/products.types'
import { departments } from './organisation'
import { bomLines, productFiles, productGroups, products, productUnits, type StoredProduct } from '../flow/records'
import { storeFile } from '../files'
import { daysAgo } from '../time'

/** Name in both languages, model, specification, sale price in USD, purchase price in CNY, unit, HS code. */
export type Goods = [string, string, string, string, number, number, string, string]

/**
 * The products of `seedFlow`, in the order of their ids. Add new ones elsewhere: these determine all example orders.
 */
export const goods: Goods[] = [
  ['太阳能花园灯', 'Solar garden lantern', 'SL-120', '30 lm, warm white, 22 cm', 6.4, 44, '个', '9405410000'],
  ['藤编吊椅', 'Rattan hanging chair', 'RC-08', 'PE rattan, steel frame, 150 kg', 58, 398, '个', '9401790000'],
  ['不锈钢保温瓶', 'Stainless steel bottle', 'SB-750', '750 ml, double wall', 4.2, 28.8, '个', '7323930000'],
  ['折叠露营桌', 'Folding camping table', 'CT-60', '60 × 40 cm, aluminium', 17.5, 120, '个', '9403200000'],
  ['LED灯串', 'LED string lights', 'LS-10M', '10 m, 100 LED, IP44', 3.9, 26.8, '个', '9405420090'],
  ['竹编收纳篮', 'Bamboo storage basket', 'BB-3', 'set of 3', 8.6, 59, '套', '4602110000'],
  ['手摇遮阳伞', 'Parasol with crank', 'PU-300', '3 m, polyester 180 g', 34, 233, '个', '6601100000'],
  ['陶瓷花盆', 'Ceramic plant pot', 'CP-24', 'Ø 24 cm, matt grey', 5.1, 35, '个', '6913900000'],
  ['庭院灯光套装', 'Garden light set', 'GS-21', '2 lanterns, 1 string of lights', 17.9, 122, '套', '9405410000'],
]
/**
 * A unit missing here gives the product an undefined unitEname.
 */
const unitNames: Record<string, string> = { 个: 'PCS', 套: 'SET', 箱: 'CTN' }
/** Pieces in a carton, its size in cm, gross and net weight in kg. */
const cartons = [
  [24, 60, 40, 46, 13.5, 12],
  [1, 112, 62, 34, 17, 15],
  [24, 52, 36, 30, 11, 10],
  [4, 64, 44, 30, 12.6, 11.8],
  [40, 48, 40, 36, 12, 11],
  [6, 46, 46, 62, 8, 7],
  [2, 158, 24, 22, 13, 12.2],
  [8, 54, 54, 28, 17, 16],
  [8, 60, 40, 42, 10.5, 9.5],
]
const colors = ['#f2b84b', '#b98a5e', '#8fa3b0', '#6f9f8a', '#e58f65', '#c9a66b', '#5f8fc4', '#9a9aa6', '#d6a2c2']

/**
 * For parts drawn as outlines: the group in picture has a stroke width of 0, so these turn the
 * stroke on and the fill off.
 */
const line = 'fill="none" stroke-width="8"'
/** Drawings of the products, by the beginning of the HS code. */
const shapes: [codes: RegExp, drawing: string][] = [
  [
    /^9405|^8306/,
    `<path d="M98 62h44l18 24H80zM72 162h96v12H72z"/><path d="M88 90h64v68H88z" opacity=".5"/><path d="M104 60a16 20 0 0 1 32 0" ${line}/>`,
  ],
  [
    /^9401/,
    '<path d="M76 44h14v130H76zM150 112h14v62h-14zM76 104h88v16H76z"/><path d="M90 52h8v48h-8z" opacity=".5"/>',
  ],
  [/^9403/, '<path d="M52 84h136v16H52z"/><path d="M70 100h12v74H70zM158 100h12v74h-12z" opacity=".6"/>'],
  [/^6601/, `<path d="M46 106a74 62 0 0 1 148 0z"/><path d="M120 106v68M100 174h40" ${line}/>`],
  [
    /^6306/,
    `<path d="M46 70c34 76 114 76 148 0l-10 48c-34 48-94 48-128 0z"/><path d="M46 70v104M194 70v104" ${line}/>`,
  ],
  [
    /^(58|63)/,
    '<path d="M70 50h100v116H70z"/><path d="M70 72h100v12H70zM70 132h100v12H70z" fill="#fff" opacity=".6"/>',
  ],
  [
    /^4421/,
    '<path d="M120 46l66 56H54z"/><path d="M70 106h100v68H70z" opacity=".6"/><circle cx="120" cy="136" r="15" fill="#fff"/>',
  ],
  [/^46/, `<path d="M58 104h124l-14 70H72z"/><path d="M80 104a40 52 0 0 1 80 0" ${line}/>`],
  [/^(69|70)/, '<path d="M68 68h104l-8 20H76z"/><path d="M82 92h76l-16 82H98z" opacity=".8"/>'],
  [/^(73|3924)/, '<path d="M104 42h32v20h-32z" opacity=".6"/><path d="M100 66h40l12 22v86H88V88z"/>'],
  [
    /^/,
    '<path d="M62 78l58-26 58 26-58 26z" opacity=".6"/><path d="M62 84l55 25v65l-55-26zM178 84l-55 25v65l55-26z"/>',
  ],
]

/**
 * Draws a product as an SVG in one colour, with the model below it, and stores it as a file. The
 * first pattern that fits the HS code decides the shape: 4602110000 fits nothing before the
 * pattern for 46 and gets the basket. The model goes into the drawing as it is, so it must not
 * contain an angle bracket or an ampersand.
 */
export function picture(model: string, color: string, hs_code: string) {
  // The last pattern fits any code, even an empty one, so find never returns undefined.
  const [, shape] = shapes.find(([codes]) => codes.test(hs_code))!
  const drawing =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 240"><rect width="240" height="240" fill="#f4f6f8"/>' +
    `<g fill="${color}" stroke="${color}" stroke-width="0">${shape}</g><text x="120" y="212" text-anchor="middle" ` +
    `font-size="24" font-family="sans-serif" fill="#4a5560">${model}</text></svg>`
  const name = model + '.svg'
  // The length counts characters, which equals the bytes of the file as long as the model is
  // ASCII.
  return { type: '图片' as const, name, url: storeFile(name, drawing, `product-${name}`), size: drawing.length }
}

/** Adds a product with its picture, and with the carton as a second unit. */
export function addGoods(
  [cname, ename, model_number, standard, price, purchase, unitCname, hs_code]: Goods,
  [packNum, length, width, height, weight, netweight]: number[],
  fields: Partial<StoredProduct>,
  color?: string,
) {
  // The values of fields come last and so replace any default here, such as the group 0 or the
  // creation date. productCode reads products.next before the row is added.
  const { id } = products.add({
    cname,
    ename,
    productCode: `P${1000 + products.next}`,
    product_group_id: 0,
    model_number,
    unitCname,
    unitEname: unitNames[unitCname],
    market: '出口内销',
    price_term: 'FOB',
    delivery: 30,
    supplierName: cname,
    attribute: '',
    stockalert: null,
    url: color ? `https://www.velmora-trade.example/${model_number}` : '',
    is_del: 0,
    standard,
    defined_standard: '',
    supplierDigest: `${cname} ${model_number}`,
    technical_description: '',
    price_type: 1,
    currency: 'USD',
    price,
    purchaseCurrency: 'CNY',
    purchase,
    purchaseValidDate: '',
    basic_profit: 18,
    lastEditPurchaseUserid: 6,
    lastEditPurchaseTime: daysAgo(40, '10:00'),
    production_cost: 0,
    allowShippingDeviation: 1,
    hs_code,
    VAT_rate: 13,
    export_rebate_rate: 13,
    export_tax_rate: 0,
    minCount: 100,
    discount_low: 3,
    discount_medium: 6,
    discount_high: 12,
    clearanceName: cname,
    clearanceType: model_number,
    clearanceUnit: unitCname,
    cuConversion: 1,
    originPlace: '',
    originPlace2: '',
    sourcePlace: '(33909)浙江其他',
    originCountry: '中国',
    clearanceOther: '',
    clearanceInfo: '',
    pack_name: '纸箱',
    guarante_day: 365,
    packNum,
    length,
    width,
    height,
    weight,
    netweight,
    packinst: '',
    gmt_create: daysAgo(300, '10:00'),
    ...fields,
  })
  // Without a colour the product gets neither a picture nor, above, a url.
  if (color) productFiles.add({ source_id: id, ...picture(model_number, color, hs_code) })
  // A carton of one piece would be the same as the piece itself, so the hanging chair gets no
  // second unit. The lantern gets one with beishu 24.
  if (packNum > 1) {
    productUnits.add({
      productid: id,
      cname: '箱',
      ename: 'CTN',
      beishu: packNum,
      remark: '',
      createTime: daysAgo(800, '10:00'),
    })
  }
  return id
}

/** Adds a group of products, for all departments that have no departments below them. */
export function addGroup(name: string, parentid = 0, fields?: Partial<ProductGroup>) {
  // A department is left out as soon as another one names it as parent_id. The fields can still
  // replace the resulting depidlist.
  const lowest = departments.filter(({ id }) => !departments.by('parent_id', id).length)
  return productGroups.add({ name, key_words: '', parentid, depidlist: lowest.map(({ id }) => id), ...fields }).id
}

export function seedProducts() {
  // Must be added first, as the next two groups take its id as their parent.
  const outdoor = addGroup('户外花园')
  const groups = [addGroup('户外照明', outdoor), addGroup('户外家具', outdoor), addGroup('家居日用')]
  // Position in groups for each product: the last one, the light set, has 0 and lands in 户外照明.
  const ofGroup = [0, 1, 2, 1, 0, 2, 1, 2, 0]

  goods.forEach((product, index) => {
    // The remainders spread the cases: products at index 0, 3 and 6 get a stock alert at 200,
    // those at 3 and 7 the price_type 2. Creation dates run from 900 days ago down to 660.
    const fields: Partial<StoredProduct> = {
      product_group_id: groups[ofGroup[index]],
      stockalert: index % 3 ? null : 200,
      price_type: index % 4 === 3 ? 2 : 1,
      lastEditPurchaseTime: daysAgo(40 + index, '10:00'),
      gmt_create: daysAgo(900 - index * 30, '10:00'),
    }
    addGoods(product, cartons[index], fields, colors[index])
  })
  // Product 9 is the light set, made of two lanterns (1) and one string of lights (5). The ids fit
  // only if the goods were the first products added.
  bomLines.add({ product_id: 9, child_product_id: 1, quantity: 2, sort: 1 })
  bomLines.add({ product_id: 9, child_product_id: 5, quantity: 1, sort: 2 })
}
