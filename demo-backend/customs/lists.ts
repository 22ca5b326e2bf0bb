import dayjs from 'dayjs'
import type { SearchKind } from '../../src/customs/customs.types'
import { readParams } from '../../src/prospecting/shared/readParams'
import { actions, data, rawBody, refuse, type Action, type Call } from '../actions'
import { knownCompany, plainName } from '../customers/companyMatch'
import { sumOf } from '../flow/amounts'
import { sorted, groupsOf } from '../lists'
import { nameSearches } from '../prospecting/names'
import { pageOf } from '../records'
import { cargo } from '../seed/tradeRecords'
import { textIn } from '../texts'
import { today } from '../time'
import { loggedAnswer } from './log'
import { blacklist, trades, type StoredTrade } from './records'
import { foundTrades, marks, periodOf, type SearchBody } from './search'

/** Refusals come in the answer itself. */
const permitted =
  (action: Action): Action =>
  (call) => {
    if (call.user.customsAuth === 1) return action(call)
    return rawBody({ data: null, msg: textIn(call.language, '没有海关数据搜索权限') })
  }

const grouped = (rows: StoredTrade[], keyOf: (trade: StoredTrade) => string) => [...groupsOf(rows, keyOf)]

const different = (rows: StoredTrade[], field: keyof StoredTrade) => new Set(rows.map((trade) => trade[field])).size
const valueOf = (rows: StoredTrade[]) => sumOf(rows, ({ VALUE }) => Number(VALUE))

const buyersOf = (found: StoredTrade[]) =>
  grouped(found, ({ CONSIGNEE }) => CONSIGNEE).map(([CONSIGNEE_KEYWORD, own]) => ({
    CONSIGNEE_KEYWORD,
    DEST_COUNTRY_TC_KEYWORD: own[0].DEST_COUNTRY_TC_KEYWORD,
    cnt: own.length,
    amount: valueOf(own),
  }))
const suppliersOf = (found: StoredTrade[]) =>
  grouped(found, ({ SHIPPER }) => SHIPPER).map(([SHIPPER_KEYWORD, own]) => ({
    SHIPPER_KEYWORD,
    ORIGIN_COUNTRY_TC_KEYWORD: own[0].ORIGIN_COUNTRY_TC_KEYWORD,
    cnt: own.length,
    amount: valueOf(own),
  }))

/** With how many countries and partners they trade. */
const buyersWithPartners = (found: StoredTrade[]) =>
  grouped(found, ({ CONSIGNEE }) => CONSIGNEE).map(([CONSIGNEE_KEYWORD, own]) => ({
    CONSIGNEE_KEYWORD,
    cnt: own.length,
    ORIGIN_COUNTRY_TC_KEYWORD: different(own, 'ORIGIN_COUNTRY_TC_KEYWORD'),
    SHIPPER_KEYWORD_NUM: different(own, 'SHIPPER'),
  }))
const suppliersWithPartners = (found: StoredTrade[]) =>
  grouped(found, ({ SHIPPER }) => SHIPPER).map(([SHIPPER_KEYWORD, own]) => ({
    SHIPPER_KEYWORD,
    cnt: own.length,
    DEST_COUNTRY_TC_KEYWORD: different(own, 'DEST_COUNTRY_TC_KEYWORD'),
    CONSIGNEE_KEYWORD_NUM: different(own, 'CONSIGNEE'),
  }))

/** The trades from and to each country, its buyers and its suppliers. */
function countriesOf(found: StoredTrade[]) {
  const to = new Map(grouped(found, (trade) => trade.DEST_COUNTRY_TC_KEYWORD))
  const from = new Map(grouped(found, (trade) => trade.ORIGIN_COUNTRY_TC_KEYWORD))
  return [...new Set([...to.keys(), ...from.keys()])].map((group) => {
    const [bought, sold] = [to.get(group) ?? [], from.get(group) ?? []]
    const all = [...new Set([...bought, ...sold])]
    return {
      group,
      cnt: all.length,
      amount: valueOf(all),
      consignee: different(bought, 'CONSIGNEE'),
      shipper: different(sold, 'SHIPPER'),
    }
  })
}

