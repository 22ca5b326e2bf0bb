import type { TabEntry } from '@/foundation'
import type { NoticeRecord } from '@/foundation/app/area'

type Message = NoticeRecord
type Target = [sourceTypes: number[], name: string, route: string, query?: (message: Message) => TabEntry['query']]

const record = ({ sourceid: id }: Message) => ({ id, from: 'messagecenter', cmd: 'look' })

const targets: Target[] = [
  [[10, 15], '出运单详情', 'waybilldetail', record],
  [[13, 23], '采购单详情', 'purchasedetail', record],
  [[16], '公告', 'notice'],
  [[1, 6, 9, 21], '客户详情', 'companydetail', record],
  [[8], '报价订单审核', 'offerexamine', ({ title }) => ({ type: kindIn(title)?.type })],
  [[11], '日程', 'schedule'],
  [[14], '提醒计划', 'remindplan'],
  [[22], '采购审核', 'purchaseapprove'],
  [[24], '付款申请审核', 'payapplyapprove'],
  [[28, 29, 30], '内部询价列表', 'inquirylist', ({ keyword }) => ({ inquiryCode: keyword })],
  [[31], '海关交易记录', 'singleCustomsTrade', ({ keyword, sourceid }) => ({ company: keyword, id: sourceid })],
  [[32, 33], '项目管理', 'project', ({ keyword, sourceid }) => ({ name: keyword, id: sourceid })],
  [[34], '质检管理', 'qualitycheck', ({ keyword, sourceid }) => ({ id: sourceid, deliveryNoticeCode: keyword })],
  [[37], '录入采购单', 'waitbuyproduct'],
  [[17], '付款申请详情', 'payapplydetail', ({ sourceid }) => ({ cmd: 'getdetail', id: sourceid })],
]

/** In the language of whoever caused the message, not of its reader; the later word decides. */
const offerKinds = [
  { type: 1, word: /报价|Quotation/, name: '报价详情' },
  { type: 2, word: /PI/, name: 'PI详情' },
  { type: 3, word: /订单|Sales Order/, name: '订单详情' },
]
const kindIn = (title: string) => offerKinds.findLast(({ word }) => word.test(title))

function offerTarget({ title, sourceid: id }: Message): TabEntry {
  const kind = kindIn(title)
  return { name: kind?.name ?? '详情', route: 'offerdetail', query: { id, ...(kind && { type: kind.type }) } }
}

/** The screen on which the subject of a message lives, by the message's source type. */
export function noticeTarget(message: Message): TabEntry | undefined {
  if ([2, 3, 4, 5, 18, 20, 35].includes(message.sourceType)) return offerTarget(message)
  const found = targets.find(([types]) => types.includes(message.sourceType))
  if (!found) return undefined
  const [, name, route, query] = found
  return { name, route, query: query?.(message) }
}
