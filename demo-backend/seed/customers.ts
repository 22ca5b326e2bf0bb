/*
 * Fills the customer area with example records: settings, word lists, regions, customers with
 * contacts and history, leads and an address book. `seedCustomers` adds the lists first and then
 * handles one customer at a time: company, contacts, summaries, log. The summaries name the first
 * contact, so the contacts must exist by then. Random numbers restart with each customer's name,
 * so one customer's draws don't disturb the next. The order of draws within a customer still
 * matters: an extra one changes every value drawn after it. Dates count back from today, so the
 * records don't grow old.
 */
import dayjs from 'dayjs'
import { countryByCode, countries, type Country } from '../countries'
import {
  addressContacts,
  areas,
  comments,
  companies,
  companyLogs,
  contacts,
  dictionary,
  labels,
  leads,
  poolSettings,
  scales,
  summaries,
  type Lead,
  type StoredCompany,
} from '../customers/records'
import { storeFile } from '../files'
import { pickSome, randomBelow, randomItem, restartRandom, timeOfDay } from '../random'
import { daysAgo, now } from '../time'
import { longNames, places } from './customerNames'
import { goods } from './products'

/**
 * `names` looks a list up by its position, so the entry for type 1 must come first, and so on
 * without gaps. The order of the words matters too: `addCompany` takes the first three of list 2
 * for customers who haven't ordered yet.
 */
const dictionaries: [type: 1 | 2 | 3 | 4, names: string][] = [
  [1, '园艺用品 户外休闲 家居装饰 灯具照明 超市零售 电商 批发'],
  [2, '初次联系 已报价 寄样中 已成单 稳定返单 暂停合作'],
  [3, '进口商 批发商 零售商 品牌商 电商卖家 代理商'],
  [4, '展会 网站留言 广交会 外贸平台 海关数据 沃岚德智搜 客户介绍 主动开发'],
]
const names = (type: number) => dictionaries[type - 1][1].split(' ')

/** Regions, and the codes of their countries. The last region gets all countries that no other one has. */
export const regions: [name: string, codes: string][] = [
  ['北美', 'US CA MX BM GL PM'],
  [
    '中美洲',
    'GT BZ SV HN NI CR PA CU JM HT DO PR BS BB TT GD LC VC AG DM KN AI MS TC VG VI KY AW CW SX BQ MF BL GP MQ',
  ],
  ['南美', 'BR CL AR PE CO EC BO PY UY VE GY SR GF FK GS'],
  ['西欧', 'GB FR DE NL BE AT CH IE LU LI MC GG JE IM'],
  ['北欧', 'NO SE DK FI IS FO AX SJ EE LV LT'],
  ['南欧', 'ES IT PT GR TR MT CY AD SM VA GI HR SI BA ME MK AL RS'],
  ['东欧', 'PL CZ SK HU RO BG MD UA BY RU'],
  ['东亚', 'CN JP KR HK TW MO MN KP'],
  ['东南亚', 'SG MY TH VN ID PH KH LA MM BN TL'],
  ['南亚', 'IN PK BD LK NP BT MV AF'],
  ['中东', 'AE SA QA KW BH OM YE IR IQ IL JO LB SY PS'],
  ['中亚', 'KZ UZ TM KG TJ AZ GE AM'],
  [
    '非洲',
    'ZA KE DZ AO BJ BW BF BI CV CM CF TD KM CG CD CI DJ EG GQ ER SZ ET GA GM GH GN GW LS LR LY MG MW ML MR MU YT MA ' +
      'MZ NA NE NG RE RW SH ST SN SC SL SO SS SD TZ TG TN UG EH ZM ZW IO TF',
  ],
  ['大洋洲', ''],
]

/**
 * `addSummaries` picks from this list for type 1, from `sent` for type 2 and from `notes` for type
 * 3. Adding a text changes which ones are picked for the existing customers.
 */
