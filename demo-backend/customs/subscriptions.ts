/*
 * Keeps the subscriptions to companies' customs trades and looks for new trades in them. A refresh
 * stamps a subscription, searches the days since its previous check and, if trades turn up, stores
 * a run and notifies the owner with the run's id, by which the run can be fetched later.
 * Subscribing triggers a refresh right away. Duplicates and the limit are judged by the caller's
 * own subscriptions, while listing and cancelling cover those of everyone in staffOf.
 */
import dayjs from 'dayjs'
import type { CustomsSearch, Subscription } from '../../src/customs/customs.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { plainName } from '../customers/companyMatch'
import { notify } from '../messages'
import { ownRecord, staffOf } from '../people'
import { collection, type Row } from '../records'
import { now, today } from '../time'
import { foundTrades } from './search'

type StoredSubscription = Subscription & { user_id: number }

/** A check of a subscription that found new trades: the period that it covered. */
export interface Run extends Row {
  user_id: number
  companyName: string
  /** Days. */
  requestStartTime: string
  requestEmdTime: string
}

export const subscriptions = collection<StoredSubscription>('customsSubscriptions')
export const subscriptionRuns = collection<Run>('customsRuns')
const mostSubscriptions = 30

/** The trades that the client lists for a run: it sends the same conditions. */
const newTrades = ({ companyName, requestStartTime, requestEmdTime }: Omit<Run, 'id'>) =>
  foundTrades({
    CONSIGNEE: companyName,
    isInputPreciseList: '2',
    date: `${requestStartTime},${requestEmdTime}`,
    preciseMatching: true,
  } satisfies Partial<CustomsSearch>)

/**
 * The period is built from the refreshTime passed in, before the stamp replaces it. The stamp is
 * set even if no trades turn up, so the next check still waits a month.
 */
function refresh({ id, user_id, companyName, refreshTime }: StoredSubscription) {
  const first = dayjs().subtract(1, 'month').format('YYYY-MM-DD')
  const run = { user_id, companyName, requestStartTime: refreshTime.slice(0, 10) || first, requestEmdTime: today() }
  subscriptions.save({ id, refreshTime: now() })
  if (!newTrades(run).length) return
  const message = { text: '{}有新的海关交易记录', values: [companyName], keyword: companyName }
  notify('customsRecords', user_id, { ...message, sourceid: subscriptionRuns.add(run).id })
}

/** Checks each subscription for new trades once a month. */
export function refreshSubscriptions({ user }: Pick<Call, 'user'>) {
  // Compared as text, so refreshTime needs this same format; an empty one sorts first and is due
  // at once.
  const due = dayjs().subtract(1, 'month').format('YYYY-MM-DD HH:mm:ss')
  for (const subscription of subscriptions.by('user_id', user.id)) {
    if (subscription.refreshTime < due) refresh(subscription)
  }
}

const visibleSubscriptions = ({ user }: Call) => {
  const staff = staffOf(user)
  return subscriptions.filter(({ user_id }) => staff.has(user_id))
}

/**
 * Both names go through plainName, so spellings that it makes equal count as one subscription.
 */
const ownSubscription = (userId: number, name: unknown) =>
  subscriptions.by('user_id', userId).find(({ companyName }) => plainName(companyName) === plainName(name))

actions({
  /** The body is the list of buyers. */
  'LocalCustoms/checkSubscribe': ({ args, user }) =>
    data(Object.fromEntries((args.list ?? []).map((name: string) => [name, ownSubscription(user.id, name)?.id ?? -1]))),

  'LocalCustoms/subscribeNewRecord'(call) {
    const { args, user } = call
    // Tags are cut out and their text stays; a name of nothing but tags becomes empty and is
    // refused.
    const companyName = String(args.companyName ?? '').replace(/<[^>]*>/g, '') || refuse('参数错误')
    // Looked up before the limit, so that asking again with 30 subscriptions still gets the id.
    const existing = ownSubscription(user.id, companyName)
    if (existing) return data(existing.id)
    if (subscriptions.by('user_id', user.id).length >= mostSubscriptions)
      refuse('每个子账号最多可以订阅30个企业的海关数据信息')
    const originalName = String(args.originalName ?? '')
    const times = { subscribleTime: now(), refreshTime: '' }
    const { id } = subscriptions.add({ user_id: user.id, companyName, originalName, ...times })
    // The new subscription has no refreshTime yet, so this checks it over the past month at once,
    // along with others of the user that are due.
    refreshSubscriptions(call)
    return data(id)
  },

  'LocalCustoms/getSubscribeList': (call) => data(visibleSubscriptions(call).toReversed()),

  'LocalCustoms/cancelSubscribe'(call) {
    const subscription = visibleSubscriptions(call).find(({ id }) => id === Number(call.args.subId))
    subscriptions.remove((subscription ?? refuse('订阅不存在或已取消')).id)
    return done()
  },

  'LocalCustoms/getExecution': (call) => data(ownRecord(call, subscriptionRuns, call.id)),
})
