/*
 * Finds the trades that match a customs search and marks the searched words in them. foundTrades
 * turns the form's fields into a list of tests, all of which a trade must pass, and sorts what is
 * left. Names and goods are compared in the form that plainName gives them, so both sides must go
 * through it. marks reads the same exact-match fields, so that the highlighting follows the way
 * the search matched.
 */
import type { CustomsSearch } from '../../src/customs/customs.types'
import { countries, countryByCode } from '../countries'
import { plainName } from '../customers/companyMatch'
import { regions } from '../seed/customers'
import { trades, type StoredTrade } from './records'

/** The customs tab of a customer sends its exact field as `isInputPrecise`. */
export type SearchBody = Partial<CustomsSearch> & { isInputPrecise?: unknown }

/** The regions in the list of countries, joined to continents; untranslated. */
const continents: [name: string, regions: string][] = [
  ['北美洲', '北美 中美洲'],
  ['南美洲', '南美'],
  ['欧洲', '西欧 北欧 南欧 东欧'],
  ['亚洲', '东亚 东南亚 南亚 中东 中亚'],
  ['非洲', '非洲'],
]

/**
 * Filled on the first call of continentOf and kept from then on.
 */
const continentByCountry = new Map<string, string>()

export function continentOf(country: string): string {
  if (!continentByCountry.size) {
    for (const [continent, parts] of continents) {
      const codes = regions.flatMap(([name, list]) => (parts.split(' ').includes(name) ? list.split(' ') : []))
      // Keyed by the Chinese name, because that is what the trades hold.
      for (const code of codes) continentByCountry.set(countryByCode(code).countryCname, continent)
    }
  }
  // Oceania isn't in the table above: each country that no listed region contains falls to it, and
  // so does an unknown name.
  return continentByCountry.get(country) ?? '大洋洲'
}

/** The form names countries in English, the rows in Chinese. */
function countryNamed(name: unknown) {
  // A name that isn't a known English one passes unchanged, so a Chinese name works too. No name
  // gives an empty text, which sets no condition.
  return countries.find(({ countryEname }) => countryEname === name)?.countryCname ?? String(name ?? '')
}

/**
 * Splits at Western and Chinese commas and drops empty parts. Company names aren't split this way,
 * because a comma can belong to them, as in "Co., Ltd".
 */
const values = (text: unknown) =>
  String(text ?? '')
    .split(/[,，]/)
    .map((value) => value.trim())
    .filter(Boolean)

/** HS codes have ten digits on products, eight in customs records: only those that both have are compared. */
const sameHsCode = (searched: string, code: string) => {
  const digits = searched.replace(/\D/g, '')
  // Either code may be the longer one: 940541 finds 94054100, and 9401790000 finds 94017900.
  // Without the check for digits, a text such as "abc" would become an empty prefix and match
  // everything.
  return !!digits && (code.startsWith(digits) || digits.startsWith(code))
}

/**
 * The added spaces allow only whole words: "glass" isn't found in "glasses", but is found at the
 * start or end of a text.
 */
const holdsWords = (text: string, phrase: string) => ` ${text} `.includes(` ${phrase} `)

function goodsTest(searched: string, exact: boolean) {
  const phrase = plainName(searched)
  const words = phrase.split(' ')
  // Exact means the whole phrase in its order. Otherwise each word only has to occur somewhere,
  // even as a part of a longer word.
  return (goods: string) => (exact ? holdsWords(goods, phrase) : words.every((word) => goods.includes(word)))
}

function nameTest(searched: string | undefined, exact: boolean) {
  const phrase = plainName(searched)
  // Exact means the entire name. An empty phrase is contained in every name, so callers must check
  // for one before they use this test.
  return (name: string) => (exact ? name === phrase : name.includes(phrase))
}

const isForwarder = (name: string) => /\b(logistics|freight|forwarding)\b/i.test(name)

type Test = (trade: StoredTrade) => boolean

/** Joins two conditions by "and" if `both` is 1, else by "or"; an empty one doesn't count. */
const joinConditions = (tests: (Test | false)[], both: unknown): Test => {
  const filled = tests.filter((test) => test !== false)
  // Without this, no conditions at all would mean no trades, since some is false for an empty
  // array.
  if (!filled.length) return () => true
  return (trade) => (Number(both) === 1 ? filled.every((test) => test(trade)) : filled.some((test) => test(trade)))
}

/**
 * Gives the numbers of the fields that must match exactly: 1 for goods, 2 for the buyer, 3 for the
 * supplier.
 */
const exactFields = ({ isInputPreciseList, isInputPrecise }: SearchBody) => values(isInputPreciseList ?? isInputPrecise)

export function periodOf({ date }: SearchBody): [from: string, to: string] {
  // Dates are compared as text: the empty text is below all of them, and '9' is above those of the
  // years in use. A missing end therefore sets no limit.
  const [from = '', to = '9'] = values(date)
  return [from, to]
}

