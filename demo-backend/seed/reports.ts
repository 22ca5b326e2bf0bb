/*
 * Adds one large order from a fixed past year, plus chart boards for four users and a payment
 * request of last year. Products come first: those already in stock are joined with the ones
 * listed here, and each product without a supplier gets one. The order lines are then built from
 * these rows, the order is added, and `playOrder` receives it with its age in days. Companies,
 * product groups, stock batches and the first suppliers must already be in the tables, because
 * rows are picked from them by name, type or owner.
 */
import dayjs from 'dayjs'
import { companies } from '../customers/records'
import { bomLines, productGroups, products, supplierProducts, suppliers, warebatches } from '../flow/records'
import { boards } from '../reports/board'
import { colors } from './assortment'
import { addSupplier } from './suppliers'
import { addApproval, addOrder, addPayment } from './documents'
import { playOrder } from './flow'
import { addGoods, type Goods } from './products'
import { thisYear } from '../time'

/** The day of a large order. In its year, there are more suppliers and products than a chart can show. */
const day = '2023-03-14'

/** Suppliers for the products that have none yet: town, name, contact. */
const makers = [
  '余姚 启明灯饰 方志明',
  '宁海 晨光照明 王建波',
  '象山 星辉灯饰 李秀英',
  '奉化 彩虹灯串 张国良',
  '余姚 华铜电器 陈美芳',
  '宁海 恒固家具 杨立军',
  '东阳 悠然户外 黄丽琴',
  '象山 金樽五金 周国强',
  '义乌 瓷韵陶瓷 吴晓东',
  '余姚 柔达橡塑 徐海燕',
  '奉化 锦绣家纺 孙伟民',
  '宁海 百味餐具 朱玉兰',
  '义乌 明澈玻璃 马俊杰',
  '东阳 青篁工艺 胡春梅',
  '义乌 巧手竹艺 林志远',
  '奉化 风吟陶艺 郭秋生',
  '象山 海风帆布 何文斌',
  '宁海 宏鼎铸造 高永福',
  '奉化 藤心编织 罗雪梅',
  '东阳 木语木业 梁家豪',
  '义乌 织梦工艺 宋佩玲',
  '宁海 绿庭铁艺 唐志刚',
  '余姚 雪峰搪瓷 许桂芳',
  '义乌 琉光玻璃 邓宏伟',
  '东阳 林间木艺 冯巧云',
  '奉化 暖绒毛纺 曹建国',
  '象山 田园编织 彭丽萍',
]

/** Products of the large order. Two have the same name. */
const goods: Goods[] = [
  ['竹编灯笼', 'Bamboo Lantern', 'BL-20', '20 × 30 cm, bamboo', 6.8, 46, '个', '9405500000'],
  ['竹编灯笼', 'Bamboo Lantern', 'BL-35', '35 × 50 cm, bamboo', 11.5, 79, '个', '9405500000'],
  ['陶瓷风铃', 'Ceramic Wind Chime', 'WC-06', '6 chimes, 42 cm', 4.2, 29, '个', '6913900000'],
  ['棉麻吊床', 'Canvas Hammock', 'CH-02', '200 × 150 cm, cotton canvas', 14.5, 99, '个', '6306909000'],
  ['铸铁烛台', 'Cast Iron Candle Holder', 'CI-11', '3 arms, 28 cm', 8.6, 59, '个', '8306299000'],
  ['藤编灯罩', 'Rattan Lampshade', 'RL-40', 'Ø 40 cm, E27', 9.4, 64, '个', '9405990000'],
  ['相思木砧板', 'Acacia Chopping Board', 'AB-35', '35 × 24 cm, oiled', 7.1, 48, '个', '4419900000'],
  ['编织挂毯', 'Woven Wall Hanging', 'WH-60', '60 × 90 cm, cotton', 6.2, 42, '个', '5805009000'],
  ['铁艺花架', 'Iron Plant Stand', 'PS-70', '70 cm, 3 shelves', 12.8, 87, '个', '9403200000'],
  ['搪瓷水壶', 'Enamel Kettle', 'EK-15', '1.5 l, enamelled steel', 8.9, 61, '个', '7323940000'],
  ['玻璃风灯', 'Glass Storm Lantern', 'SL-28', '28 cm, for candles', 10.2, 70, '个', '9405500000'],
  ['木质鸟屋', 'Wooden Bird House', 'BH-01', '18 × 24 cm, pine', 5.6, 38, '个', '4421999090'],
  ['羊毛盖毯', 'Wool Throw', 'WT-13', '130 × 170 cm, lambswool', 16.4, 112, '个', '6301200090'],
  ['野餐篮', 'Picnic Basket', 'PB-04', 'for 4 persons', 22.5, 154, '个', '4602190000'],
]