/** Each month with its change from the one before, in percent, if the period holds both whole and there were trades. */
function monthsOf(found: StoredTrade[], search: SearchBody) {
  const [from, to] = periodOf(search)
  const isWhole = (month: string) =>
    `${month}-01` >= from && [to, today()].every((end) => dayjs(month).endOf('month').format('YYYY-MM-DD') <= end)
  const months = grouped(found, (trade) => trade.DATE.slice(0, 7)).map(([DATE, own]) => ({
    DATE,
    cnt: own.length,
    amount: valueOf(own),
    consignee: different(own, 'CONSIGNEE'),
    shipper: different(own, 'SHIPPER'),
  }))
  return months.map((month) => {
    const before = months.find(({ DATE }) => DATE === dayjs(month.DATE).subtract(1, 'month').format('YYYY-MM'))
    const comparable = !!before && isWhole(before.DATE) && isWhole(month.DATE)
    const rate = (field: 'cnt' | 'amount' | 'consignee' | 'shipper') =>
      comparable && before[field] ? Math.round((1000 * (month[field] - before[field])) / before[field]) / 10 : null
    return {
      ...month,
      cntRate: rate('cnt'),
      amountRate: rate('amount'),
      consigneeRate: rate('consignee'),
      shipperRate: rate('shipper'),
    }
  })
}

type Shown<Line> = (line: Line) => object

/** A page of what a search gives; only what is shown is looked up. */
function list<Line extends object>(
  kind: SearchKind,
  linesOf: (found: StoredTrade[], search: SearchBody) => Line[],
  shownTo: (call: Call) => Shown<Line> = () => (line) => line,
): Action {
  return (call) => {
    const { sort, order, pageNo: index, pageSize: size } = call.args
    const { list: page, total } = pageOf(sorted(linesOf(foundTrades(call.args), call.args), sort, order), {
      index,
      size,
    })
    return loggedAnswer(call, kind, { param: page.map(shownTo(call)), totalRow: total }, page.length)
  }
}

/** What is known of a company, whether the caller has looked for it on the web, and whether he still wants to see it. */
function companyStates(call: Call) {
  const known = knownCompany(call)
  const mined = new Set(nameSearches.by('user_id', call.user.id).map(({ keyword }) => plainName(readParams(keyword).q)))
  const hidden = new Set(blacklist.by('user_id', call.user.id).map(({ content }) => plainName(content)))
  return (name: string) => {
    const { company, unfamiliar } = known({ name })
    const notInBlackList = !!(company ?? unfamiliar)
    const digged = mined.has(plainName(name)) ? 1 : 0
    return { company, unfamiliar, digged, inBlackList: hidden.has(plainName(name)) && !notInBlackList, notInBlackList }
  }
}

type Company = { CONSIGNEE_KEYWORD: string } | { SHIPPER_KEYWORD: string }

function withStates(call: Call): Shown<Company> {
  const states = companyStates(call)
  const { buyer, supplier } = marks(call.args)
  return (line) => {
    if ('SHIPPER_KEYWORD' in line)
      return { ...line, ...states(line.SHIPPER_KEYWORD), SHIPPER_KEYWORD: supplier(line.SHIPPER_KEYWORD) }
    return { ...line, ...states(line.CONSIGNEE_KEYWORD), CONSIGNEE_KEYWORD: buyer(line.CONSIGNEE_KEYWORD) }
  }
}

function withParties(call: Call): Shown<StoredTrade> {
  const known = knownCompany(call)
  const { goods, buyer, supplier } = marks(call.args)
  return ({ TRANSPORT: _, LOADING_PORT: __, DISCHARGE_PORT: ___, ...trade }) => {
    const [consignee, shipper] = [known({ name: trade.CONSIGNEE }), known({ name: trade.SHIPPER })]
    return {
      ...trade,
      GOODS_DESC: goods(trade.GOODS_DESC),
      CONSIGNEE: buyer(trade.CONSIGNEE),
      SHIPPER: supplier(trade.SHIPPER),
      consigneeCompany: consignee.company,
      consigneeUnfamiliar: consignee.unfamiliar,
      shipperCompany: shipper.company,
      shipperUnfamiliar: shipper.unfamiliar,
    }
  }
}

const buyerList = list('PURCHASE', buyersOf, withStates)
const tradeList = list('DATA_DETAIL', (found) => found, withParties)

type Field = [label: string, field: keyof StoredTrade]