const received = [
  'Compares three offers for parasols and asks for 3% off on 600 pieces.',
  'Needs the test report for IP44 before the order can be placed.',
  'Would like to add 200 ceramic pots to the running order.',
  'Asks whether the container can be shared with their partner in the next city.',
  'Thanks for the quick help; the goods arrived in good condition.',
  '客户希望付款方式改为30%定金、70%见提单副本。',
  '客户询问竹编收纳篮能否定制尺寸，首单约2000套。',
  '客户催促PI，要求今天内发出。',
  'Asks for the best price on 1 × 40HQ of garden lanterns, delivery before the spring season.',
  'Confirms the colour card and wants the carton marks in two languages.',
  'Their bank has released the deposit; the swift copy is attached to the mail.',
  'Wants to know whether the string lights can be delivered with a UK plug.',
  '客户确认了包装设计，要求外箱加贴条码，并询问能否提前一周出货。',
  '客户反馈上批货物有3件破损，希望在下个订单中补发。',
]
const sent = [
  'PI for the spring order sent, deposit due within seven days.',
  'Photos of the finished goods sent, inspection is planned for Monday.',
  'Offered a new price for the folding tables: 2% lower from 1,000 pieces.',
  'Asked for feedback on the last shipment and introduced the new catalogue.',
  '已回复客户关于验厂报告的问题，并附上证书。',
  '已确认唛头和条码，安排下周装柜。',
  'Quotation for hanging chairs sent, valid for 30 days, FOB Ningbo.',
  'Sent the packing list and the draft of the bill of lading for confirmation.',
  '已发送最新产品目录和FOB宁波报价，等待客户确认数量。',
  '告知客户船期调整，新的开船日为下周五。',
]
const notes = [
  '客户推荐了一位当地的批发商，需要跟进。',
  'Met at the fair: interested in the whole outdoor range, send the price list on Monday.',
  'Buyer is on leave until the end of the month, her colleague decides on small orders.',
  '客户反馈市场上同款产品降价，需要重新核算成本。',
  '电话沟通：客户计划下月来工厂验厂，需要提前安排接机和酒店。',
  '展会上见面，对户外灯具系列很感兴趣，回国后会发询盘。',
  'Call with the buyer: decision about the spring range falls next week.',
  'Video meeting: showed the new parasol, they want a price for 500 pieces.',
]
/**
 * Takes the place of a usual text in about one of forty summaries, so that long content occurs
 * too.
 */
const long =
  'Long call about next year: they merge the purchasing of their eleven garden centres and look for one supplier for ' +
  'lanterns, parasols and hanging chairs. They need a price list by quarter, a fixed lead time of 45 days, drop tests for ' +
  'every carton, product photos without a background and a contact who answers on the same day. The first order would be ' +
  'three containers in February; the competitor from Vietnam is 4% cheaper, but had two late shipments this year.'

/**
 * Makes a name usable in mail addresses and domains. Normalising splits an accented letter into
 * letter and accent, and the accent is then dropped with the punctuation. Letters such as ø or ł
 * don't split that way and are replaced by hand first; otherwise they would vanish. "Łódź" becomes
 * "lodz".
 */
const ascii = (text: string) =>
  text
    .replace(/[øØ]/g, 'o')
    .replace(/[łŁ]/g, 'l')
    .replace(/[đĐ]/g, 'd')
    .replace(/ı/g, 'i')
    .replace(/æ/g, 'ae')
    .normalize('NFD')
    .replace(/[^\w\s-]/g, '')
    .toLowerCase()

/**
 * Uses the first two words only: "Casa Mirador S.L." gives "casa-mirador.example". Two companies
 * that share these words get the same domain.
 */
const domainOf = (name: string) => ascii(name).split(/\s+/).filter(Boolean).slice(0, 2).join('-') + '.example'

/** The customers' owners, in turn. The two salespeople have most customers. */
const owners = [3, 4, 3, 4, 2, 3, 4, 1]

/**
 * Adds one customer. `index` sets the customer code and the owner, and index 0 gets fixed values
 * for its age and level. The properties below are drawn in the order in which they are written, so
 * moving one changes the others.
 */