/** The charts on the board in the office: this month at the top, the year below. */
const board = [
  { start: 0, end: 63, code: 11 },
  { start: 4, end: 67, code: 91 },
  { start: 8, end: 71, code: 31 },
  { start: 72, end: 137, code: 71 },
  { start: 78, end: 143, code: 101 },
]

/** An order for almost all products, each from another supplier. The lanterns are sold below their cost. */
export function seedReports() {
  // Earlier than `day`, so the added products and suppliers are older than the order that uses
  // them.
  const created = '2022-09-05 10:00:00'
  // A price of zero is dropped like a missing one. Products with a bill of materials are left out,
  // and so are those without a stock batch.
  const stocked = products.filter(
    ({ id, price }) => !!price && !!warebatches.by('productid', id).length && !bomLines.by('product_id', id).length,
  )
  const [{ id: product_group_id }] = productGroups.by('name', '家居日用')
  // The colours start again when their list is used up, so `goods` may be longer than `colors`.
  const added = goods.map((product, at) =>
    addGoods(
      product,
      [12, 54, 42, 38, 11.5, 10.5],
      { product_group_id, gmt_create: created },
      colors[at % colors.length],
    ),
  )
  const sold = [...stocked, ...added.map((id) => products.get(id)!)]

  // This has to follow `addGoods`, or the new products would not be checked. Each product found
  // takes its own entry of `makers`, so that list must be at least as long as this one: past its
  // end, `split` would be called on undefined.
  const withoutSupplier = sold.filter(({ id }) => !supplierProducts.by('productid', id).length)
  withoutSupplier.forEach(({ id }, index) => {
    const [town, name, contact] = makers[index].split(' ')
    const city = '义乌东阳'.includes(town) ? '金华市' : '宁波市'
    const supplierFields = { level: 'C', supplierCode: `GY${301 + index}`, evaluationScore: '', updateTime: created }
    // Starting at 100 keeps the derived phone and account numbers apart from those of the first
    // firms. It would also give the code GY201, which another supplier has, a score of 92 - 100 =
    // -8 and an update time in the future, so `supplierFields` replaces all three.
    addSupplier([`${town}${name}厂`, name, '供货商', '浙江省', city, contact, [id]], 100 + index, supplierFields)
  })

  const [buyer] = companies
    .filter(({ user_id, isOpen }) => user_id === 4 && !isOpen)
    .sort((one, other) => (one.gmt_create ?? '').localeCompare(other.gmt_create ?? ''))
  // Amounts run from 120 to 360 in steps of 40 and then repeat: index 6 gives 360, index 7 gives
  // 120 again. Spreading `false` adds nothing, so only BL-20 carries a price of its own, half of
  // 46.
  const lines = sold.map(({ id, model_number, price }, index) => ({
    product_id: id,
    amount: 120 + 40 * (index % 7),
    ...(model_number === 'BL-20' && { price: price! / 2 }),
  }))
  const order = addOrder('fair of 2023', { company_id: buyer.id, gmt_create: `${day} 10:20:00`, delivery: 45 }, lines)
  // The difference is cut to whole days and grows with the date on which the data is seeded.
  playOrder(order, 'fair of 2023', dayjs().diff(day, 'day'))

  for (const user_id of [1, 2, 8, 10]) boards.add({ user_id, content: JSON.stringify(board) })

  // Costs that belong to no order or shipment.
  const [broker] = suppliers.by('type', '其他')
  // Counted from the current year, so the date is in the past on whatever day the seed runs. The
  // request and its approval share it.
  const requestedAt = `${thisYear() - 1}-03-12 10:00:00`
  const fee = {
    supplierid: broker.id,
    money: 12000,
    created: requestedAt,
    payType: '报关费',
    purpose: '年度报关服务费',
  }
  const request = addPayment('customs services', { ...fee, user_id: 5 }, [])
  addApproval('payapply', request.id, [5, 10], requestedAt)
}
