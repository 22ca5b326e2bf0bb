/*
 * Serves what belongs to a single supplier besides his main data: notes, bank accounts and the
 * state of payments. The payment lists are worked out from purchases and payment requests at each
 * call, and the statistics add up the same lists, so totals and rows agree. Every action checks
 * the permission before it reads or changes a record.
 */
import dayjs from 'dayjs'
import {
  approvalStates,
  isPendingOrApproved,
  paymentStates,
  progressStates,
} from '../../src/foundation/util/stateCodes'
import type { SupplierNote } from '../../src/purchasing/purchasing.types'
import { actions, data, done, refuse } from '../actions'
import { cents, sumOf } from '../flow/amounts'
import { paymentRow } from '../flow/cash'
import { existingId, parseForm } from '../flow/forms'
import { payapplies, purchases, supplierAccounts, type Stored } from '../flow/records'
import { paidForGoods, purchaseFigures } from '../flow/sums'
import { collection } from '../records'
import { supplierOf } from './suppliers'

export const supplierNotes = collection<Stored<SupplierNote>>('supplierNotes')

const emptyAccount = { name: '', payName: '', payAccount: '', bankName: '', bankAddress: '', swiftCode: '', remark: '' }

/** Approved orders that aren't fully paid. */
const toPay = (id: number) =>
  purchases
    .by('supplierid', id)
    .filter(({ approveState }) => approveState === approvalStates.passed)
    .map((purchase) => ({ ...purchase, ...purchaseFigures(purchase), payMoney: paidForGoods(purchase) }))
    .filter(({ payState }) => payState < progressStates.all)
    .toSorted((one, other) => other.createTime - one.createTime)
/** Payment requests, without refused and returned ones. */
const requests = (id: number, payed: boolean) =>
  payapplies
    .by('supplierid', id)
    .filter(
      ({ approveState, payState }) => isPendingOrApproved(approveState) && (payState === paymentStates.paid) === payed,
    )
    .map(paymentRow)
    .reverse()

actions({
  'supplier/getSupplierComments'({ id, need }) {
    need('buy', 'manageSuppliers')
    // `reverse` changes an array in place, so it gets a copy and not the array that `by` returned.
    return data([...supplierNotes.by('supplierid', id)].reverse())
  },
  'supplier/addSupplierComment'({ args, need }) {
    need('buy', 'manageSuppliers')
    const { id: supplierid } = supplierOf(args.supplierid)
    // A note holds one file, so only the first of the list is used. If none is sent, an edited
    // note keeps its stored file, and a new one gets null.
    const [file] = args.filelist ?? []
    const stored = supplierNotes.get(args.id)
    const note = { supplierid, content: String(args.content ?? ''), file: file ?? stored?.file ?? null }
    // The stored note is spread first, so an edit keeps its creation time. An id that isn't found
    // leads to a new note with the current time.
    return data(supplierNotes.save({ ...(stored ?? { createTime: dayjs().unix() }), ...note }))
  },
  'supplier/delSupplierComment'({ id, need }) {
    need('buy', 'manageSuppliers')
    supplierNotes.remove(id)
    return done()
  },

  /** Amounts in the base currency. */
  'supplier/paymentStat'({ id, need }) {
    need('buy', 'manageSuppliers')
    // Each request is converted at its own rate before adding, as currencies may differ: 100 at
    // rate 7 and 50 at rate 8 give 700 + 400 = 1100.
    const sum = (payed: boolean) => cents(sumOf(requests(id, payed), ({ money, exchangeRate }) => money * exchangeRate))
    // Only the unpaid rest of an order counts: with a total of 1000, 300 paid and a rate of 7, it
    // adds 700 * 7 = 4900.
    const rest = sumOf(toPay(id), ({ totalPrice, payMoney, exchangeRate }) => (totalPrice - payMoney) * exchangeRate)
    return data({ duePay: cents(rest), requested: sum(false), payed: sum(true) })
  },
  'supplier/duePayList'({ id, need }) {
    need('buy', 'manageSuppliers')
    return data(toPay(id))
  },
  'supplier/requestedList'({ id, need }) {
    need('buy', 'manageSuppliers')
    // An approved request stays in this list until its `payState` is paid; approval alone doesn't
    // move it to the other one.
    return data(requests(id, false))
  },
  'supplier/payedList'({ id, need }) {
    need('buy', 'manageSuppliers')
    return data(requests(id, true))
  },

  'supplier/addAccount'({ args, need }) {
    need('buy', 'manageSuppliers')
    // Refuses an unknown supplier, so that no account is stored without its owner.
    const { id: supplierid } = supplierOf(args.supplierid)
    return data(
      supplierAccounts.save({
        ...parseForm(emptyAccount, args),
        id: existingId(supplierAccounts, args.id),
        supplierid,
      }),
    )
  },
  'supplier/delAccount'({ id, need }) {
    need('buy', 'manageSuppliers')
    // A missing account is reported here, whereas deleting a note does no such check.
    if (!supplierAccounts.get(id)) refuse('记录不存在或已被删除')
    supplierAccounts.remove(id)
    return done()
  },
})