function addCompany(index: number, name: string, code: string, pooled: boolean): StoredCompany {
  // The country must occur in `places`; otherwise reading its city fails.
  const { city, dial } = places.find((place) => place.code === code)!
  const domain = domainOf(name)
  // Five of six customers are known for more than two years.
  const drawnNumber = index && randomBelow(900)
  // Draws below 150, one in six, give 20 to 765 days in steps of five. The others run from 840
  // days (150) to 1214 days (899). The first customer is always 860 days old.
  const daysKnown = !index ? 860 : drawnNumber < 150 ? 20 + 5 * drawnNumber : 765 + Math.floor(drawnNumber / 2)
  // Levels 1, 2 and 3 get one sixth each and level 4 gets the remaining half, because the draws 3,
  // 4 and 5 all end there.
  const levelid = index ? 1 + Math.min(3, randomBelow(6)) : 1
  // Some prospects are new this year.
  const age = levelid === 4 && !pooled && daysKnown % 2 ? 1 + (daysKnown % 225) : daysKnown
  const owner = pooled ? 0 : owners[index % owners.length]
  const [, product] = randomItem(goods)
  // Levels 1 and 2 are the customers with orders: they may owe money and have a credit limit of
  // 1,200,000 or 800,000. A pooled customer has owner 0 and keeps his former salesperson in
  // `formerUser`, which `addLog` uses.
  return companies.add({
    name,
    brand: randomBelow(3) ? '' : name.split(' ')[0],
    companyCode: `KH${String(1001 + index)}`,
    country_id: countryByCode(code).id,
    firstArea: city,
    city: '',
    levelid,
    jinzhan: levelid < 3 ? randomItem(['已成单', '稳定返单']) : randomItem(names(2).slice(0, 3)),
    type: randomItem(names(3)),
    source: randomItem(names(4)),
    source_detail: '',
    industry: randomItem(names(1)),
    url: `https://www.${domain}`,
    product,
    labelids: pickSome([1, 2, 3, 4, 5], randomBelow(3)).join(','),
    socials: randomBelow(3)
      ? '{}'
      : JSON.stringify({ linkedin: `https://linkedin.example/company/${domain.split('.')[0]}` }),
    phone: `${dial} ${200 + randomBelow(700)} ${1000 + randomBelow(9000)}`,
    address: `${1 + randomBelow(180)} ${randomItem(['Park Road', 'Market Street', 'Station Square', 'Mill Lane'])}, ${city}`,
    remark: randomBelow(5)
      ? ''
      : randomItem(['付款及时，注意包装质量', '每年春季集中采购', 'Prefers calls in the morning']),
    allowDebt: levelid < 3 ? 1 : 0,
    payName: randomBelow(4) ? '' : name,
    user_id: owner,
    isOpen: pooled ? 1 : 0,
    formerUser: pooled ? randomItem([3, 4]) : 0,
    poolDep: pooled ? 2 : 0,
    creditLimit: levelid < 3 ? (4 - levelid) * 400000 : 0,
    shareids: owner === 3 && !randomBelow(6) ? '4' : owner === 4 && !randomBelow(6) ? '3,5' : '',
    fouceids: owner && !randomBelow(5) ? String(owner) : '',
    gmt_create: daysAgo(age, timeOfDay()),
  })
}

function addContacts({ id, name, country_id }: StoredCompany) {
  const { firstNames, lastNames, dial } = places.find(({ code }) => countryByCode(code).id === country_id)!
  const count = 1 + randomBelow(3)
  for (let place = 0; place < count; place++) {
    // First and last names move on together from the company's id, so neighbouring companies start
    // with different people. The modulo keeps the position inside lists of any length.
    const first = firstNames[(id + place) % firstNames.length]
    const last = lastNames[(id + place) % lastNames.length]
    const number = `${dial}${600000000 + randomBelow(99999999)}`
    contacts.add({
      company_id: id,
      place,
      name: `${first} ${last}`,
      sex: '未设置',
      email: `${ascii(first)}.${ascii(last)}@${domainOf(name)}`,
      effect: randomItem(['有效', '有效', '有效', '未知', '']),
      position: randomItem(['Purchasing Manager', 'Buyer', 'Owner', 'Import Manager', 'Category Manager']),
      phone: number,
      whatsapp: randomBelow(2) ? number : '',
      unsubscribe: '否',
      bounce: '否',
      linkedin: randomBelow(2) ? `https://linkedin.example/in/${ascii(first)}-${ascii(last)}` : '',
    })
  }
}

