/*
 * Keeps the users' reminder plans, works out which date of a plan is due, and sends a message for
 * it. remindOfPlans compares the result of lastDue with the stored `reminded` date and then moves
 * that forward, so a second call on the same day stays silent. When an edit changes the dates,
 * `reminded` is cleared and the old messages go, so the plan is judged afresh.
 */
import dayjs from 'dayjs'
import type { RemindPlan } from '../../src/workbench/plans/plans.api'
import { actions, data, done, refuse } from '../actions'
import { parseForm } from '../flow/forms'
import { dismissMessages, notify } from '../messages'
import { collection } from '../records'
import { today } from '../time'

interface StoredPlan extends Required<RemindPlan> {
  userId: number
  /** The date of the last reminder's event; empty if there was none yet. */
  reminded: string
}

export const plans = collection<StoredPlan>('remindPlans')

const units = { 每月: 'month', 每年: 'year' } as const

/**
 * The latest date of a plan for which a reminder has to be sent on `day` or before; empty if there is none yet. In shorter
 * months, the 31st becomes the last day.
 */
export function lastDue(plan: Pick<RemindPlan, 'remindDate' | 'remindCycle' | 'advanceDay'>, day: string) {
  const { remindDate, remindCycle, advanceDay } = plan
  const first = dayjs(remindDate)
  // The lead time moves the day forward instead of the plan's dates back, so one comparison serves
  // for all cycles.
  const reached = dayjs(day).add(advanceDay ?? 0, 'day')
  if (reached.isBefore(first)) return ''
  // A cycle without an entry in `units`, such as 一次, leaves just the first date.
  const unit = units[remindCycle as keyof typeof units]
  // Counts whole units from the first date and adds them in one step, so a short month doesn't
  // shift the later ones: 2026-01-31 gives 2026-02-28, then 2026-03-31.
  return (unit ? first.add(reached.diff(first, unit), unit) : first).format('YYYY-MM-DD')
}

export function remindOfPlans(userId: number) {
  for (const plan of plans.by('userId', userId)) {
    const { id, title, name, createTime, reminded } = plan
    const due = lastDue(plan, today())
    // Dates before the day of creation are passed over: a monthly plan from 2026-01-31, entered on
    // 2026-03-10, sends nothing for 2026-02-28.
    if (due <= reminded || due < dayjs.unix(createTime).format('YYYY-MM-DD')) continue
    plans.save({ id, reminded: due })
    notify('plan', userId, { text: '{} {} · {}', values: [due, name, title], keyword: name, sourceid: id })
  }
}

export const emptyPlan: Omit<Required<RemindPlan>, 'id' | 'createTime'> = {
  name: '',
  title: '',
  remindDate: '',
  remindCycle: '一次',
  advanceDay: 0,
}

actions({
  'messageCenter/getPlans': ({ user }) => data(plans.by('userId', user.id).toReversed()),

  'messageCenter/addPlan'({ args, id, user }) {
    const written = parseForm(emptyPlan, args)
    if (!written.name || !written.title || !written.remindDate) refuse('请将信息填写完整')
    if (!id) return data(plans.add({ ...written, userId: user.id, createTime: dayjs().unix(), reminded: '' }))
    const plan = plans.get(id)
    // A missing plan has no userId, so it is refused in the same words as another user's plan.
    if (plan?.userId !== user.id) return refuse('提醒计划不存在')
    const days = ({ remindDate, remindCycle, advanceDay }: typeof emptyPlan) =>
      [remindDate, remindCycle, advanceDay].join()
    // A new title or name alone keeps the messages and the `reminded` date, so the user isn't
    // reminded twice of one date.
    const hasMoved = days(written) !== days(plan)
    if (hasMoved) dismissMessages('plan', plan.id)
    return data(plans.save({ ...written, id: plan.id, ...(hasMoved && { reminded: '' }) }))
  },

  'messageCenter/delPlan'({ id, user }) {
    if (plans.get(id)?.userId !== user.id) refuse('提醒计划不存在')
    plans.remove(id)
    dismissMessages('plan', id)
    return done()
  },
})