/** The trades that match a search, the newest first. */
export function foundTrades(search: SearchBody): StoredTrade[] {
  const exact = exactFields(search)
  const [from, to] = periodOf(search)
  const codes = values(search.HS_CODE)
  const goods = values(search.GOODS_DESC).map((text) => goodsTest(text, exact.includes('1')))
  const buyer = nameTest(search.CONSIGNEE, exact.includes('2'))
  const supplier = nameTest(search.SHIPPER, exact.includes('3'))
  const [dest, origin] = [countryNamed(search.DEST_COUNTRY_TC), countryNamed(search.ORIGIN_COUNTRY_TC)]
  const states = values(search.destState).filter((state) => state !== '全部')
  // 0 selects imports and 1 exports. The default 2 has no entry, so direction is undefined and no
  // test is added.
  const direction = [['进口'], ['出口']][Number(search.datatype ?? 2)]

  const tests: Test[] = [
    ({ DATE }) => DATE >= from && DATE <= to,
    joinConditions(
      [
        !!goods.length && (({ GOODS_DESC }) => goods.some((test) => test(plainName(GOODS_DESC)))),
        !!codes.length && (({ HS_CODE }) => codes.some((code) => sameHsCode(code, HS_CODE))),
      ],
      search.relationFlag,
    ),
    joinConditions(
      [
        !!plainName(search.CONSIGNEE) && (({ CONSIGNEE }) => buyer(plainName(CONSIGNEE))),
        !!plainName(search.SHIPPER) && (({ SHIPPER }) => supplier(plainName(SHIPPER))),
      ],
      search.csRelationFlag,
    ),
  ]
  if (dest) tests.push((trade) => trade.DEST_COUNTRY_TC_KEYWORD === dest)
  if (origin) tests.push((trade) => trade.ORIGIN_COUNTRY_TC_KEYWORD === origin)
  if (states.length) tests.push((trade) => states.includes(continentOf(trade.DEST_COUNTRY_TC_KEYWORD)))
  if (direction) tests.push(({ EXP_IMP }) => direction.includes(EXP_IMP))
  if (search.preciseMatching) tests.push(({ CONSIGNEE, SHIPPER }) => !isForwarder(CONSIGNEE) && !isForwarder(SHIPPER))
  if (search.exclude?.checkExclude) tests.push(...exclusions(search.exclude))

  // Trades of the same day are ordered by id, so that they can't change places between two pages.
  return trades
    .filter((trade) => tests.every((test) => test(trade)))
    .sort((one, other) => other.DATE.localeCompare(one.DATE) || other.id - one.id)
}

function exclusions({ goodDesc, purchase, hsCode, provider, dest, original }: CustomsSearch['exclude']): Test[] {
  const goods = values(goodDesc).map((text) => goodsTest(text, false))
  const codes = values(hsCode)
  const [buyer, supplier] = [nameTest(purchase, false), nameTest(provider, false)]
  // Each test says that a trade may stay, and all must hold: one matching exclusion is enough to
  // drop it. Empty fields drop nothing.
  return [
    ({ GOODS_DESC }) => !goods.some((test) => test(plainName(GOODS_DESC))),
    ({ HS_CODE }) => !codes.some((code) => sameHsCode(code, HS_CODE)),
    ({ CONSIGNEE }) => !plainName(purchase) || !buyer(plainName(CONSIGNEE)),
    ({ SHIPPER }) => !plainName(provider) || !supplier(plainName(SHIPPER)),
    (trade) => !dest || trade.DEST_COUNTRY_TC_KEYWORD !== countryNamed(dest),
    (trade) => !original || trade.ORIGIN_COUNTRY_TC_KEYWORD !== countryNamed(original),
  ]
}

/** Functions that mark the searched words in a trade's texts; names that had to match exactly aren't marked. */
export function marks(search: SearchBody) {
  const exact = exactFields(search)
  const mark = (phrases: string[]) => {
    // Joins the words of a phrase with a pattern for any run of other characters, so "handels
    // gmbh" also finds "HANDELS-GMBH". Empty phrases are removed, as an empty alternative would
    // put marks between characters. The phrases enter the pattern unchanged and so must come from
    // plainName.
    const patterns = phrases.map((phrase) => phrase.split(' ').join('[^\\p{L}\\p{N}]+')).filter(Boolean)
    const pattern = new RegExp(patterns.join('|'), 'giu')
    return (text: string) => (patterns.length ? text.replace(pattern, '<em>$&</em>') : text)
  }
  // No phrases means no marks, which is how an exact field is left as it is.
  const name = (searched: string | undefined, field: string) => mark(exact.includes(field) ? [] : [plainName(searched)])
  // Exact goods stay whole phrases; otherwise they are split below, because their words may be
  // found apart from each other.
  const goods = values(search.GOODS_DESC).map(plainName)
  return {
    goods: mark(exact.includes('1') ? goods : goods.flatMap((phrase) => phrase.split(' '))),
    buyer: name(search.CONSIGNEE, '2'),
    supplier: name(search.SHIPPER, '3'),
  }
}
