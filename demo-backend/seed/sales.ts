/*
 * Adds sales records of many kinds: offers in further approval states, one order with many
 * details, note files, projects and price inquiries. The helpers add a parent row first and use
 * its id for the rows below it. Dates count back from today, and a negative count lies in the
 * future. Customers, products, suppliers and shipments must already exist, since they are picked
 * by owner, id or position.
 */
import dayjs from 'dayjs'
import { offerStates } from '../../src/foundation/util/stateCodes'
import type { OfferCost } from '../../src/sales/sales.types'
import { companies } from '../customers/records'
import {
  inquiries,
  inquiryComments,
  inquiryFiles,
  inquiryProducts,
  offerNotes,
  offerProducts,
  offers,
  preReceives,
  products,
  purchaseNotes,
  purchases,
  waybillNotes,
  waybills,
} from '../flow/records'
import { cents } from '../flow/amounts'
import { offerFigures } from '../flow/sums'
import { storeFile } from '../files'
import { projectProgress, projects } from '../sales/projects'
import { addApproval, addOrder, addPayment, addPurchase, after, neededFor } from './documents'
import { supplierOf } from './suppliers'
import { dateAgo, daysAgo } from '../time'

/**
 * User ids. The records below take their owners, authors and approvers from these names.
 */
const [admin, manager, sales, sales2, buyer] = [1, 2, 3, 4, 6]

/**
 * One line of an inquiry. `product` is the id of an existing product, whose VAT rate is copied to
 * the line; `remark` comes with the question, `answer` with the reply.
 */
interface AskedProduct {
  product: number
  count: number
  remark?: string
  price?: number
  answer?: string
}

/** Adds a price inquiry to the buyer. Products with a `price` are answered. */
function addInquiry(days: number, userid: number, market: string, deliveryPoints: string, asked: AskedProduct[]) {
  const createTime = daysAgo(days, '09:40')
  // Six digits of the date, then the next number with at least three digits: an inquiry of
  // 2024-05-07 with `next` at 4 gets XJ240507004. `next` is read before the row is added.
  const inquiryCode = `XJ${createTime.slice(2, 10).replaceAll('-', '')}${String(inquiries.next).padStart(3, '0')}`
  const fields = { userid, anUserid: buyer, market, deliveryPoints, remark: '' }
  const inquiry = inquiries.add({ ...fields, inquiryCode, createTime })
  // The added lines are returned in the order of `asked`, so a caller can attach comments or files
  // to one of them.
  return asked.map(({ product, count, remark = '', price, answer = '' }) => {
    const { VAT_rate } = products.get(product)!
    // A quoted price stays valid for 60 days after the inquiry: asked 46 days ago, it ends at
    // `dateAgo(-14)`, two weeks from now. Without a price, the reply fields stay null or empty.
    return inquiryProducts.add({
      inquiryid: inquiry.id,
      productid: product,
      count,
      brand: '',
      remark,
      price: price ?? null,
      currency: 'CNY',
      VAT_rate: VAT_rate ?? 0,
      replyRemark: answer,
      purchaseValidDate: price ? dateAgo(days - 60) : '',
      deliveryDay: price ? 25 : null,
      minCount: price ? 200 : null,
      anTime: price ? daysAgo(days, '15:20') : '',
    })
  })
}

/**
 * Serves for projects and for their progress. In the first argument of `addProject`, the last item
 * is the project's name.
 */
type Entry = [userid: number, daysAgo: number, content: string]

/**
 * Adds a project and its progress entries. `due` counts days back like the other dates, so 30 is a
 * finish date a month ago and -45 is one still to come.
 */
function addProject(
  [userid, days, name]: Entry,
  [type, state, due]: [type: string, state: number, due: number],
  desc: string,
  pitchuselist: number[],
  progress: Entry[] = [],
) {
  const createTime = daysAgo(days, '10:05')
  const code = `XM${createTime.slice(2, 10).replaceAll('-', '')}${String(projects.next).padStart(3, '0')}`
  const fields = { name, type, state, preFinishDate: dateAgo(due), desc, filelist: [], pitchuselist }
  const project = projects.add({ ...fields, code, userid, createTime })
  for (const [author, ago, content] of progress) {
    // Hides the project's `createTime`: each entry has its own day.
    const createTime = daysAgo(ago, '17:30')
    projectProgress.add({ projectid: project.id, content, filelist: [], userid: author, createTime })
  }
}

