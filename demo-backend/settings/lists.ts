import { actions, data } from '../actions'
import { banks, heads, hsCodes, orgCosts, payTypes, shippers, templateList } from '../flow/terms'
import { holds } from '../lists'
import { pageOf } from '../records'
import { trimmed } from '../texts'

/** The lists that forms of all areas offer; everybody may read them. */
actions({
  'config/getOrganizationHead': () => data(heads.rows),
  'config/getbanklist': () => data(banks.rows),
  'Orgshipper/getList': () => data(shippers.rows),
  'setting/getOrgCostList': () => data(orgCosts.rows),
  'setting/getPayTypeList': () => data(payTypes.rows),
  'payapply/getPayTypeList': () => data(payTypes.rows),
  'setting/getPiTemplateList': ({ args }) => data(templateList(Number(args.type) as 1 | 2 | 3)),

  /** One entry by its code (`hs`), or a page of search results. */
  'tool/gethscode'({ args }) {
    if (args.hs) return data(hsCodes.find(({ code }) => code === args.hs.trim()) ?? null)
    const found = hsCodes.filter(
      ({ code, name, lei, leima, zhang, zhangma, mu, muma }) =>
        (holds(args.keyword, name) || code.startsWith(trimmed(args.keyword))) &&
        holds(args.type, lei, leima, zhang, zhangma, mu, muma),
    )
    return data(pageOf(found, args))
  },
})
