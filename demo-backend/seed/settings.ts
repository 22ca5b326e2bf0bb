import { messageTypes } from '../messages'

/** By number: name, what it tells, and whether it can be pushed. */
const types: [type: number, name: string, desc: string, pushed?: false][] = [
  [1, '客户变动', '客户转移给您或从您名下转出'],
  [2, '收款提醒', '有新的收款等待领取'],
  [5, '报价订单审核结果', '您提交的报价、PI或订单已审核'],
  [8, '报价订单待审核', '有报价、PI或订单等待您审核'],
  [10, '出运单收款提醒', '出运单即将到应收款日期'],
  [11, '日程提醒', '日程即将开始'],
  [14, '提醒计划', '到了您设定的提醒时间'],
  [15, '出运提醒', '出运单即将装运'],
  [16, '通知公告', '公司发布了新公告'],
  [17, '付款申请审核结果', '您提交的付款申请已审核'],
  [22, '采购待审核', '有采购单等待您审核'],
  [23, '采购审核结果', '您提交的采购单已审核'],
  [24, '付款申请待审核', '有付款申请等待您审核'],
  [28, '新的询价', '同事请您报价'],
  [29, '询价已报价', '您的询价已有报价'],
  [30, '询价沟通', '询价有新的沟通记录'],
  [31, '海关数据订阅', '您关注的公司有新的海关交易记录', false],
  [32, '项目邀请', '同事邀请您参与项目'],
  [33, '项目进度', '您参与的项目有新进度'],
  [34, '质检提醒', '有到货等待质检'],
]

export function seedSettings() {
  for (const [type, name, desc, pushed] of types) {
    const ways = pushed === false ? { p2: null, p3: null } : ({ p2: 1, p3: 0 } as const)
    messageTypes.add({ type, name, desc, p1: 1, ...ways })
  }
}
