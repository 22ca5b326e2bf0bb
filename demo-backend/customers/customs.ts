/*
 * Answers queries on customs trade records and keeps two lists beside them: subscriptions to
 * company names, and further names for a customer. Both searches run through found, which filters
 * by buyer and date, and then answerPage, which sorts the rows and cuts out one page. Requests
 * about a single record start at recordOf, which refuses an unknown id. Subscriptions are matched
 * on the calling user's id, while requests about the further names pass the customer through
 * seenCompany first.
 */
import { actions, data, done, refuse, whole, type Call } from '../actions'
import { collection, pageOf, type Row } from '../records'
import { dateAgo, now } from '../time'
import { seenCompany } from './access'

/** One line of the customs trade data, in the fields of its source. */
export interface TradeRecord extends Row {
  /**
   * Compared as text with both ends of a date range, so the text order of these values has to be
   * their order in time.
   */
  DATE: string
  GOODS_DESC: string
  HS_CODE: string
  CONSIGNEE: string
  DEST_COUNTRY_TC_KEYWORD: string
  SHIPPER: string
  ORIGIN_COUNTRY_TC_KEYWORD: string
  QUANTITY: number
  QUANTITY_UNIT: string
  WEIGHT: number
  WEIGHT_UNIT: string
  VALUE: number
  VALUE_UNIT: string
  SOURCE: string
  EXP_IMP: string
}

interface Subscription extends Row {
  user_id: number
  companyName: string
  originalName: string
  createTime: string
}

/** Another name under which a customer trades. */
interface SpecificCompany extends Row {
  companyid: number
  companyName: string
}

export const tradeRecords = collection<TradeRecord>('tradeRecords')
export const customsSubscriptions = collection<Subscription>('customsSubscriptions')
const specificCompanies = collection<SpecificCompany>('specificCompanies')

/**
 * Brings names to a common form: tags vanish, letters become lower case, and each run of other
 * signs turns into one space. 'Blue-<em>Sky</em> Co., Ltd.' becomes 'blue sky co ltd'. Letters and
 * digits of any script survive.
 */
const normal = (name: unknown) =>
  String(name ?? '')
    .replace(/<[^>]*>/g, '')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

function found({ args }: Call): TradeRecord[] {
  const wanted = normal(args.CONSIGNEE)
  // Expects 'from,to', both ends included. An empty value leaves both defaults, the last 365 days;
  // a single date sets only the start, and the end stays today.
  const [from = dateAgo(365), to = dateAgo(0)] = String(args.date ?? '')
    .split(',')
    .filter(Boolean)
  const precise = String(args.isInputPrecise) === '2'
  // Without this, a blank name would match every record, because includes('') is true for any
  // text.
  if (!wanted) return []
  return tradeRecords.filter(({ CONSIGNEE, DATE }) => {
    const name = normal(CONSIGNEE)
    return DATE >= from && DATE <= to && (precise ? name === wanted : name.includes(wanted))
  })
}

const answer = (content: unknown, msg = '') => whole({ data: content, msg })

function answerPage<T extends object>({ args }: Call, rows: T[], standard: keyof T) {
  // The requested column counts only if the first row has it; otherwise the standard column is
  // used. Any order but 'asc' sorts downwards.
  const column = (args.sort in (rows[0] ?? {}) ? args.sort : standard) as keyof T
  const direction = args.order === 'asc' ? 1 : -1
  const sorted = rows.sort((one, other) => direction * (one[column] < other[column] ? -1 : 1))
  const { list, total } = pageOf(sorted, { index: args.pageNo, size: args.pageSize })
  return answer({ param: list, totalRow: total })
}

/**
 * The field names are the keys under which getTradeDetail returns its values, so a field renamed
 * there must be renamed here too.
 */
const groups: [label: string, fields: [label: string, field: keyof TradeRecord][]][] = [
  ['交易信息', [['时间', 'DATE'], ['数据源', 'SOURCE'], ['进出口', 'EXP_IMP']]], // prettier-ignore
  ['商品信息', [['HS编码', 'HS_CODE'], ['商品描述', 'GOODS_DESC'], ['数量', 'QUANTITY'], ['重量', 'WEIGHT'], ['金额', 'VALUE']]], // prettier-ignore
  [
    '采购商',
    [
      ['采购商', 'CONSIGNEE'],
      ['目的国/地区', 'DEST_COUNTRY_TC_KEYWORD'],
    ],
  ],
  [
    '供应商',
    [
      ['供应商', 'SHIPPER'],
      ['原产国/地区', 'ORIGIN_COUNTRY_TC_KEYWORD'],
    ],
  ],
]

