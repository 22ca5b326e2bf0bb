/*
 * Adds an unpaid order shipped in two parts, a receipt that names no order, the payments still
 * expected from customers, and salaries for three months. The salaries have their own entry point
 * and share nothing with the receipts but the users. Expected payments have to come last in
 * seedReceipts, since they are worked out from the orders and receipts stored by then.
 */
import dayjs from 'dayjs'
import { offerTypes } from '../../src/foundation/util/stateCodes'
import { companies } from '../customers/records'
import { saveSalary } from '../finance/wages'
import { receiptIdsOf } from '../flow/lists/finance'
import { offers, preReceives } from '../flow/records'
import { offerFigures } from '../flow/sums'
import { userName } from '../people'
import { dateAgo, daysAgo, now } from '../time'
import { addOrder, addReceipt, addWaybill, after, day, linesOf } from './documents'

const [manager, sales, sales2, bookkeeper] = [2, 3, 4, 8]

export function seedReceipts() {
  addSplitOrder()
  addReceipt('unknown', {
    money: 860,
    registrationDate: dateAgo(16),
    payName: 'J. Hartmann',
    remark: '付款人未备注单号',
  })
  addExpected()
}

/** Wages of the last two months, and of this month until today. */
export function seedSalaries() {
  for (const ago of [2, 1, 0]) {
    for (const user of [manager, sales, sales2]) addSalary(user, dayjs().subtract(ago, 'month'))
  }
}

/** A small order with two shipments, not paid yet. */
function addSplitOrder() {
  const company = companies.find(({ user_id, isOpen, id }) => user_id === sales && !isOpen && id !== 1)!
  const order = addOrder(
    'split',
    { company_id: company.id, gmt_create: daysAgo(9, '10:10'), label: '分批出运', transportWay: '快递' },
    [{ product_id: 6, amount: 28, price: 12.5 }],
  )
  const [line] = linesOf(order)
  // 17 and 11 make up the 28 pieces ordered.
  for (const count of [17, 11]) addWaybill(`split/${count}`, { created: daysAgo(3, '11:20') }, [{ line, count }])
}

/** Expected payments: what the customers still have to pay for the latest orders. */
function addExpected() {
  const open = offers
    .filter(({ type, user_id }) => type === offerTypes.order && [sales, sales2].includes(user_id))
    .slice(-30)
  for (const order of open) {
    const { total_money, receiveMoney } = offerFigures(order)
    // Rounding to cents removes the tiny remainder that subtracting floats can leave, so a fully
    // paid order gives exactly 0 and is skipped below.
    const rest = Number((total_money - receiveMoney).toFixed(2))
    if (rest <= 0 || preReceives.by('offer_id', order.id).length) continue
    // The payment is expected once the delivery days, counted from the creation of the order, are
    // over.
    const oper_date = day(after(order.gmt_create, order.delivery))
    const expected = { receiving_money: rest, oper_date, remark: receiveMoney ? '尾款' : '' }
    preReceives.add({ ...expected, offer_id: order.id, known: receiptIdsOf(order.id) })
  }
}

function addSalary(userid: number, month: dayjs.Dayjs) {
  const tiers = { level1Rate: 1, level1Money: 200000, level2Rate: 1.5, level2Money: 500000, level3Rate: 2 }
  const wage = { baseSalary: 6000, otherMoney: 300, otherMoneyDetail: '交通补贴', ...tiers }
  const evening = month.endOf('month').format('YYYY-MM-DD 16:40:00')
  // The end of the current month usually lies ahead, and then the salary is saved with the present
  // time. Comparing the strings works as long as now() also runs from year to second.
  const time = evening < now() ? evening : now()
  // dayjs counts months from 0, so January is stored as 1.
  saveSalary({ ...wage, userid, type: 2, year: month.year(), month: month.month() + 1 }, userName(bookkeeper), time)
}
