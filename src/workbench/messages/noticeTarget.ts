/*
 * Decides in which group a message is listed and which tab it opens. `kindOf` turns the message
 * into a kind, `places` gives the group and the target for that kind, and the target builds the
 * tab entry from the message itself. Most targets come from `to` with a fixed name and route,
 * while `offer` reads the kind of document from the title. `places` must cover every
 * `MessageKind`, so a new kind doesn't compile until it has an entry.
 */
import type { TabEntry } from '@/foundation'
import type { NoticeRecord } from '@/foundation/app/area'
import { kindOf, offerTypes, type MessageKind } from '@/foundation/util'

type Message = NoticeRecord
type Target = (message: Message) => TabEntry

/**
 * Fixes the name and the route now and leaves the query to be made from each message later.
 * Without a `query` function the entry has an undefined query.
 */
const to =
  (name: string, route: string, query?: (message: Message) => TabEntry['query']): Target =>
  (message) => ({ name, route, query: query?.(message) })
const record = ({ sourceid: id }: Message) => ({ id, from: 'messagecenter', cmd: 'look' })

/** The kind of document, by the words of a message's title. Both languages count, and the last word found decides. */
const offerKinds = [
  { type: offerTypes.quotation, word: /报价|Quotation/, name: '报价详情' },
  { type: offerTypes.pi, word: /PI/, name: 'PI详情' },
  { type: offerTypes.order, word: /订单|Sales Order/, name: '订单详情' },
]
/**
 * "Last" means the order of `offerKinds`, not the position in the title. "PI已转为订单" matches both PI
 * and order, and the order wins because it stands later in the list, so sorting the list
 * differently would change the result.
 */
const offerKindIn = (title: string) => offerKinds.findLast(({ word }) => word.test(title))

/**
 * A title without a known word still opens the document: "有新的收款" gives the name 详情 and a query
 * with the `id` alone, without a `type` key.
 */
const offer: Target = ({ title, sourceid: id }) => {
  const kind = offerKindIn(title)
  return { name: kind?.name ?? '详情', route: 'offerdetail', query: { id, ...(kind && { type: kind.type }) } }
}
const customer = to('客户详情', 'companydetail', record)
const shipment = to('出运单详情', 'waybilldetail', record)
const purchase = to('采购单详情', 'purchasedetail', record)
/**
 * The list is filtered by the code in `keyword`; the `sourceid` isn't passed on.
 */
const inquiry = to('内部询价列表', 'inquirylist', ({ keyword }) => ({ inquiryCode: keyword }))
const project = to('项目管理', 'project', ({ keyword, sourceid }) => ({ name: keyword, id: sourceid }))
/**
 * Marks kinds that have a group but open no tab.
 */
const nowhere = undefined

export const messageGroups = ['客户', '订单', '收款##messages', '采购', '其他'] as const
/**
 * Taken from the list above, so `places` can use only these exact texts, including the suffix of
 * the third.
 */
type Group = (typeof messageGroups)[number]

/** For each kind of message, its group and the screen that it opens. */
const places: Record<MessageKind, [group: Group, target: Target | undefined]> = {
  customerMoved: ['客户', customer],
  customerFalls: ['客户', customer],
  customerShared: ['客户', customer],
  festival: ['客户', customer],
  paid: ['订单', offer],
  orderDue: ['订单', offer],
  offerDecided: ['订单', offer],
  orderChanged: ['订单', offer],
  offerWaits: ['订单', to('报价订单审核', 'offerexamine', ({ title }) => ({ type: offerKindIn(title)?.type }))],
  shipmentDue: ['订单', shipment],
  shipmentPaymentDue: ['收款##messages', shipment],
  moneyWaits: ['收款##messages', offer],
  moneyClaimed: ['收款##messages', nowhere],
  commission: ['收款##messages', nowhere],
  paymentDecided: [
    '收款##messages',
    to('付款申请详情', 'payapplydetail', ({ sourceid }) => ({ cmd: 'getdetail', id: sourceid })),
  ],
  purchasePaymentDue: ['采购', nowhere],
  purchaseDue: ['采购', purchase],
  purchaseDecided: ['采购', purchase],
  purchaseWaits: ['采购', to('采购审核', 'purchaseapprove')],
  orderBought: ['采购', offer],
  supplierPrice: ['采购', nowhere],
  inquiryWaits: ['采购', inquiry],
  inquiryAnswered: ['采购', inquiry],
  inquiryNoted: ['采购', inquiry],
  goodsToBuy: ['其他', to('录入采购单', 'waitbuyproduct')],
  paymentWaits: ['其他', to('付款申请审核', 'payapplyapprove')],
  costsConfirmed: ['其他', offer],
  inspection: [
    '其他',
    to('质检管理', 'qualitycheck', ({ keyword, sourceid }) => ({ id: sourceid, deliveryNoticeCode: keyword })),
  ],
  customsRecords: [
    '其他',
    to('海关交易记录', 'singleCustomsTrade', ({ keyword, sourceid }) => ({ company: keyword, id: sourceid })),
  ],
  projectInvitation: ['其他', project],
  projectProgress: ['其他', project],
  schedule: ['其他', to('日程', 'schedule')],
  plan: ['其他', to('提醒计划', 'remindplan')],
  notice: ['其他', to('公告', 'notice')],
  mailFailed: ['其他', to('延时邮件', 'delaysendmail')],
  lowStock: ['其他', nowhere],
  websiteMessages: ['其他', to('网站留言', 'websitemsg')],
  mailingPaused: ['其他', to('开发信', 'developmentlettersupper', () => ({ cmd: 'log' }))],
}

/** Messages of kinds that the client doesn't know are listed under "其他". */
const placeOf = (message: { sourceType: number }) => {
  const kind = kindOf(message)
  // The fallback has the same shape as an entry of `places`, so neither function below needs a
  // case for unknown kinds.
  return kind ? places[kind] : (['其他', nowhere] as const)
}
export const messageGroup = (message: { sourceType: number }) => placeOf(message)[0]
/**
 * For a kind that opens nothing the target is undefined, and `?.` then gives undefined instead of
 * failing.
 */
export const noticeTarget = (message: Message): TabEntry | undefined => placeOf(message)[1]?.(message)