function addSummaries(company: StoredCompany) {
  const [contact] = contacts.filter(({ company_id }) => company_id === company.id)
  // Counts whole days up to the start of today. A customer created ten days ago at 10:00 gives 9,
  // and the draw below then reaches 8 at most, so no summary is older than its customer.
  const age = dayjs().startOf('day').diff(company.gmt_create, 'day')
  for (let count = randomBelow(7); count > 0; count--) {
    // Types 1 and 2 are listed twice, which makes each of them twice as frequent as type 3.
    const type = randomItem([1, 1, 2, 2, 3] as const)
    const content = randomBelow(40) ? randomItem({ 1: received, 2: sent, 3: notes }[type]) : long
    // The inner draw sets a random upper limit for the outer one, so recent dates are more
    // frequent than old ones.
    const [ago, time] = [randomBelow(Math.min(age, 1 + randomBelow(400))), timeOfDay()]
    // A time drawn for today may still lie ahead. Such a summary moves to yesterday.
    const gmt_create = daysAgo(daysAgo(ago, time) > now() ? 1 : ago, time)
    // Type 3 has no contact and no `uniqueValue`. Pooled customers have no owner, so their
    // summaries go to user 3.
    summaries.add({
      companyid: company.id,
      type,
      user_id: company.user_id || 3,
      contact_name: type === 3 ? '' : (contact.name ?? ''),
      content,
      email_date: gmt_create,
      gmt_create,
      isOpen: type === 2 && randomBelow(2) ? 1 : 0,
      uniqueValue: type === 3 ? '' : `&email=${contact.email}&date=${gmt_create.slice(0, 10)}`,
    })
  }
}

/** Logs how the customer came to its owner or into the public pool. */
function addLog(company: StoredCompany) {
  const { id, gmt_create = '', formerUser } = company
  // The first entry has the same date as the customer. It names the owner, for a pooled customer
  // the former one, and user 1 if there is neither.
  companyLogs.add({ companyid: id, type2: 2, content: '', user_id: company.user_id || formerUser || 1, gmt_create })
  if (formerUser) {
    const [type2, content] = randomItem([
      [6, '客户暂时没有采购计划'],
      [14, '超过90天未联系'],
      [13, '超过180天未成单'],
    ] as const)
    // Only type 6 names the former owner. The other two give a time limit as their reason and
    // carry user 0.
    const user_id = type2 === 6 ? formerUser : 0
    companyLogs.add({ companyid: id, type2, content, user_id, gmt_create: daysAgo(1 + randomBelow(15), timeOfDay()) })
  }
}

/** Notes with files. */
function addFiles({ id }: StoredCompany) {
  // The second name contains spaces, brackets, a percent sign and Chinese characters, which file
  // names in links have to cope with. The size is counted in bytes, not in characters.
  const files = [
    ['Carton marks.txt', 'HARBOUR & PINE\nBRISTOL\nC/NO. 1-UP\nMADE IN CHINA\n'],
    ['供应商 调查表 (2026) 100%.csv', 'Question,Answer\nLead time,45 days\nMOQ,200 pcs\n'],
  ].map(([name, content]) => ({ name, url: storeFile(name, content), size: Buffer.byteLength(content) }))
  comments.add({ companyid: id, content: '外箱唛头，客户已确认', file: files[0], gmt_create: daysAgo(6, '10:12') })
  comments.add({ companyid: id, content: '供应商问卷', file: files[1], gmt_create: daysAgo(3, '16:40') })
}