const recordOf = ({ id }: Call) => tradeRecords.get(id) ?? refuse('交易记录不存在')

actions({
  'LocalCustoms/getPurchaseWithOutPermission'(call) {
    const purchasers = new Map<
      string,
      { CONSIGNEE_KEYWORD: string; DEST_COUNTRY_TC_KEYWORD: string; cnt: number; amount: number }
    >()
    for (const { CONSIGNEE, DEST_COUNTRY_TC_KEYWORD, VALUE } of found(call)) {
      // Groups by the exact spelling of CONSIGNEE, not by its normal form. The first record of a
      // group fixes the country. Two records with VALUE 100 and 250 give cnt 2 and amount 350.
      const known = purchasers.get(CONSIGNEE) ?? {
        CONSIGNEE_KEYWORD: CONSIGNEE,
        DEST_COUNTRY_TC_KEYWORD,
        cnt: 0,
        amount: 0,
      }
      purchasers.set(CONSIGNEE, { ...known, cnt: known.cnt + 1, amount: known.amount + VALUE })
    }
    return answerPage(call, [...purchasers.values()], 'cnt')
  },

  'LocalCustoms/searchDataWithoutPermission': (call) => answerPage(call, found(call), 'DATE'),

  'LocalCustoms/getTargetField'(call) {
    // Called only to refuse an unknown id: the layout returned is the same for every record.
    recordOf(call)
    return answer(
      groups.map(([label, fields]) => ({ label, children: fields.map(([name, field]) => ({ label: name, field })) })),
    )
  },

  'LocalCustoms/getTradeDetail'(call) {
    // Takes the numbers and their units out of the record, so that the joined texts can stand
    // under the same keys and the units don't appear separately. WEIGHT 1200 with unit 'KG'
    // becomes '1200 KG'.
    const { QUANTITY, QUANTITY_UNIT, WEIGHT, WEIGHT_UNIT, VALUE, VALUE_UNIT, ...record } = recordOf(call)
    const amounts = {
      QUANTITY: `${QUANTITY} ${QUANTITY_UNIT}`,
      WEIGHT: `${WEIGHT} ${WEIGHT_UNIT}`,
      VALUE: `${VALUE} ${VALUE_UNIT}`,
    }
    return answer({ ...record, ...amounts })
  },

  /** The body is the list of purchasers. */
  'LocalCustoms/checkSubscribe'({ args, user }) {
    // Gives -1 for a name the user has not subscribed to, so every name asked about gets an entry
    // in the result.
    const idOf = (name: string) =>
      customsSubscriptions.find((one) => one.user_id === user.id && one.companyName === name)?.id ?? -1
    return data(Object.fromEntries((args.list ?? []).map((name: string) => [name, idOf(name)])))
  },

  'LocalCustoms/subscribeNewRecord'({ args, user }) {
    const { companyName, originalName = '' } = args
    if (!companyName) refuse('参数错误')
    // Subscribing twice to the same name returns the first id and adds no second row.
    const known = customsSubscriptions.find((one) => one.user_id === user.id && one.companyName === companyName)
    const subscription = { user_id: user.id, companyName, originalName, createTime: now() }
    return data((known ?? customsSubscriptions.add(subscription)).id)
  },

  'LocalCustoms/cancelSubscribe'({ args, user }) {
    const subscription = customsSubscriptions.get(args.subId)
    // A missing subscription yields undefined here, so it gets the same refusal as one that
    // belongs to another user.
    if (subscription?.user_id !== user.id) refuse('订阅不存在或已取消')
    customsSubscriptions.remove(subscription.id)
    return done()
  },

  'LocalCustomsExtra/getSpecificCompanyList'(call) {
    const { id } = seenCompany(call, call.args.customerId)
    return data(specificCompanies.filter(({ companyid }) => companyid === id))
  },

  'LocalCustomsExtra/newSpecificCustomer'(call) {
    const companyid = seenCompany(call, call.args.CustomerId).id
    const companyName = String(call.args.CompanyName ?? '').trim() || refuse('请输入公司名称')
    return data(specificCompanies.add({ companyid, companyName }))
  },

  'LocalCustomsExtra/deleteCustomerInterests'(call) {
    // The request names only the row, so the customer to check comes from the stored companyid,
    // before anything is removed.
    const { id, companyid } = specificCompanies.get(call.id) ?? refuse('参数错误')
    seenCompany(call, companyid)
    specificCompanies.remove(id)
    return done()
  },
})
