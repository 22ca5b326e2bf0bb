/*
 * Adds the suppliers with their contacts, accounts and prices, and offers two lookups to other
 * seeds. `addSupplier` derives most values from an index, so a run gives the same numbers each
 * time, while dates move with today. It copies names and purchase prices from products, which must
 * exist before. `supplierOf` and `forwarder` read the tables filled here and work only after that.
 */
import dayjs from 'dayjs'
import type { SupplierType } from '../../src/purchasing/suppliers/supplierTypes'
import { products, supplierAccounts, supplierContacts, supplierProducts, suppliers } from '../flow/records'
import { storeFile } from '../files'
import { supplierNotes } from '../purchasing/supplierTabs'
import { daysAgo } from '../time'

/** Name, short name, type, province and city, contact, the ids of its products. */
type Firm = [string, string, SupplierType, string, string, string, number[]]

/**
 * The order matters: `forwarder` takes the first firm of type 物流商, and the note in `seedSuppliers`
 * belongs to supplier 1. Product 1 is listed for two firms, so it has two quotations to choose
 * from.
 */
const firms: Firm[] = [
  ['慈溪明晖灯饰有限公司', '明晖灯饰', '供货商', '浙江省', '宁波市', '胡建明', [1, 5]],
  ['安吉藤韵家居有限公司', '藤韵家居', '供货商', '浙江省', '湖州市', '沈月琴', [2, 6]],
  ['永康恒沃杯业有限公司', '恒沃杯业', '供货商', '浙江省', '金华市', '应立军', [3]],
  ['永康拓野户外用品厂', '拓野户外', '供货商', '浙江省', '金华市', '徐志强', [4, 7]],
  ['德化青和陶瓷有限公司', '青和陶瓷', '供货商', '福建省', '泉州市', '苏丽华', [8]],
  ['宁波甬江灯具装配厂', '甬江灯具', '供货商', '浙江省', '宁波市', '邵国平', [9, 1]],
  ['宁波远帆货运代理有限公司', '远帆货代', '物流商', '浙江省', '宁波市', '陈海波', []],
  ['宁波海曙报关行', '海曙报关', '其他', '浙江省', '宁波市', '何俊', []],
  ['宁波迅达国际快递有限公司', '迅达快递', '物流商', '浙江省', '宁波市', '郑海燕', []],
  ['上海汇洲展览服务有限公司', '汇洲展览', '其他', '上海市', '上海市', '顾晓峰', []],
]

/** Adds a supplier with a contact, an account and prices. Phone and account numbers follow from `index`. */
export function addSupplier(
  [companyName, name, type, firstArea, secondArea, contact, goods]: Firm,
  index: number,
  fields?: Partial<(typeof suppliers.rows)[number]>,
) {
  const phone = `1395740${1000 + index}`
  // `fields` is spread last and replaces derived values. A large index needs this: the update time
  // moves nine days per step, 200 days ago at index 0 and 2 at index 22, and from index 23 on it
  // would lie in the future. The level is A for each index divisible by 3, otherwise B.
  const { id } = suppliers.add({
    companyName,
    name,
    level: index % 3 ? 'B' : 'A',
    supplierCode: `GY${String(101 + index)}`,
    evaluationScore: String(92 - index),
    type,
    companyPhone: `0574-5555${2000 + index}`,
    product: goods.map((product) => products.get(product)!.cname).join('、'),
    sourcePlace: firstArea === '福建省' ? '(35909)福建其他' : '(33909)浙江其他',
    country_code: 'CN',
    country_name: '中国',
    firstArea,
    secondArea,
    city: '',
    website: '',
    address: `${firstArea}${secondArea}工业路${18 + index}号`,
    remark: '',
    idrawer: companyName,
    itaxpayerno: `91330200MA2${String(410000 + index * 37)}`,
    iaddress: `${firstArea}${secondArea}工业路${18 + index}号`,
    ibank: '中国农业银行',
    iphone: `0574-5555${2000 + index}`,
    iaccount: `3960 0001 0400 ${1100 + index}`,
    updateTime: daysAgo(200 - index * 9, '11:20'),
    updateUserid: 6,
    ...fields,
  })
  const contactOf = { supplierid: id, email: `sales${index + 1}@supplier.example`, wechat: '', qq: '', remark: '' }
  supplierContacts.add({ ...contactOf, place: 0, name: contact, position: '销售经理', phone })
  supplierAccounts.add({
    supplierid: id,
    name: '对公账户',
    payName: companyName,
    payAccount: `3960 0001 0400 ${1100 + index}`,
    bankName: '中国农业银行',
    bankAddress: `${secondArea}分行`,
    swiftCode: '',
    remark: '',
  })
  // Each product gets a quotation at its own purchase price. These rows are what links products to
  // suppliers; a firm with an empty list, such as a forwarder, gets none.
  for (const productid of goods) {
    supplierProducts.add({
      supplierid: id,
      productid,
      price: products.get(productid)!.purchase,
      deliveryDay: 25,
      remark: '',
      priceUpdateTime: daysAgo(30 + index * 4, '14:00'),
      createTime: dayjs(daysAgo(400)).unix(),
    })
  }
}

/**
 * The last supplier starts as a copy of the first row. Its `id` is set to undefined so that it
 * doesn't carry the first one's id, and fields that aren't listed, such as `type` and
 * `updateUserid`, stay as in the first row.
 */
export function seedSuppliers() {
  firms.forEach((firm, index) => addSupplier(firm, index))

  const name = '验厂报告.txt'
  const text = '2号车间已通过验厂，喷涂线计划明年更换。'
  const file = { name, url: storeFile(name, text), size: Buffer.byteLength(text) }
  // Relies on the first firm having got the id 1.
  const noteFields = { supplierid: 1, createTime: dayjs(daysAgo(60)).unix() }
  supplierNotes.add({ ...noteFields, content: '年度验厂合格，旺季交期要多留一周', file })

  // A supplier without contacts and prices.
  suppliers.add({
    ...suppliers.rows[0],
    id: undefined,
    companyName: 'Nordwind Solartechnik GmbH',
    name: 'Nordwind',
    level: '',
    supplierCode: 'GY201',
    evaluationScore: '',
    companyPhone: '',
    product: 'Solar cells',
    sourcePlace: '',
    country_code: 'DE',
    country_name: '德国',
    firstArea: '',
    secondArea: '',
    city: 'Hamburg',
    website: 'nordwind-solar.example',
    address: 'Speicherstraße 12, 20457 Hamburg',
    idrawer: '',
    itaxpayerno: '',
    iaddress: '',
    ibank: '',
    iphone: '',
    iaccount: '',
    updateTime: daysAgo(130, '10:15'),
  })
}

/** The supplier of a product. If there are several, `turn` chooses one of them. */
export function supplierOf(productid: number, turn = 0): number {
  // Needs at least one quotation: with none, the index is NaN and reading `supplierid` throws.
  // `turn` may be larger than the number of quotations, since it wraps round: with two of them,
  // turn 3 takes the second.
  const quotations = supplierProducts.by('productid', productid)
  return quotations[turn % quotations.length].supplierid
}
/**
 * Returns the first match in the table, although several firms have this type. Before
 * `seedSuppliers` has run there is none, and the `!` hides that from the compiler.
 */
export const forwarder = () => suppliers.find(({ type }) => type === '物流商')!
