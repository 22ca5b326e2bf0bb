/*
 * Fills the demo with accounts of payees and with requests to pay them. The suppliers and
 * purchases it starts from must be stored before it runs: it changes the accounts of two
 * suppliers, adds a purchase in dollars, and then hands purchases to request, which books one
 * payment against each. Approval steps are added separately, by request for a passed payment and
 * by steps for the other states. Expenses of salespeople come last and refer to no purchase.
 */
import { approvalStates, paymentStates } from '../../src/foundation/util/stateCodes'
import { storeFile } from '../files'
import type { ApprovalState } from '../flow/approvals'
import {
  payapplies,
  payapplyTargets,
  purchases,
  supplierAccounts,
  suppliers,
  type StoredPurchase,
} from '../flow/records'
import { rateOf } from '../flow/terms'
import { daysAgo } from '../time'
import { addApproval, addPayment, addPurchase, addStock, after, boughtOf } from './documents'

const [admin, sales, sales2, buyer, finance, financeManager] = [1, 3, 4, 6, 8, 10]

/** Payees with one, two and no accounts, and payment requests in every state. */
export function seedPayments() {
  const [, weaver] = suppliers.rows
  const [account] = supplierAccounts.by('supplierid', weaver.id)
  const person = { name: '法人账户', payName: '沈月琴', payAccount: '6228 4800 1234 5678', bankAddress: '安吉支行' }
  // The spread copies the id of the first account too, so it is cleared before the personal payee
  // replaces the name, number and bank.
  supplierAccounts.add({ ...account, id: undefined, ...person })
  const [customsBroker] = suppliers.by('type', '其他')
  supplierAccounts.remove(supplierAccounts.by('supplierid', customsBroker.id).map(({ id }) => id))

  // An order of 10,000 dollars. Goods for 4,000 have arrived, and 30 % of the other 6,000 are due in advance. 2,000 are
  // requested already, so 3,800 can still be requested.
  const created = daysAgo(12, '10:20')
  const dollars = { currency: 'USD', exchangeRate: rateOf('USD') }
  const purchase = addPurchase('in dollars', { supplierid: weaver.id, created, propay: 30, ...dollars }, [
    { product_id: 2, count: 400, price: 25 },
  ])
  const [line] = boughtOf(purchase)
  // 160 of the 400 pieces at 25 dollars make the 4,000 that have arrived.
  addStock(line, after(created, 9), 160)
  request('deposit', purchase, 2000, 9, { ...dollars, payState: paymentStates.paid })

  // Four passed purchases are needed, since request destructures each one and would throw on
  // undefined. The currency keeps the dollar purchase above out.
  const [first, second, third, fourth] = purchases.filter(
    ({ currency, approveState }) => currency === 'CNY' && approveState === approvalStates.passed,
  )
  const steps = (id: number, ...all: [from: number, to: number, age: number, state: ApprovalState][]) =>
    all.forEach(([from, to, age, state]) => addApproval('payapply', id, [from, to], daysAgo(age), state))
  const divided = request('waits', first, 3200, 1, { approveState: approvalStates.waits })
  steps(divided.id, [buyer, finance, 1, 'waits'])
  const parts = [
    { type: '首付款', money: 2000 },
    { type: '模具费', money: 1200 },
  ]
  // The parts add up to the 3,200 requested. The request has a single charge, so its first target
  // is the one to divide.
  payapplyTargets.save({ id: payapplyTargets.by('payapplyid', divided.id)[0].id, muitJson: JSON.stringify(parts) })
  const contract = { id: 1, name: '采购合同.txt', url: storeFile('采购合同.txt', '采购合同'), size: 12 }
  payapplies.save({ id: divided.id, atthlist: [contract] })

  steps(request('refused', second, 5800, 6, { approveState: approvalStates.refused }).id, [
    buyer,
    financeManager,
    6,
    'refused',
  ])
  // Handing up takes two steps: the finance manager passed the buyer's request on two days ago,
  // and it has waited for the admin since yesterday.
  const raised = request('raised', third, 12600, 2, { approveState: approvalStates.handedUp })
  steps(raised.id, [buyer, financeManager, 2, 'handedUp'], [financeManager, admin, 1, 'waits'])
  const returned = request('returned', fourth, 880, 8, {
    approveState: approvalStates.returned,
    remark: '供应商更换了账户，请重新申请',
  })
  // The approval stays passed although the request itself is returned. It is added here because
  // request adds none for this state.
  steps(returned.id, [buyer, financeManager, 8, 'passed'])
  addExpenses()
}

/** Payment requests of salespeople, for fairs and for sending samples. */
function addExpenses() {
  // The last two columns are the age in days and the approveState.
  const requests = [
    [sales, '迅达快递', '快递费', '寄往英国的样品', 680, 1, 1],
    [sales, '汇洲展览', '展会费', '春季展会展位尾款', 9600, 5, 2],
    [sales, '迅达快递', '快递费', '色卡和彩盒样', 460, 16, 2],
    [sales, '汇洲展览', '展会费', '春季展会展位定金', 6400, 34, 2],
    [sales2, '迅达快递', '快递费', '太阳能灯样品', 520, 12, 2],
  ] as const
  for (const [user_id, name, payType, purpose, money, age, approveState] of requests) {
    const created = daysAgo(age, '11:10')
    const [{ id: supplierid }] = suppliers.by('name', name)
    const fields = { supplierid, money, created, payType, purpose, user_id, approveState }
    const { id } = addPayment(`expenses/${purpose}`, fields, [])
    addApproval(
      'payapply',
      id,
      [user_id, financeManager],
      created,
      approveState === approvalStates.waits ? 'waits' : 'passed',
    )
  }
}

/**
 * Requests a payment for one purchase, with the whole amount on its single charge. The fields come
 * after the defaults, so a caller can replace payState, as the paid deposit does.
 */
function request(
  key: string,
  { id, supplierid, purchaseCode }: StoredPurchase,
  money: number,
  age: number,
  fields: Partial<Parameters<typeof addPayment>[1]>,
) {
  const created = daysAgo(age, '15:40')
  const charge = { type: '采购单' as const, id, code: purchaseCode, money }
  const request = addPayment(
    `payments/${key}`,
    { supplierid, money, created, payState: paymentStates.open, ...fields },
    [charge],
  )
  // Checks the stored state rather than the fields, because the deposit passes no approveState and
  // takes what addPayment gives it.
  if (request.approveState === approvalStates.passed)
    addApproval('payapply', request.id, [buyer, financeManager], created)
  return request
}
