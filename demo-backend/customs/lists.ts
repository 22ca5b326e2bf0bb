/*
 * Answers the customs requests: result lists, their summary, the details of a trade and the
 * translation of goods. A list request runs through foundTrades, is grouped into lines, sorted and
 * cut to a page; only then are the lines of that page given their marks and company look-ups, and
 * the answer is logged. The list function builds such an action from a grouping and a look-up, and
 * permitted wraps those that need the customs permission. The routes without permission use the
 * same actions unwrapped.
 */
import dayjs from 'dayjs'
import type { SearchKind } from '../../src/customs/customs.types'
import { readParams } from '../../src/prospecting/shared/readParams'
import { actions, data, rawBody, refuse, type Action, type Call } from '../actions'
import { companyMatcher, plainName } from '../customers/companyMatch'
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

/** A refusal is answered as missing data with the reason in `msg`, not as an error. */
const permitted =
  (action: Action): Action =>
  (call) => {
    // The wrapped action doesn't run on a refusal, so a refused search leaves no entry in the log.
    if (call.user.customsAuth === 1) return action(call)
    return rawBody({ data: null, msg: textIn(call.language, '没有海关数据搜索权限') })
  }

const grouped = (rows: StoredTrade[], keyOf: (trade: StoredTrade) => string) => [...groupsOf(rows, keyOf)]

/**
 * Values are compared as they are stored, so two spellings of one company count as two.
 */
const countDifferent = (rows: StoredTrade[], field: keyof StoredTrade) =>
  new Set(rows.map((trade) => trade[field])).size
/**
 * An empty VALUE adds nothing, because Number('') is 0.
 */
const valueOf = (rows: StoredTrade[]) => sumOf(rows, ({ VALUE }) => Number(VALUE))

/**
 * A buyer gets one line even if his trades name several countries; the line shows the country of
 * the first trade in his group.
 */
const buyersOf = (found: StoredTrade[]) =>
  grouped(found, ({ CONSIGNEE }) => CONSIGNEE).map(([CONSIGNEE_KEYWORD, buyerTrades]) => ({
    CONSIGNEE_KEYWORD,
    DEST_COUNTRY_TC_KEYWORD: buyerTrades[0].DEST_COUNTRY_TC_KEYWORD,
    cnt: buyerTrades.length,
    amount: valueOf(buyerTrades),
  }))
const suppliersOf = (found: StoredTrade[]) =>
  grouped(found, ({ SHIPPER }) => SHIPPER).map(([SHIPPER_KEYWORD, supplierTrades]) => ({
    SHIPPER_KEYWORD,
    ORIGIN_COUNTRY_TC_KEYWORD: supplierTrades[0].ORIGIN_COUNTRY_TC_KEYWORD,
    cnt: supplierTrades.length,
    amount: valueOf(supplierTrades),
  }))

/** Companies with the number of countries and partners that they trade with. */
const buyersWithPartners = (found: StoredTrade[]) =>
  grouped(found, ({ CONSIGNEE }) => CONSIGNEE).map(([CONSIGNEE_KEYWORD, buyerTrades]) => ({
    CONSIGNEE_KEYWORD,
    cnt: buyerTrades.length,
    ORIGIN_COUNTRY_TC_KEYWORD: countDifferent(buyerTrades, 'ORIGIN_COUNTRY_TC_KEYWORD'),
    SHIPPER_KEYWORD_NUM: countDifferent(buyerTrades, 'SHIPPER'),
  }))
const suppliersWithPartners = (found: StoredTrade[]) =>
  grouped(found, ({ SHIPPER }) => SHIPPER).map(([SHIPPER_KEYWORD, supplierTrades]) => ({
    SHIPPER_KEYWORD,
    cnt: supplierTrades.length,
    DEST_COUNTRY_TC_KEYWORD: countDifferent(supplierTrades, 'DEST_COUNTRY_TC_KEYWORD'),
    CONSIGNEE_KEYWORD_NUM: countDifferent(supplierTrades, 'CONSIGNEE'),
  }))

/** Each country with the number of its trades, buyers and suppliers. */
function countriesOf(found: StoredTrade[]) {
  // Trades are grouped twice, because a country can be the destination of some and the origin of
  // others.
  const to = new Map(grouped(found, (trade) => trade.DEST_COUNTRY_TC_KEYWORD))
  const from = new Map(grouped(found, (trade) => trade.ORIGIN_COUNTRY_TC_KEYWORD))
  // The union of both key sets gives a line to countries that only buy or only sell; the missing
  // side then counts as an empty list.
  return [...new Set([...to.keys(), ...from.keys()])].map((group) => {
    const [bought, sold] = [to.get(group) ?? [], from.get(group) ?? []]
    // A trade within one country is in both groups, and the Set keeps it once: 3 bought and 2 sold
    // with one in common make 4, not 5.
    const countryTrades = [...new Set([...bought, ...sold])]
    return {
      group,
      cnt: countryTrades.length,
      amount: valueOf(countryTrades),
      consignee: countDifferent(bought, 'CONSIGNEE'),
      shipper: countDifferent(sold, 'SHIPPER'),
    }
  })
}

