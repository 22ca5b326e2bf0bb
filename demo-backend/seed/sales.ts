import { inquiries, inquiryComments, inquiryFiles, inquiryProducts, products } from '../flow/records'
import { storeFile } from '../files'
import { dateAgo, daysAgo } from '../time'

const [sales, sales2, buyer] = [3, 4, 6]

interface Asked {
  product: number
  count: number
  remark?: string
  price?: number
  answer?: string
}

/** Price inquiries to the buyer: answered, half answered and open ones. */
function addInquiry(days: number, userid: number, market: string, deliveryPoints: string, asked: Asked[]) {
  const createTime = daysAgo(days, '09:40')
  const inquiryCode = `XJ${createTime.slice(2, 10).replaceAll('-', '')}${String(inquiries.next).padStart(3, '0')}`
  const about = { userid, anUserid: buyer, market, deliveryPoints, remark: '' }
  const inquiry = inquiries.add({ ...about, inquiryCode, createTime })
  return asked.map(({ product, count, remark = '', price, answer = '' }) => {
    const { VAT_rate } = products.get(product)!
    return inquiryProducts.add({
      ...{ inquiryid: inquiry.id, productid: product, count, brand: '', remark },
      ...{ price: price ?? null, currency: 'CNY', VAT_rate: VAT_rate ?? 0, replyRemark: answer },
      purchaseValidDate: price ? dateAgo(days - 60) : '',
      ...{ deliveryDay: price ? 25 : null, minCount: price ? 200 : null },
      anTime: price ? daysAgo(days, '15:20') : '',
    })
  })
}

export function seedSales() {
  addInquiry(46, sales, '德国', '宁波港', [
    { product: 1, count: 800, price: 43.5, answer: '含彩盒包装' },
    { product: 6, count: 300, price: 58.5 },
  ])
  const [lamp] = addInquiry(12, sales2, '美国', '宁波港', [
    { product: 5, count: 5000, remark: '客户要求暖白光，IP65', price: 27.2, answer: '超过5000只可再谈' },
    { product: 7, count: 600, remark: '布料克重180g以上' },
  ])
  for (const [userid, content, time] of [
    [sales2, '客户问能否加印LOGO，单价会变吗？', '16:05'],
    [buyer, '丝印一色免费，多色每只加0.3元。', '16:40'],
  ] as const) {
    inquiryComments.add({ inquiryid: lamp.id, userid, content, createTime: daysAgo(11, time) })
  }
  const name = '灯具包装要求.txt'
  const content = '内盒：牛皮纸盒\n外箱：五层瓦楞，每箱40条\n'
  const size = Buffer.byteLength(content)
  const url = storeFile(name, content)
  inquiryFiles.add({ source_id: lamp.inquiryid, name, url, size, gmt_create: daysAgo(12, '09:42') })
  addInquiry(2, sales, '英国', '上海港', [{ product: 2, count: 240, remark: '需要阻燃坐垫' }])
}
