/*
 * Fills the lists that documents choose from: currencies, payment terms, kinds of costs,
 * letterheads, banks, shippers, units, tariff codes and templates. Most parts loop over a short
 * literal list and split or spread it into rows. The parts don't read each other's tables, but the
 * company's name and address are shared by letterheads, bank accounts and shippers, so a change
 * there reaches all three.
 */
import dayjs from 'dayjs'
import {
  accountingConfigs,
  banks,
  currencies,
  heads,
  hsCodes,
  orgCosts,
  paymentTerms,
  payTypes,
  rateAdjustments,
  shippers,
  systemTemplates,
  templates,
  units,
} from '../flow/terms'
import { daysAgo, today } from '../time'
import { contractStamp, logo, stamp } from './letterhead'
import { tariff } from './tariff'

/**
 * Unix seconds for a time so many days ago. Tables that keep dates as text use `daysAgo` directly.
 */
const unix = (days: number) => dayjs(daysAgo(days, '10:20')).unix()
/**
 * Keeps five significant digits, not two decimals, so small rates don't vanish: 0.0051 × 1.0042
 * becomes 0.0051214, and 7.1 × 1.0042 becomes 7.1298.
 */
const cents = (amount: number) => Number(amount.toPrecision(5))

export function seedTerms() {
  // The price in CNY of one unit of each currency. CNY itself is added apart, with all rates at 1.
  const rates = {
    USD: 7.1,
    EUR: 7.72,
    GBP: 9.04,
    JPY: 0.0478,
    HKD: 0.908,
    AUD: 4.66,
    CAD: 5.18,
    SGD: 5.43,
    KRW: 0.0051,
    TRY: 0.165,
  }
  const createTime = today() + ' 09:30:00'
  const steady = { buying_rate: 1, selling_rate: 1, buying_price_of_banknote: 1, china_bank_discount_price: 1 }
  currencies.add({ ename: 'CNY', ...steady, createTime })
  for (const [ename, rate] of Object.entries(rates)) {
    // The other prices follow from the buying rate and stay in order around it. For USD, banknotes
    // are at 7.0432, buying at 7.1, the discount price at 7.1128 and selling at 7.1298.
    currencies.add({
      ename,
      buying_rate: rate,
      selling_rate: cents(rate * 1.0042),
      buying_price_of_banknote: cents(rate * 0.992),
      china_bank_discount_price: cents(rate * 1.0018),
      createTime,
    })
  }
  // The two rows show the two ways to adjust a rate: USD has a difference and an empty fixed
  // value, EUR a fixed value and no difference.
  rateAdjustments.add({ ename: 'USD', balance: 0.05, fixValue: '' })
  rateAdjustments.add({ ename: 'EUR', balance: 0, fixValue: 7.65 })

  // `propay` is the percentage paid in advance and `payday` the days of credit. A 30% deposit with
  // the balance in 30 days has 30 in both.
  const terms: [cname: string, ename: string, desc: string, needApprove: 0 | 1, payday: number, propay: number][] = [
    ['电汇30%定金', 'T/T 30% deposit', 'balance against copy of B/L', 0, 0, 30],
    ['全款预付', 'T/T in advance', '100% before production', 0, 0, 100],
    ['即期信用证', 'L/C at sight', 'Irrevocable L/C at sight', 0, 0, 0],
    ['放账30天', 'OA 30 days', '30 days after B/L date', 1, 30, 0],
    ['放账60天', 'OA 60 days', '60 days after B/L date', 1, 60, 0],
    ['付款交单', 'D/P at sight', 'Documents against payment', 1, 0, 0],
    ['30%定金，余款30天', '30% deposit, balance in 30 days', '', 0, 30, 30],
  ]
  // Each term is 20 days younger than the one before: the first is 300 days old, the seventh 180.
  terms.forEach(([cname, ename, desc, needApprove, payday, propay], index) =>
    paymentTerms.add({ cname, ename, desc, needApprove, payday, propay, createTime: unix(300 - index * 20) }),
  )

  accountingConfigs.add({
    purchase_allow: 5,
    freight_allow: 10,
    is_autoclearing: 1,
    balance: 100,
    balance_percent: 0.5,
  })

  const costs = ['海运费 Ocean freight', '内陆运费 Inland freight', '报关费 Customs clearance', '保险费 Insurance']
  for (const cost of [
    ...costs,
    '样品费 Samples',
    '模具费 Tooling',
    '检测费 Testing',
    '银行手续费 Bank charges',
    '折扣 Discount',
  ]) {
    // Splits at the first space only, so English names of several words stay whole: "Ocean
    // freight" is one `ename`. An entry without a space would not match, and the destructuring
    // would throw.
    const [, cname, ename] = /^(\S+) (.+)$/.exec(cost)!
    orgCosts.add({ cname, ename })
  }
  for (const name of ['货款', '定金', '海运费', '报关费', '快递费', '展会费', '佣金']) payTypes.add({ name })

  const company = 'Ningbo Volanda Import & Export Co., Ltd.'
  const address = 'Room 1602, Harbour Tower, 88 Minan Road, Ningbo, China'
  // Shared by both letterheads. The logo is made once here and used twice, while the second
  // company replaces both stamps.
  const head = {
    tel: '+86 574 5555 0188',
    icode: '3302960188',
    e_address: address,
    c_address: '浙江省宁波市鄞州区民安路88号港湾大厦1602室',
    itel: '0574-55550188',
    iaddress: '宁波市鄞州区民安路88号港湾大厦1602室',
    ibankname: '中国银行宁波鄞州支行',
    ibankaccount: '3500 1234 5678 9012',
    logo: logo(),
    stamp: stamp('stamp', '宁波沃岚德进出口有限公司', company),
    stamp2: contractStamp('contract-stamp', '宁波沃岚德进出口有限公司'),
  }
  heads.add({
    ...head,
    name: '沃岚德进出口',
    is_default: 1,
    cname: '宁波沃岚德进出口有限公司',
    ename: company,
    sname: 'WLD',
  })
  // The spread has to stay first, so that the fields after it win. What isn't replaced, such as
  // the invoice address and its bank, is the same as for the first company.
  heads.add({
    ...head,
    name: '沃岚德香港',
    is_default: 0,
    cname: '沃岚德（香港）贸易有限公司',
    ename: 'Volanda (Hong Kong) Trading Limited',
    sname: 'WHK',
    tel: '+852 5555 0166',
    icode: '',
    e_address: 'Unit 9, 21/F, Pier Centre, 12 Canton Road, Kowloon, Hong Kong',
    c_address: '香港九龙广东道12号码头中心21楼9室',
    stamp2: contractStamp('contract-stamp-hongkong', '沃岚德（香港）贸易有限公司'),
    stamp: stamp('stamp-hongkong', '沃岚德（香港）贸易有限公司', 'Volanda (Hong Kong) Trading Limited'),
  })

  const account = { account_holder: company, beneficiary_address: address, other: '' }
  banks.add({
    ...account,
    name: 'Bank of China, Ningbo Branch',
    account_no: '3500 8765 4321 0001',
    swift_code: 'BKCHCNBJ92A',
    address: '139 Yaohang Street, Ningbo, China',
    other: 'USD, EUR',
  })
  // Replaces the account holder by the Chinese name and keeps the shared address of the
  // beneficiary.
  banks.add({
    ...account,
    name: '中国工商银行宁波分行',
    account_no: '3901 2345 6789 0002',
    account_holder: '宁波沃岚德进出口有限公司',
    swift_code: 'ICBKCNBJNBO',
    address: '宁波市海曙区中山西路218号',
  })

  const contact = { contacts: 'Grace Zhou', phone: '+86 574 5555 0175' }
  shippers.add({ ...contact, shipper: company, address, updateTime: unix(200) })
  shippers.add({
    ...contact,
    shipper: company,
    address: 'Warehouse 3, Beilun Logistics Park, Ningbo, China',
    updateTime: unix(60),
  })

  // Both names are single words here, so a plain split at the space is enough.
  for (const unit of '个 PCS,套 SET,箱 CTN,双 PAIR,打 DOZEN,千克 KG,米 M,平方米 SQM,卷 ROLL,包 PACK'.split(',')) {
    const [cname, ename] = unit.split(' ')
    units.add({ cname, ename, remark: ename === 'DOZEN' ? '12个' : '', updateTime: daysAgo(700, '09:20') })
  }
  for (const entry of tariff()) hsCodes.add(entry)

  const standards = [
    [1, 'PI与订单标准模板', '沃岚德PI标准生成模板'],
    [2, '订舱报关资料标准模板', '沃岚德订舱报关资料标准模板'],
    [3, '采购合同标准模板', '沃岚德采购单标准生成模板'],
  ] as const
  // Each type gets two rows, one for Excel with the path of its file and one for PDF with an empty
  // path. The path is built from `file`, not from the name shown.
  for (const [type, name, file] of standards) {
    systemTemplates.add({ type, name, remark: '', target: 'excel', url: `/assets/${file}.xlsx` })
    systemTemplates.add({ type, name, remark: '', target: 'pdf', url: '' })
  }
  const own = [
    [1, '形式发票（带图片）', '含产品图片'],
    [3, '采购合同（含质检条款）', '大货采购使用'],
  ] as const
  for (const [type, name, remark] of own) {
    // Here the name is also the file name in the path, so renaming a template changes its path
    // too.
    templates.add({ type, name, remark, target: 'pdf', url: `/assets/${name}.xlsx` })
  }
}