/** Each direction has its own customs form, which begins with whoever declares. */
function layoutOf({ EXP_IMP }: StoredTrade): [label: string, fields: Field[]][] {
  const buyer: Field[] = [
    ['采购商', 'CONSIGNEE'],
    ['目的国/地区', 'DEST_COUNTRY_TC_KEYWORD'],
  ]
  const supplier: Field[] = [
    ['供应商', 'SHIPPER'],
    ['原产国/地区', 'ORIGIN_COUNTRY_TC_KEYWORD'],
  ]
  const goods: Field[] = [
    ['HS编码', 'HS_CODE'],
    ['商品描述', 'GOODS_DESC'],
    ['数量', 'QUANTITY'],
    ['重量', 'WEIGHT'],
    ['金额', 'VALUE'],
  ]
  const parties: [string, Field[]][] = [
    ['采购商', buyer],
    ['供应商', supplier],
  ]
  return [
    ['交易信息', [['时间', 'DATE'], ['数据源', 'SOURCE'], ['进出口', 'EXP_IMP']]], // prettier-ignore
    ['商品信息', goods],
    ...(EXP_IMP === '出口' ? parties.reverse() : parties),
    ['运输信息', [['运输方式', 'TRANSPORT'], ['起运港', 'LOADING_PORT'], ['目的港', 'DISCHARGE_PORT']]], // prettier-ignore
  ]
}

const tradeOf = ({ id }: Call) => trades.get(id) ?? refuse('交易记录不存在')
const measured = (amount: number | '', unit: string) => (amount ? `${amount} ${unit}` : '')

actions({
  'LocalCustoms/searchDataResult': permitted(({ args }) => {
    const found = foundTrades(args)
    const summary = {
      cnt: found.length,
      destCountryNum: different(found, 'DEST_COUNTRY_TC_KEYWORD'),
      consigneeNum: different(found, 'CONSIGNEE'),
      shipperNum: different(found, 'SHIPPER'),
    }
    return rawBody({ data: summary, msg: '' })
  }),
  'LocalCustoms/getPurchase': permitted(buyerList),
  'LocalCustoms/getPurchaseWithOutPermission': buyerList,
  'LocalCustoms/getProvider': permitted(list('PROVIDER', suppliersOf, withStates)),
  'LocalCustoms/getCountryAnalysis': permitted(list('COUNTRY_ANALYSIS', countriesOf)),
  'LocalCustoms/getMarketTrend': permitted(list('MARKET_TREND', monthsOf)),
  'LocalCustoms/getPurchaseList': permitted(list('PURCHASE_LIST', buyersWithPartners, withStates)),
  'LocalCustoms/getProviderList': permitted(list('PROVIDER_LIST', suppliersWithPartners, withStates)),
  'LocalCustoms/searchData': permitted(tradeList),
  'LocalCustoms/searchDataWithoutPermission': tradeList,

  /** The body is a list of names, as the rows have them. */
  'LocalCustoms/getStrangeCustomer'(call) {
    const states = companyStates(call)
    return data(Object.fromEntries((call.args.list ?? []).map((name: string) => [name, states(name)])))
  },

  'LocalCustoms/getTargetField'(call) {
    const form = layoutOf(tradeOf(call))
    const groups = form.map(([label, fields]) => ({
      label,
      children: fields.map(([name, field]) => ({ label: name, field })),
    }))
    return rawBody({ data: groups, msg: '' })
  },
  'LocalCustoms/getTradeDetail'(call) {
    const { QUANTITY, QUANTITY_UNIT, WEIGHT, WEIGHT_UNIT, VALUE, VALUE_UNIT, ...trade } = tradeOf(call)
    return loggedAnswer(call, 'CUSTOMS_DETAIL', {
      ...trade,
      QUANTITY: measured(QUANTITY, QUANTITY_UNIT),
      WEIGHT: measured(WEIGHT, WEIGHT_UNIT),
      VALUE: measured(VALUE, VALUE_UNIT),
    })
  },

  /** Knows the goods of the demo's records, in either language. */
  'LocalCustoms/translate'({ args }) {
    const [english, chinese] = cargo.find((names) => names.slice(0, 2).includes(args.text)) ?? []
    const text = args.text === english ? chinese : english
    return rawBody({ success: !!text, content: text ? [{ translations: [{ text }] }] : [] })
  },
})
