/*
 * Supplies the starting data of the customs search and keeps each user's product tags and
 * blacklist. Lists are read by the caller's id and reversed, while deletions take the id to remove
 * from ownRecord. The source countries are derived from the stored trades at each request; the
 * areas are a fixed list built once on loading.
 */
import { actions, data, done, refuse, type Call } from '../actions'
import { countries } from '../countries'
import { companyMatcher } from '../customers/companyMatch'
import { holds } from '../lists'
import { ownRecord } from '../people'
import { pageOf } from '../records'
import { trimmed } from '../texts'
import { now } from '../time'
import { blacklist, productTags, trades } from './records'
import { continentOf } from './search'

const ownTags = ({ user }: Call) => productTags.by('user_id', user.id).toReversed()

/** The countries whose customs the records come from, by continent. */
function dataSources() {
  // The Set leaves one entry per SOURCE, and the Map gathers them by continent: two countries of
  // one continent end up in one inner array, which is all that is returned, without the keys.
  const sources = new Map<string, { Continental: string; CountryCName: string }[]>()
  for (const CountryCName of new Set(trades.rows.map(({ SOURCE }) => SOURCE))) {
    const Continental = continentOf(CountryCName)
    sources.set(Continental, [...(sources.get(Continental) ?? []), { Continental, CountryCName }])
  }
  return [...sources.values()]
}

const areas = countries.map(({ id, countryEname: nameENG, countryCname: nameCHN }) => ({ id, nameENG, nameCHN }))

actions({
  'LocalCustoms/checkPermission': ({ user }) => data(user.customsAuth === 1),
  'LocalCustoms/getSearchInit': (call) => data({ tagList: ownTags(call), countries: dataSources(), areas }),

  'LocalCustoms/getTagList': (call) => data(ownTags(call)),
  'LocalCustoms/filterTags': (call) =>
    data(
      ownTags(call).filter(({ tagName, description, hscode }) =>
        holds(call.args.keyword, tagName, description, hscode),
      ),
    ),
  'LocalCustoms/newTag'({ args, user }) {
    // An empty name is refused while the argument is still being built, so nothing gets stored.
    return data(
      productTags.add({
        user_id: user.id,
        tagName: trimmed(args.tagName) || refuse('请填写标签名称'),
        description: trimmed(args.goodDesc),
        hscode: trimmed(args.hsCode),
        dest: trimmed(args.dest),
        original: trimmed(args.original),
        createTime: now(),
        exclude: !!args.exclude,
        excludeHS: trimmed(args.excludeHS),
        excludeGoods: trimmed(args.excludeGoodDesc),
        excludePurchase: trimmed(args.excludePurchase),
        excludeProvider: trimmed(args.excludeProvider),
      }),
    )
  },
  'LocalCustoms/deleteTag'(call) {
    productTags.remove(ownRecord(call, productTags, call.args.Id).id)
    return data(true)
  },

  'LocalCustomsExtra/getBlackList'(call) {
    const findCompany = companyMatcher(call)
    // The page is cut before companies are looked up, so the matching runs for its entries alone.
    // Fields from findCompany replace those of the same name in the entry.
    const items = blacklist.by('user_id', call.user.id).toReversed()
    return data(pageOf(items, call.args).list.map((item) => ({ ...item, ...findCompany({ name: item.content }) })))
  },
  'LocalCustomsExtra/appendToBlackList'({ args, user }) {
    const content = trimmed(args.companyName) || refuse('参数错误')
    // A name already listed, compared exactly after trimming, is not added again, and the answer
    // is the same.
    const listed = blacklist.by('user_id', user.id).some((item) => item.content === content)
    if (!listed) blacklist.add({ user_id: user.id, content, createTime: now(), remark: '' })
    return done()
  },
  'LocalCustomsExtra/deleteBlackList'(call) {
    blacklist.remove(ownRecord(call, blacklist, call.args.itemId).id)
    return done()
  },
})