function addAddressBook() {
  const people = [
    ['陈海波', '宁波远帆货运代理', 'chen@yuanfan.example', '操作经理', '货代', '公开'],
    ['Marta Lindqvist', 'Baltic Surveyors', 'marta@baltic-surveyors.example', 'Inspector', '验货', '公开'],
    ['孙丽', '江北印刷包装厂', 'sunli@jiangbei-print.example', '销售', '包装', '公开'],
    ['何俊', '宁波海曙报关行', 'hejun@haishu-customs.example', '报关员', '报关', '公开'],
    ['Peter Hollund', 'Fair Stand Builders', 'peter@stand-builders.example', 'Project Manager', '展台搭建', '私有'],
  ] as const
  people.forEach(([name, company, email, department, type, attr], index) => {
    const phone = `1390000${1000 + index}`
    // Even positions belong to user 1 and odd ones to user 3, so the one private entry, the fifth,
    // is user 1's.
    addressContacts.add({ name, company, email, department, type, attr, phone, remark: '', user_id: index % 2 ? 3 : 1 })
  })
}

/** A customer with three notes, all of this month. */
function addThreeNotes(company: StoredCompany) {
  const monthStart = dayjs().startOf('month').format('YYYY-MM-DD 00:00:00')
  const texts = [
    'First call: wants a price for 800 solar lanterns, FOB Ningbo.',
    'Quotation sent, valid until the end of next month.',
    '客户询问交货期和包装方式，已回复45天。',
  ]
  texts.forEach((content, index) => {
    const time = daysAgo(9 - index * 4, '14:20')
    // The notes are meant for 9, 5 and 1 days ago, but never before this month. On the 4th, the
    // first two move to the start of the 1st and only the third keeps its date. Both values are
    // texts with the year first, so comparing them as texts works.
    const gmt_create = time > monthStart ? time : monthStart
    summaries.add({
      companyid: company.id,
      type: 3,
      user_id: company.user_id,
      contact_name: '',
      content,
      email_date: gmt_create,
      gmt_create,
      isOpen: 0,
      uniqueValue: '',
    })
  })
}

function addLead(fields: Pick<Lead, 'user_id' | 'company_name' | 'contact_person' | 'engine' | 'country'>) {
  // Joins the name into one word before making the domain: "Casa Mirador S.L." gives
  // "casamiradorsl.example". All leads of a company share the domain.
  const domain = domainOf(fields.company_name!.replace(/\W+/g, ''))
  // Only the first space of the person's name becomes a dot, which is enough for a first and a
  // last name. `addBuyingGroup` needs the returned id.
  return leads.add({
    ...fields,
    web: `https://www.${domain}`,
    email: `${ascii(fields.contact_person!).replace(' ', '.')}@${domain}`,
    effect: randomItem(['有效', '未知', '高风险', '']),
    phone: '',
    position: randomItem(['Buyer', 'Owner', 'Sales Manager']),
    label: randomItem(['重点', '', '展会跟进']),
    source_type: '进口商',
    product: randomItem(goods)[1],
    back_email: '否',
    unsubscribe: '否',
    star: randomItem(['', '3', '3.5', '5']),
    remark: '',
    last_sendmail: randomBelow(3) ? '' : daysAgo(1 + randomBelow(40)),
    gmt_create: daysAgo(randomBelow(120), timeOfDay()),
  })
}

function addLeads() {
  const engines = ['海关数据', '广交会', '沃岚德智搜', '展会']
  const companyNames = [
    'Amberwick Stores',
    'Brookhaven Patio',
    'Casa Mirador',
    'Delta Lumen',
    'Eastgate Living',
    'Fernhill Depot',
  ]
  // Three leads in a row share a company, which makes 22 companies. The six names are combined
  // with one legal form after another: group 21 is "Delta Lumen LLC". The four forms last for 72
  // leads; beyond that the name would end in "undefined".
  for (let index = 0; index < 66; index++) {
    const { code, firstNames, lastNames } = places[index % places.length]
    const group = Math.floor(index / 3)
    addLead({
      user_id: index % 5 === 4 ? 4 : 3,
      company_name: `${companyNames[group % 6]} ${['Ltd', 'GmbH', 'S.L.', 'LLC'][Math.floor(group / 6)]}`,
      contact_person: `${firstNames[index % 3]} ${lastNames[index % 3]}`,
      engine: engines[group % 4],
      country: countryByCode(code).countryCname,
    })
  }
}

