/*
 * Sends customs requests to the demo service as several users and compares the answers with each
 * other and with fixed numbers. The helper fills in a period of one year and a page of 500 lines,
 * which a test can override. Later steps of a test often rely on what its earlier steps stored, so
 * their order matters.
 */
import { expect, test } from 'vitest'
import { messages } from '../messages'
import { searchName } from '../prospecting/names'
import { useDemoService } from '../useDemoService'
import { dateAgo } from '../time'

const { call: ask } = useDemoService()

/**
 * As the tests below expect, sales2 is on the staff of manager but not of sales, and buyer has no
 * customs permission.
 */
const [manager, sales, sales2, buyer] = [2, 3, 4, 6]

const lastYear = { date: `${dateAgo(365)},${dateAgo(0)}`, destState: '全部', pageNo: 1, pageSize: 500 }
/**
 * The body is spread last, so that a test can replace the period or the page size.
 */
const search = async (action: string, body: object, userId = sales) =>
  ask(userId, `LocalCustoms/${action}`, { ...lastYear, ...body })

test('the numbers of a country match the lists that they open', async () => {
  const conditions = { HS_CODE: '441919' }
  const summary = { cnt: 6, destCountryNum: 2, consigneeNum: 2, shipperNum: 2 }
  expect((await search('searchDataResult', conditions)).data).toEqual(summary)
  // A trade counts for its origin and for its destination: 5 + 1 sold and 4 + 2 bought, so each
  // side adds up to the 6 of the summary.
  const { param } = (await search('getCountryAnalysis', { ...conditions, sort: 'cnt', order: 'desc' })).data
  expect(param.map((row: Record<string, unknown>) => [row.group, row.cnt, row.consignee, row.shipper])).toEqual([
    ['中国', 5, 0, 1],
    ['德国', 4, 1, 0],
    ['西班牙', 2, 1, 0],
    ['越南', 1, 0, 1],
  ])
  // Narrowed to one origin, the list must repeat that country's row: 5 trades of a single
  // supplier.
  expect((await search('getProviderList', { ...conditions, ORIGIN_COUNTRY_TC: '中国' })).data).toMatchObject({
    totalRow: 1,
    param: [{ SHIPPER_KEYWORD: 'QINGXI BAMBOO CO LTD', cnt: 5, DEST_COUNTRY_TC_KEYWORD: 2, CONSIGNEE_KEYWORD_NUM: 2 }],
  })
})

test('a month that is only partly in the period gives the next one no growth rate', async () => {
  // The first eight characters are the year and month with their hyphens, so the period starts on
  // the 15th of a month.
  const date = `${dateAgo(200).slice(0, 8)}15,${dateAgo(0)}`
  const { param } = (await search('getMarketTrend', { date, sort: 'DATE', order: 'asc' })).data
  const rates = param.map(({ cntRate }: { cntRate: number | null }) => cntRate !== null)
  // The first month has no predecessor and the second has only a partial one; from the third on,
  // both months are whole.
  expect(rates.slice(0, 4)).toEqual([false, false, true, true])
})

test('the next search shows that a company was blacklisted, saved as a lead or searched for on the web', async () => {
  const conditions = { SHIPPER: 'qingxi' }
  const row = async () => (await search('getProvider', conditions)).data.param[0]
  expect(await row()).toMatchObject({ unfamiliar: null, company: null, digged: 0, inBlackList: false })
  await ask(sales, 'Unfamiliar/addList', { contacts: [{ company_name: 'QINGXI BAMBOO CO LTD', country: '中国' }] })
  await ask(sales, 'LocalCustomsExtra/appendToBlackList?companyName=QINGXI%20BAMBOO%20CO%20LTD')
  // Case and punctuation differ from the trade record on purpose, because names are compared in
  // their plain form.
  searchName(sales, 'Qingxi Bamboo Co., Ltd', 'CN')
  // The blacklist doesn't hide leads, because they can't be taken off it.
  const leadState = { unfamiliar: { country: '中国' }, digged: 1, inBlackList: false, notInBlackList: true }
  expect(await row()).toMatchObject(leadState)
})

test('without the permission, only searches from customers and messages are answered', async () => {
  const refused = { data: null, msg: '没有海关数据搜索权限' }
  expect(await search('searchData', {}, buyer)).toEqual(refused)
  expect(await search('searchDataResult', {}, buyer)).toEqual(refused)
  expect((await search('searchDataWithoutPermission', { pageSize: 20 }, buyer)).data.param).toHaveLength(20)
})

test('a subscription reports the trades of the past month at once; a user can have 30 of them', async () => {
  const subscribe = (name: string, userId = sales) =>
    ask(userId, `LocalCustoms/subscribeNewRecord?companyName=${encodeURIComponent(name)}&originalName=`)
  // The name comes with the marks of a result list, and the stored keyword must be free of them.
  const { Data: id } = await subscribe('<em>FALKENAU</em> HANDELS GMBH')
  const message = messages.by('userId', sales).at(-1)!
  expect(message).toMatchObject({ sourceType: 31, keyword: 'FALKENAU HANDELS GMBH' })
  expect((await ask(sales, `LocalCustoms/getExecution?id=${message.sourceid}`)).Data.requestEmdTime).toBe(dateAgo(0))
  // Case doesn't matter when names are compared, but the answer's keys keep the spelling of the
  // request; -1 means no subscription.
  expect((await ask(sales, 'LocalCustoms/checkSubscribe', ['Falkenau Handels GmbH', 'X'])).Data).toEqual({
    'Falkenau Handels GmbH': id,
    X: -1,
  })

  expect((await ask(sales2, `LocalCustoms/cancelSubscribe?subId=${id}`)).state_code).toBe(0)
  expect((await ask(manager, `LocalCustoms/cancelSubscribe?subId=${id}`)).state_code).toBe(2)
  // Counting what is already listed makes the loop stop at exactly 30: with 3 listed it adds 27,
  // and the next one is refused.
  const listed = (await ask(sales, 'LocalCustoms/getSubscribeList')).Data.length
  for (let index = listed; index < 30; index++) expect((await subscribe(`BUYER ${index}`)).state_code).toBe(1)
  expect((await subscribe('ONE TOO MANY')).state_text).toBe('每个子账号最多可以订阅30个企业的海关数据信息')
})

test('the log has the searches of the staff below a manager, with their answers', async () => {
  await search('getMarketTrend', { HS_CODE: '441919', sort: 'DATE', order: 'asc' }, sales2)
  const log = async (userId: number, requestUser = -1) =>
    (await ask(userId, `LocalCustoms/getSearchRecord?requestUser=${requestUser}&pageNo=1&pageSize=10`)).Data
  const [newest] = (await log(manager, sales2)).result
  expect(newest).toMatchObject({ user_name: '赵一鸣', apiName: 'MARKET_TREND', searchResultCode: 200 })
  // The logged content is the whole answer as JSON. In ascending order its first month has no
  // earlier one, hence no rate.
  expect(JSON.parse(newest.searchResultContent).data.param[0]).toMatchObject({ cnt: 1, cntRate: null })
  expect((await log(sales, sales2)).total).toBe(0)
  // The monthly usage figure and the log's own statistic from the first of the month must agree.
  const month = dateAgo(0).split('-').map(Number)
  const { Data: uses } = await ask(sales2, `data/getNumberofWajue?year=${month[0]}&month=${month[1]}`)
  const { Data: statistic } = await ask(sales2, `LocalCustoms/getSearchStatic?start=${dateAgo(0).slice(0, 8)}01`)
  expect(uses[0].haiguanshuju).toBe(statistic[0].count)
})
