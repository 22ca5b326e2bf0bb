/*
 * Fills the table of message types from one record with a name and a description for each kind.
 * The record's type demands an entry for every `MessageKind`, so a new kind doesn't compile until
 * it is described here. `seedSettings` turns each key into its code and adds the switches.
 */
import { messageCodes, type MessageKind } from '../../src/foundation/util/messageKinds'
import { messageTypes } from '../messages'

/** The kinds of messages in the settings: name, description, and false for those that can't be pushed. */
const types: Record<MessageKind, [name: string, desc: string, pushed?: false]> = {
  customerMoved: ['客户变动', '客户转移给您或从您名下转出'],
  moneyWaits: ['收款提醒', '有新的收款等待领取'],
  paid: ['订单收款', '您的订单收到新的款项'],
  orderDue: ['订单交期提醒', '订单即将到交货日期'],
  offerDecided: ['报价订单审核结果', '您提交的报价、PI或订单已审核'],
  customerFalls: ['退回公海提醒', '客户该联系了，或因长期未联系退回公海'],
  offerWaits: ['报价订单待审核', '有报价、PI或订单等待您审核'],
  customerShared: ['客户共享', '同事与您共享了客户'],
  shipmentPaymentDue: ['出运单收款提醒', '出运单即将到应收款日期'],
  schedule: ['日程提醒', '日程即将开始'],
  purchasePaymentDue: ['采购付款提醒', '采购单即将到付款日期'],
  purchaseDue: ['采购交期提醒', '采购单即将到交货日期'],
  plan: ['提醒计划', '到了您设定的提醒时间'],
  shipmentDue: ['出运提醒', '出运单即将装运'],
  notice: ['通知公告', '公司发布了新公告'],
  paymentDecided: ['付款申请审核结果', '您提交的付款申请已审核'],
  orderBought: ['订单已采购', '您的订单产品已采购'],
  moneyClaimed: ['收款已领取', '客户的款项已被领取'],
  orderChanged: ['订单变更', '您的订单内容有修改'],
  festival: ['客户节日提醒', '客户联系人的生日或节日快到了'],
  purchaseWaits: ['采购待审核', '有采购单等待您审核'],
  purchaseDecided: ['采购审核结果', '您提交的采购单已审核'],
  paymentWaits: ['付款申请待审核', '有付款申请等待您审核'],
  supplierPrice: ['供应商报价更新', '供应商更新了报价'],
  inquiryWaits: ['新的询价', '同事请您报价'],
  inquiryAnswered: ['询价已报价', '您的询价已有报价'],
  inquiryNoted: ['询价沟通', '询价有新的沟通记录'],
  customsRecords: ['海关数据订阅', '您关注的公司有新的海关交易记录', false],
  projectInvitation: ['项目邀请', '同事邀请您参与项目'],
  projectProgress: ['项目进度', '您参与的项目有新进度'],
  inspection: ['质检提醒', '有到货等待质检'],
  costsConfirmed: ['费用确认', '跟单已确认您的订单费用'],
  goodsToBuy: ['待采购提醒', '有订单产品等待采购'],
  commission: ['提成核算', '您的订单提成已核算'],
  mailFailed: ['延时邮件', '您的延时邮件未能发出'],
  lowStock: ['库存提醒', '产品库存低于预警值'],
  websiteMessages: ['网站留言分配', '有网站留言分配给您'],
  mailingPaused: ['开发信暂停', '您的开发信任务中断超过三天，其余信件等待您继续发送'],
}

export function seedSettings() {
  // Rows are added in the order in which the entries are written. `Object.entries` gives the keys
  // as plain strings, which is why the kind is cast below.
  for (const [kind, [name, desc, pushed]] of Object.entries(types)) {
    // Most entries leave `pushed` out, so it is undefined for them; testing for falsy values would
    // switch them off too. With `false`, as for `customsRecords`, both fields become null, which
    // differs from the 0 that other kinds have in `p3`.
    const ways = pushed === false ? { p2: null, p3: null } : ({ p2: 1, p3: 0 } as const)
    messageTypes.add({ type: messageCodes[kind as MessageKind], name, desc, p1: 1, ...ways })
  }
}
