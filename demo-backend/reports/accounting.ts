/*
 * Calculates net sales, profit and document totals of orders and of shipments for the people in
 * the caller's organisation tree, and exports such a table as a sheet. The account facts are
 * filtered once by date and by the customer's first order; the tree then asks for the figures of
 * each group of people from these two lists. Both actions first need the right to see profits.
 */
import { percent } from '../../src/foundation/util/decimals'
import type { AccountNode } from '../../src/reports/accounting/accounting.api'
import { actions, data } from '../actions'
import { cents } from '../flow/amounts'
import { factsOfAccounts, type Account } from '../flow/facts'
import { matchesFirstOrder } from '../flow/lists/conditions'
import { within } from '../lists'
import { exportSheet } from '../sheets'
import { ofPeople, totalAmount } from './months'
import { orgTree } from './tree'

const sum = (accounts: Account[], field: 'receipts' | 'profit') =>
  cents(accounts.reduce((total, account) => total + account[field], 0))

/** Net sales are the money received; the profit rate is the share of profit in them, as in each document. */
function figures(accounts: Account[]) {
  const [net, profit] = [sum(accounts, 'receipts'), sum(accounts, 'profit')]
  // Without net sales the rate stays an empty text, which avoids a division by zero. A profit of
  // 25 on net sales of 200 gives 12.5.
  const rate = net ? percent(cents((100 * profit) / net)) : ''
  return { count: accounts.length, money: totalAmount(accounts), net, profit, rate }
}

/**
 * The keys are the sheet's headings and the values the fields below them. Both are read in this
 * order, so a new column needs only one entry here.
 */
const columns = {
  人员: 'name',
  订单数量: 'offerCount',
  订单总金额: 'offerMoney',
  订单净销售额: 'receiveNet',
  订单总利润: 'offerProfit',
  订单利润率: 'dingdanlirunlv',
  出运数量: 'waybillCount',
  出运总金额: 'waybillMoney',
  出运净销售额: 'waybillReceiveNet',
  出运总利润: 'waybillProfit',
  出运利润率: 'chuyunlirunlv',
} as const

actions({
  'Report/getAccountTreeData'({ args, user, need }) {
    need('seeProfits')
    const { companyday, companyday2, daterange: [start, end] = [] } = args
    const buys = matchesFirstOrder({ companyday, companyday2 })
    // Orders come first and shipments second; the destructuring inside the tree relies on the same
    // order.
    const [orders, shipments] = (['offer_id', 'waybillid'] as const).map((book) =>
      factsOfAccounts(book).filter(({ date, company_id }) => within(start, end, date) && buys(company_id)),
    )
    return data(
      orgTree(user, (people) => {
        const [ordered, shipped] = [orders, shipments].map((accounts) => figures(ofPeople(accounts, people)))
        return {
          offerCount: ordered.count,
          offerMoney: ordered.money,
          receiveNet: ordered.net,
          offerProfit: ordered.profit,
          dingdanlirunlv: ordered.rate,
          waybillCount: shipped.count,
          waybillMoney: shipped.money,
          waybillReceiveNet: shipped.net,
          waybillProfit: shipped.profit,
          chuyunlirunlv: shipped.rate,
        }
      }),
    )
  },
  'report/exportAccountData'(call) {
    call.need('seeProfits')
    // The rows are taken from the call, not calculated again. If both dates are empty, the joined
    // text is too, and undefined is passed instead.
    return exportSheet(
      call,
      '核算数据概览',
      Object.keys(columns),
      (call.args.data as AccountNode[]).map((row) => Object.values(columns).map((field) => row[field])),
      call.args.daterange?.filter(Boolean).join('~') || undefined,
    )
  },
})