/**
 * Progress has smaller day counts than its project, so it falls after the creation: the first
 * project is 60 days old, its entries 52 and 33.
 */
function addProjects() {
  addProject(
    [sales, 60, '春季展会客户回访'],
    ['拜访', 3, 30],
    '逐一回访展会上留下名片的客户，确认样品需求。',
    [sales, sales2],
    [
      [sales, 52, '已联系18家，其中7家需要样品。'],
      [sales2, 33, '全部回访完毕，3家进入报价。'],
    ],
  )
  addProject(
    [sales2, 21, '户外灯具打样'],
    ['样品', 2, -10],
    '三款太阳能灯按客户图纸打样：\n1. 暖白光\n2. 防水IP65\n3. 带遥控',
    [sales2, buyer],
    [
      [buyer, 15, '工厂已收到图纸，预计两周出样。'],
      [sales2, 4, '第一款样品已寄出，等待客户确认。'],
    ],
  )
  addProject([manager, 8, '连锁超市年度询盘'], ['询盘', 1, -45], '整理去年成交产品，准备年度报价。', [manager, sales])
}

/** Offers in states that `seedFlow` doesn't give: refused, handed up, and with confirmed costs. */
function addFurtherStates() {
  // The offer types 1 to 3 serve as indexes here, so this user needs at least four customers that
  // aren't open. `addFullOrder` takes index 6 of the same selection and needs seven.
  const customers = companies.filter(({ user_id, isOpen }) => user_id === sales && !isOpen)
  const created = daysAgo(6, '11:20')
  // The type is part of the key, so the same state can be added once for each type, as in
  // refused/1 and refused/2. The product follows from the type too: types 1 to 3 sell products 4
  // to 6.
  const add = (key: string, type: 1 | 2 | 3, approve_state: number, costs?: Partial<OfferCost>[]) => {
    const fields = { type, company_id: customers[type].id, gmt_create: created, approve_state }
    return addOrder(`${key}/${type}`, fields, [{ product_id: 3 + type, amount: 480 }], costs)
  }
  for (const type of [1, 2, 3] as const) {
    addApproval('offer', add('refused', type, offerStates.refused).id, [sales, manager], created, 'refused')
    add('costs confirmed', type, offerStates.costsConfirmed, [{ salemoney: 300, mermoney: 320 }])
  }
  const raised = add('handed up', 1, offerStates.passed)
  // Two approvals in a row for one offer. The first ends with the manager handing it up; the
  // second begins a day later, goes from the manager to the admin and is given no outcome.
  addApproval('offer', raised.id, [sales, manager], created, 'handedUp')
  addApproval('offer', raised.id, [manager, admin], after(created, 1))
}

/**
 * An order that fills its detail: a kit, goods in cartons, a merchandiser who no longer is one, and expected payments.
 */
function addFullOrder() {
  const company = companies.filter(({ user_id, isOpen }) => user_id === sales && !isOpen)[6]
  const created = daysAgo(9, '15:45')
  // `mers` holds user ids joined by commas, here "5,4".
  const fields = { offerCode2: 'LG-2210', mers: `5,${sales2}`, commission: 180, commission_name: 'Agent, 2%' }
  const offer = addOrder(
    'full',
    { company_id: company.id, gmt_create: created, ...fields, remark: 'Partial shipments are allowed.' },
    [
      { product_id: 9, amount: 120, remark: "Gift box with the customer's logo" },
      { product_id: 3, amount: 20, beishu: 24, purchaseRemark: '杯盖颜色按确认样' },
    ],
    [{ salemoney: 180, saleremark: '含目的港杂费' }],
  )
  // Read after the order has its lines, because the expected payments are shares of this total:
  // 1000 would give 300 and 700.
  const { total_money } = offerFigures(offer)
  const expect = (days: number, share: number, remark: string) =>
    preReceives.add({
      offer_id: offer.id,
      receiving_money: cents(total_money * share),
      oper_date: dateAgo(days),
      remark,
      known: [],
    })
  // The deposit was expected two days ago, the rest is expected in 40 days.
  expect(2, 0.3, '30%定金')
  expect(-40, 0.7, '见提单副本')
  // Leaves out the first line, product 9. What remains is product 3, for which the supplier below
  // is chosen.
  const lines = offerProducts.by('offer_id', offer.id).slice(1).map(neededFor)
  const supplierid = supplierOf(3)
  const { id, purchaseCode: code } = addPurchase('full', { supplierid, created: daysAgo(6, '10:20') }, lines)
  // The payment's only item is the purchase just added, so both carry the same 350.
  addPayment('full', { supplierid, money: 350, created: daysAgo(3, '11:00'), purpose: '模具修改' }, [
    { type: '采购其他费用', id, code, money: 350 },
  ])
}

