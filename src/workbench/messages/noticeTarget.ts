import type { TabEntry } from '@/foundation'
import type { NoticeRecord } from '@/foundation/app/area'
import { isOfKind, offerTypes, type MessageKind } from '@/foundation/util'

type Message = NoticeRecord
type Target = [kinds: MessageKind[], name: string, route: string, query?: (message: Message) => TabEntry['query']]

const record = ({ sourceid: id }: Message) => ({ id, from: 'messagecenter', cmd: 'look' })

const targets: Target[] = [
  [['shipmentPaymentDue', 'shipmentDue'], '出运单详情', 'waybilldetail', record],
  [['purchaseDue', 'purchaseDecided'], '采购单详情', 'purchasedetail', record],
  [['notice'], '公告', 'notice'],
  [['customerMoved', 'customerFalls', 'customerShared', 'festival'], '客户详情', 'companydetail', record],
  [['offerWaits'], '报价订单审核', 'offerexamine', ({ title }) => ({ type: kindIn(title)?.type })],
  [['schedule'], '日程', 'schedule'],
  [['plan'], '提醒计划', 'remindplan'],
  [['purchaseWaits'], '采购审核', 'purchaseapprove'],
  [['paymentWaits'], '付款申请审核', 'payapplyapprove'],
  [
    ['inquiryWaits', 'inquiryAnswered', 'inquiryNoted'],
    '内部询价列表',
    'inquirylist',
    ({ keyword }) => ({ inquiryCode: keyword }),
  ],
  [
    ['customsRecords'],
    '海关交易记录',
    'singleCustomsTrade',
    ({ keyword, sourceid }) => ({ company: keyword, id: sourceid }),
  ],
  [
    ['projectInvitation', 'projectProgress'],
    '项目管理',
    'project',
    ({ keyword, sourceid }) => ({ name: keyword, id: sourceid }),
  ],
  [
    ['inspection'],
    '质检管理',
    'qualitycheck',
    ({ keyword, sourceid }) => ({ id: sourceid, deliveryNoticeCode: keyword }),
  ],
  [['goodsToBuy'], '录入采购单', 'waitbuyproduct'],
  [['paymentDecided'], '付款申请详情', 'payapplydetail', ({ sourceid }) => ({ cmd: 'getdetail', id: sourceid })],
]

/** In the language of whoever caused the message, not of its reader; the later word decides. */
const offerKinds = [
  { type: offerTypes.quotation, word: /报价|Quotation/, name: '报价详情' },
  { type: offerTypes.pi, word: /PI/, name: 'PI详情' },
  { type: offerTypes.order, word: /订单|Sales Order/, name: '订单详情' },
]
const kindIn = (title: string) => offerKinds.findLast(({ word }) => word.test(title))

function offerTarget({ title, sourceid: id }: Message): TabEntry {
  const kind = kindIn(title)
  return { name: kind?.name ?? '详情', route: 'offerdetail', query: { id, ...(kind && { type: kind.type }) } }
}

/** The screen on which the subject of a message lives, by the message's kind. */
export function noticeTarget(message: Message): TabEntry | undefined {
  if (
    isOfKind(message, 'moneyWaits', 'paid', 'orderDue', 'offerDecided', 'orderBought', 'orderChanged', 'costsConfirmed')
  )
    return offerTarget(message)
  const found = targets.find(([kinds]) => isOfKind(message, ...kinds))
  if (!found) return undefined
  const [, name, route, query] = found
  return { name, route, query: query?.(message) }
}