/**
 * Each month with its change in percent from the month before: null unless both are wholly in the period and the
 * earlier one had trades.
 */
function monthsOf(found: StoredTrade[], search: SearchBody) {
  const [from, to] = periodOf(search)
  // The month must start within the period and end by both its last day and today. With a period
  // from 2026-01-15, January fails because 2026-01-01 is earlier. Dates of this form can be
  // compared as text. An open end is '9', which is above them, so that today alone sets the limit.
  const isWhole = (month: string) =>
    `${month}-01` >= from && [to, today()].every((end) => dayjs(month).endOf('month').format('YYYY-MM-DD') <= end)
  // The first seven characters of a date are its month. A month without trades gets no line.
  const months = grouped(found, (trade) => trade.DATE.slice(0, 7)).map(([DATE, monthTrades]) => ({
    DATE,
    cnt: monthTrades.length,
    amount: valueOf(monthTrades),
    consignee: countDifferent(monthTrades, 'CONSIGNEE'),
    shipper: countDifferent(monthTrades, 'SHIPPER'),
  }))
  return months.map((month) => {
    // Looks for the calendar month before, not the line before: if February has no trades, March
    // finds nothing and gets no rates, although January is there.
    const previous = months.find(({ DATE }) => DATE === dayjs(month.DATE).subtract(1, 'month').format('YYYY-MM'))
    const comparable = !!previous && isWhole(previous.DATE) && isWhole(month.DATE)
    // Multiplying by 1000 and dividing by 10 after rounding leaves one decimal: from 8 to 9 trades
    // is 125 / 10 = 12.5 percent. An earlier value of 0, possible for an amount, gives null
    // instead of a division by zero.
    const rate = (field: 'cnt' | 'amount' | 'consignee' | 'shipper') =>
      comparable && previous[field]
        ? Math.round((1000 * (month[field] - previous[field])) / previous[field]) / 10
        : null
    return {
      ...month,
      cntRate: rate('cnt'),
      amountRate: rate('amount'),
      consigneeRate: rate('consignee'),
      shipperRate: rate('shipper'),
    }
  })
}

/**
 * Applied after sorting and paging, so the order depends on the plain values and not on marks or
 * looked-up companies.
 */
type ShowLine<Line> = (line: Line) => object

/** Answers one page of a search; `showLineFor` adds its look-ups to the lines of that page alone. */
function list<Line extends object>(
  kind: SearchKind,
  linesOf: (found: StoredTrade[], search: SearchBody) => Line[],
  showLineFor: (call: Call) => ShowLine<Line> = () => (line) => line,
): Action {
  return (call) => {
    const { sort, order, pageNo: index, pageSize: size } = call.args
    // Lines are made from all found trades before the page is cut, so the totals in a line don't
    // depend on the page.
    const { list: page, total } = pageOf(sorted(linesOf(foundTrades(call.args), call.args), sort, order), {
      index,
      size,
    })
    // showLineFor runs once for the request and its result once for each line, so look-up tables
    // are built only once. The log gets the number of lines on this page, while totalRow counts
    // them all.
    return loggedAnswer(call, kind, { param: page.map(showLineFor(call)), totalRow: total }, page.length)
  }
}

/**
 * For a company's name: the customer or lead of that name, whether the caller has searched for it on the web, and
 * whether it is on his blacklist.
 */
function companyStates(call: Call) {
  // The matcher and both sets are made here, outside the returned function, so that one request
  // can check many names against them.
  const findCompany = companyMatcher(call)
  // A stored keyword holds the parameters of a web search; the name is its q. It is made plain
  // like the names that it is compared with.
  const mined = new Set(nameSearches.by('user_id', call.user.id).map(({ keyword }) => plainName(readParams(keyword).q)))
  const blacklisted = new Set(blacklist.by('user_id', call.user.id).map(({ content }) => plainName(content)))
  return (name: string) => {
    const { company, unfamiliar } = findCompany({ name })
    // A known customer or lead is never reported as blacklisted, even if its name is on the list.
    const notInBlackList = !!(company ?? unfamiliar)
    const digged = mined.has(plainName(name)) ? 1 : 0
    return {
      company,
      unfamiliar,
      digged,
      inBlackList: blacklisted.has(plainName(name)) && !notInBlackList,
      notInBlackList,
    }
  }
}

