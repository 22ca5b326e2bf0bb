/*
 * Serves the monthly pay records of salespeople: it lists a month, proposes figures for a next
 * record, saves one and exports a sheet. Each handler asks for the `account` right before it
 * touches the data. Stored rows carry a user id, so handlers that return records pass them through
 * `withName`, which adds the name at reading time. Months are compared as the single values that
 * `monthOf` and `monthOfDay` give. Saving goes through `saveSalary`, and the salesperson is
 * notified afterwards if the total changed.
 */
import type { Salary } from '../../src/finance/commissions/commissions.api'
import { actions, data, done, refuse } from '../actions'
import { parseForm } from '../flow/forms'
import { notify } from '../messages'
import { userName } from '../people'
import { users } from '../seed/organisation'
import { exportSheet, type CellValue } from '../sheets'
import { saveSalary, hasBegun, monthOf, monthOfDay, salaries, salaryForm, type StoredSalary } from './wages'

const withName = (salary: StoredSalary) => ({ ...salary, userName: userName(salary.userid) })

actions({
  'Salary/gets'({ args, need }) {
    need('account')
    const wanted = monthOf({ year: Number(args.year), month: Number(args.month) })
    return data(salaries.filter((salary) => monthOf(salary) === wanted).map(withName))
  },
  'salary/getLastRecord'({ args, need }) {
    need('account')
    const paid = salaries.by('userid', Number(args.userid)).filter(hasBegun)
    // Newest month first, so the first row is the record to build on and the `find` below meets
    // the most recent match first.
    const wages = paid.toSorted((one, other) => monthOf(other) - monthOf(one))
    const [last] = wages
    if (!last) return done()
    // After the month in which somebody left, only commission is paid.
    const { state, leftOn = '', absence } = users.get(last.userid)!
    // If somebody left in May and the last record is for April, April is before May and the basic
    // pay is still proposed. Once May is recorded, it becomes 0. Without a leaving date, a falsy
    // `state` is enough.
    const isGone = !state && !(leftOn && monthOf(last) < monthOfDay(leftOn))
    if (isGone) return data(withName({ ...last, baseSalary: 0, otherMoney: 0, otherMoneyDetail: '' }))
    // After a return, the basic pay from before the absence is proposed again.
    const isOfAbsence = (salary: StoredSalary) =>
      !!absence && monthOf(salary) > monthOfDay(absence.from) && salary.updateTime < absence.to
    // If all records belong to the absence, the last one is used as it stands. Just the three
    // basic pay fields come from the older record; the rest stays that of `last`.
    const { baseSalary, otherMoney, otherMoneyDetail } = wages.find((salary) => !isOfAbsence(salary)) ?? last
    return data(withName({ ...last, baseSalary, otherMoney, otherMoneyDetail }))
  },
  'Salary/add'({ args, need, user }) {
    need('account')
    const form = parseForm(salaryForm, args)
    if (!userName(form.userid)) refuse('请选择销售')
    if (!form.type) refuse('请选择提成类型')
    if (!hasBegun(form)) refuse('{}年{}月还没有开始，请检查年份', form.year, form.month)
    // Found by person and month, not by id, and before saving, because afterwards the search would
    // meet the saved record.
    const previous = salaries.by('userid', form.userid).find((salary) => monthOf(salary) === monthOf(form))
    const salary = saveSalary(form, user.cname)
    const { id: sourceid, year, month, userid } = salary
    // A first record has no `previous`, so its total differs from undefined and a notice goes out.
    // Saving the same total again sends none.
    if (salary.allSalary !== previous?.allSalary)
      notify('commission', userid, {
        text: '您{}年{}月的提成已核算',
        values: [`${year}`, `${month}`],
        keyword: '',
        sourceid,
      })
    return data(withName(salary))
  },
  'Salary/export'(call) {
    call.need('account')
    const rows: Salary[] = call.args.data
    // Only rows that were reckoned have a month.
    const { year, month } = rows.find((row) => row.month) ?? {}
    // Month 5 of 2026 gives `2026-05`. Without a reckoned row this is empty, so the month column
    // stays blank and `exportSheet` gets undefined instead of an empty string.
    const period = month ? `${year}-${String(month).padStart(2, '0')}` : ''
    const columns: [string, (row: Salary) => CellValue][] = [
      ['月份', () => period],
      ['销售', ({ userid }) => userName(userid ?? 0)],
      ['基本工资', ({ baseSalary }) => baseSalary],
      ['其他工资', ({ otherMoney }) => otherMoney],
      ['提成工资', ({ commissionMoney }) => commissionMoney],
      ['总工资', ({ allSalary }) => allSalary],
      ['业绩金额', ({ allMoney }) => allMoney],
      ['其他工资明细', ({ otherMoneyDetail }) => otherMoneyDetail],
    ]
    return exportSheet(
      call,
      '提成核算',
      columns.map(([title]) => title),
      rows.map((row) => columns.map(([, value]) => value(row))),
      period || undefined,
    )
  },
})
