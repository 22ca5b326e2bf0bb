import dayjs from 'dayjs'
import { numMul } from '../../src/foundation/util/decimals'
import { actions, data } from '../actions'
import { currencies } from '../flow/terms'

/** Currencies of which the bank publishes no former rates. */
const withoutHistory = ['KRW']

/** A made-up rate for every third day of the past year; the last one is today's. */
function yearOf(ename: string, rate: number) {
  const swing = ename.charCodeAt(0) % 7
  return Array.from({ length: 122 }, (_, index) => {
    const ago = 3 * (121 - index)
    const change = 0.018 * Math.sin(ago / 40 + swing) + 0.004 * Math.sin(ago * 1.7)
    const start = 0.018 * Math.sin(swing)
    return {
      gmt_create: dayjs().subtract(ago, 'day').format('YYYY-MM-DD'),
      buying_rate: Number(numMul([rate, 1 + change - start]).toPrecision(4)),
    }
  })
}

actions({
  'tool/getExchangeRateAdjustment'() {
    // The bank's rates come every day at 09:30.
    const createTime = dayjs().subtract(9.5, 'hour').format('YYYY-MM-DD 09:30:00')
    return data(currencies.filter(({ ename }) => ename !== 'CNY').map((currency) => ({ ...currency, createTime })))
  },
  'tool/getExchangeRateofYear'({ args }) {
    const { ename = '', buying_rate = 0 } = currencies.find((currency) => currency.ename === args.currency) ?? {}
    return data({ ename, list: withoutHistory.includes(ename) ? [] : yearOf(ename, buying_rate) })
  },
})