type Company = { CONSIGNEE_KEYWORD: string } | { SHIPPER_KEYWORD: string }

function withStates(call: Call): ShowLine<Company> {
  const states = companyStates(call)
  const { buyer, supplier } = marks(call.args)
  return (line) => {
    // The name must be looked up before it is marked, as the tags would spoil the comparison. The
    // marked name stands last to replace the plain one from the line.
    if ('SHIPPER_KEYWORD' in line)
      return { ...line, ...states(line.SHIPPER_KEYWORD), SHIPPER_KEYWORD: supplier(line.SHIPPER_KEYWORD) }
    return { ...line, ...states(line.CONSIGNEE_KEYWORD), CONSIGNEE_KEYWORD: buyer(line.CONSIGNEE_KEYWORD) }
  }
}

function withParties(call: Call): ShowLine<StoredTrade> {
  const findCompany = companyMatcher(call)
  const { goods, buyer, supplier } = marks(call.args)
  // Takes the three transport fields out of the rows; layoutOf and getTradeDetail still provide
  // them for a single trade.
  return ({ TRANSPORT: _, LOADING_PORT: __, DISCHARGE_PORT: ___, ...trade }) => {
    // Both parties are looked up by their stored names, before the marks are added below.
    const [consignee, shipper] = [findCompany({ name: trade.CONSIGNEE }), findCompany({ name: trade.SHIPPER })]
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

/**
 * Made once and registered on two routes, of which only one is wrapped in permitted; the answers
 * and the log entries are otherwise the same.
 */
const buyerList = list('PURCHASE', buyersOf, withStates)
const tradeList = list('DATA_DETAIL', (found) => found, withParties)

type Field = [label: string, field: keyof StoredTrade]

/** The customs form: for an export the supplier comes first, for an import the buyer. */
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
  // Must be made anew on each call, because reverse below turns the array round in place. A shared
  // constant would change its order with each export.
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

/**
 * Both requests for a single trade go through here, so that an unknown id gets the same refusal.
 */
const tradeOf = ({ id }: Call) => trades.get(id) ?? refuse('交易记录不存在')
/**
 * An empty or zero amount gives an empty text rather than a lone unit; 12 and KG give "12 KG".
 */
const withUnit = (amount: number | '', unit: string) => (amount ? `${amount} ${unit}` : '')

actions({
  'LocalCustoms/searchDataResult': permitted(({ args }) => {
    // The summary counts the same trades as the lists do. It bypasses loggedAnswer, so asking for
    // it doesn't count as a search.
    const found = foundTrades(args)
    const summary = {
      cnt: found.length,
      destCountryNum: countDifferent(found, 'DEST_COUNTRY_TC_KEYWORD'),
      consigneeNum: countDifferent(found, 'CONSIGNEE'),
      shipperNum: countDifferent(found, 'SHIPPER'),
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
    // The result is keyed by the names as they were sent: a repeated name gives one entry, and a
    // missing list gives an empty object.
    const states = companyStates(call)
    return data(Object.fromEntries((call.args.list ?? []).map((name: string) => [name, states(name)])))
  },

  'LocalCustoms/getTargetField'(call) {
    // The trade is needed only for its direction, which decides the order of the groups; the
    // answer has labels and field names, no values.
    const form = layoutOf(tradeOf(call))
    const groups = form.map(([label, fields]) => ({
      label,
      children: fields.map(([name, field]) => ({ label: name, field })),
    }))
    return rawBody({ data: groups, msg: '' })
  },
  'LocalCustoms/getTradeDetail'(call) {
    // The units are taken out of the record and joined to their amounts, so the client gets
    // finished texts. This is logged as one record, the default count.
    const { QUANTITY, QUANTITY_UNIT, WEIGHT, WEIGHT_UNIT, VALUE, VALUE_UNIT, ...trade } = tradeOf(call)
    return loggedAnswer(call, 'CUSTOMS_DETAIL', {
      ...trade,
      QUANTITY: withUnit(QUANTITY, QUANTITY_UNIT),
      WEIGHT: withUnit(WEIGHT, WEIGHT_UNIT),
      VALUE: withUnit(VALUE, VALUE_UNIT),
    })
  },

  /** Translates only the goods of the demo's records, in both directions. */
  'LocalCustoms/translate'({ args }) {
    // Only the first two entries of a cargo item are names to compare; no match leaves both
    // variables undefined.
    const [english, chinese] = cargo.find((names) => names.slice(0, 2).includes(args.text)) ?? []
    // Whichever of the two names was sent, the other is the translation. Without a match the text
    // is undefined and success becomes false.
    const text = args.text === english ? chinese : english
    return rawBody({ success: !!text, content: text ? [{ translations: [{ text }] }] : [] })
  },
})