/** A buying group with more leads than fit on a page. */
function addBuyingGroup() {
  // Combines every first name with every last name of the three countries, so the number of leads
  // grows with the product of both lists.
  const speakers = places.filter(({ code }) => ['DE', 'AT', 'CH'].includes(code))
  const lastNames = speakers.flatMap((place) => place.lastNames)
  for (const first of speakers.flatMap(({ firstNames }) => firstNames)) {
    for (const last of lastNames) {
      const { id } = addLead({
        user_id: 3,
        company_name: 'Gartenring Hollerau eG',
        contact_person: `${first} ${last}`,
        engine: '展会',
        country: '德国',
      })
      // Replaces the drawn date. The other leads are at most 119 days old, so the whole group is
      // older than all of them.
      leads.save({ id, gmt_create: daysAgo(130, '10:00') })
    }
  }
}

export function seedCustomers() {
  const shown = { showtab: 1, showphone: 1, showcontact: 1 } as const
  const email_suffix = 'mail.example,post.example'
  poolSettings.add({ ...shown, is_autofullsup: 0, autofullsupday: '', email_suffix })
  for (const [type, list] of dictionaries) {
    list.split(' ').forEach((name, place) => {
      dictionary.add({ type, name, place, isforbid: name === '已成单' ? 1 : 0 })
    })
  }
  const sizes = { 小客户: 0, 中等客户: 100_000, 大客户: 500_000, 战略客户: 2_000_000 }
  Object.entries(sizes).forEach(([name, minMoney], index, all) => {
    // Each range ends 0.01 below the start of the next, so the first runs from 0 to 99,999.99. The
    // last has no successor and ends just below 1,000,000,000. The sizes must therefore stay in
    // ascending order.
    scales.add({ name, minMoney, maxMoney: (all[index + 1]?.[1] ?? 1_000_000_000) - 0.01 })
  })
  const placed = regions.flatMap(([, codes]) => codes.split(' '))
  for (const [cname, codes] of regions) {
    // An empty list of codes means every country that no region names. A code written in two
    // regions would put its country into both.
    const inside = ({ code }: Country) => (codes ? codes.split(' ').includes(code) : !placed.includes(code))
    areas.add({ cname, countryids: countries.filter(inside).map(({ id }) => id) })
  }
  const tags = [
    ['重点跟进', 'danger'],
    ['春季采购', 'success'],
    ['需验厂', 'warning'],
    ['独家代理', ''],
    ['价格敏感', 'info'],
  ] as const
  for (const [name, color] of tags) labels.add({ name, color })

  // The first four companies of a place have an owner; the rest go to the public pool. The pooled
  // ones are added last, so more of them don't change the codes and owners of the others.
  const owned = places.flatMap(({ code, companies: list }) =>
    list.slice(0, 4).map((name) => ({ name, code, pooled: false })),
  )
  const pooled = places.flatMap(({ code, companies: list }) =>
    list.slice(4).map((name) => ({ name, code, pooled: true })),
  )
  const others = longNames.map(([code, name]) => ({ name, code, pooled: false }))
  ;[...owned, ...others, ...pooled].forEach(({ name, code, pooled }, index) => {
    // Must come before the first draw for this customer. Without it, a change to one customer
    // would alter all the following ones.
    restartRandom(name)
    const company = addCompany(index, name, code, pooled)
    addContacts(company)
    // The first customer gets fixed notes and files instead of random summaries, so his history
    // has known content.
    if (index) addSummaries(company)
    else {
      addThreeNotes(company)
      addFiles(company)
    }
    addLog(company)
  })
  // When `sales` searches for "Wohnen", he finds this customer of a colleague besides his own.
  companies.save({ id: companies.find(({ name }) => name.startsWith('Sonnleiten'))!.id, shareids: '3,5' })
  // The random numbers aren't restarted here. The leads continue after the draws of the last
  // customer, so a change to that one changes them too.
  addLeads()
  addBuyingGroup()
  addAddressBook()
}