/** Files in the notes of documents, which can be attached to mails. */
function addDocumentFiles() {
  // The name is also the text of the file. The names are plain ASCII, so their length equals the
  // size in bytes.
  const stored = (name: string) => ({ name, url: storeFile(name, name), size: name.length })
  const files: [type: 1 | 2 | 3, name: string, content: string][] = [
    [1, 'Price list 2027.txt', '客户要求的完整价目表'],
    [2, 'Signed PI.txt', '客户已签字盖章'],
    [3, 'Inspection report.txt', '出货前验货报告，可发客户'],
    [3, 'Shipping marks.txt', '唛头已确认'],
  ]
  for (const [type, name, content] of files) {
    // The latest offer of that type owned by this user. Both files of type 3 go to the same offer.
    const { id } = offers.filter((offer) => offer.type === type && offer.user_id === sales).at(-1)!
    offerNotes.add({ offer_id: id, content, allow2p: 0, file: stored(name), gmt_create: daysAgo(2, '14:10') })
  }
  // Purchase and shipment notes keep Unix seconds, while offer notes keep the date as text.
  const createTime = dayjs().subtract(2, 'day').unix()
  const purchaseid = purchases.rows.at(-1)!.id
  purchaseNotes.add({ purchaseid, content: '工厂已盖章', file: stored('Contract.txt'), createTime })
  const waybillInfoid = waybills.rows.at(-1)!.id
  waybillNotes.add({ waybillInfoid, type: '', content: '提单草稿', file: stored('BL draft.txt'), createTime })
}

/**
 * `addDocumentFiles` takes the last offers and the last purchase, so it runs after the two
 * functions that add such rows. Moving it up would attach the files to other documents.
 */
export function seedSales() {
  addFurtherStates()
  addFullOrder()
  addDocumentFiles()
  addProjects()
  addInquiry(46, sales, '德国家居连锁', '宁波港', [
    { product: 1, count: 800, price: 43.5, answer: '含彩盒包装' },
    { product: 6, count: 300, price: 58.5 },
  ])
  // Only the first line is kept. It is the one that gets the comments and leads to the inquiry for
  // the file.
  const [lamp] = addInquiry(12, sales2, '美国户外零售', '宁波港', [
    { product: 5, count: 5000, remark: '客户要求暖白光，IP65', price: 27.2, answer: '超过5000只可再谈' },
    { product: 7, count: 600, remark: '布料克重180g以上' },
  ])
  for (const [userid, content, time] of [
    [sales2, '客户问能否加印LOGO，单价会变吗？', '16:05'],
    [buyer, '丝印一色免费，多色每只加0.3元。', '16:40'],
  ] as const) {
    // `inquiryid` holds the id of the product line here, whereas the file below uses
    // `lamp.inquiryid`, the id of the whole inquiry.
    inquiryComments.add({ inquiryid: lamp.id, userid, content, createTime: daysAgo(11, time) })
  }
  const name = '灯具包装要求.txt'
  const content = '内盒：牛皮纸盒\n外箱：五层瓦楞，每箱40条\n'
  // Chinese characters take three bytes each in UTF-8, so the length of the string would be too
  // small.
  const size = Buffer.byteLength(content)
  const url = storeFile(name, content)
  inquiryFiles.add({ source_id: lamp.inquiryid, name, url, size, gmt_create: daysAgo(12, '09:42') })
  addInquiry(2, sales, '英国园艺中心', '上海港', [{ product: 2, count: 240, remark: '需要阻燃坐垫' }])
}
