/*
 * Turns a saved set of conditions into one line of text. The JSON is parsed first, then ids are
 * replaced by names from the lists the caller passes in, and at the end clauses without a value
 * drop out, so an unused condition needs no check of its own.
 */
import { t } from '@/foundation'
import type { Country, Level, Region, UserNode } from '@/foundation/kit'
import { Util } from '@/foundation/util'
import type { CompanyQuery, SearchCollect } from '../customers.types'

export type Lookups = {
  levels: Level[]
  regions: Region[]
  countries: Country[]
  people: UserNode[]
}

/** Describes a saved set of conditions in words. If a record was deleted, its id is shown. */
export function describe(set: SearchCollect, { levels, regions, countries, people }: Lookups): string {
  let query: Partial<CompanyQuery>
  try {
    query = JSON.parse(set.querys)
  } catch {
    return ''
  }
  // Both ids are compared as text, because saved ids may be strings while records have numbers.
  // With level 1 named "A" and no level 9, the ids [1, 9] become "A,9".
  const nameOf = <T extends { id: number }>(list: T[], id: unknown, field: keyof T) =>
    list.find((entry) => String(entry.id) === String(id))?.[field] ?? id
  const names = <T extends { id: number }>(ids: unknown[], list: T[], field: keyof T) =>
    ids.map((id) => nameOf(list, id, field)).join(',')
  const yes = (flag?: string) => flag === '1' && t('是')
  // Tree nodes of other types are left out, so that one with the same id can't lend its name to a
  // person.
  const users = Util.tree2List(people, 'children').filter(({ type }) => type === '人员')
  const { uids, jinzhan, scale, type, source } = query

  const clauses: [label: string, value: unknown][] = [
    [t('关键词'), query.keyword],
    [t('客户编码'), query.companyCode],
    [t('级别'), names(query.level ?? [], levels, 'name')],
    [t('排除') + t('级别'), yes(query.levelInvert)],
    [t('负责人'), uids && names(uids.split(','), users, 'name')],
    [t('进展'), jinzhan && t(jinzhan)],
    [t('规模'), scale && t(scale)],
    [t('类型'), type && t(type)],
    [t('最近联系'), query.recent_contact],
    [t('排除') + t('最近联系'), yes(query.recentContactInvert)],
    [t('来源'), source && source.map((name) => t(name)).join(',')],
    [t('来源详情'), query.source_detail],
    [t('区域'), query.area_id && nameOf(regions, query.area_id, 'cname')],
    [t('国家地区'), query.country_id && nameOf(countries, query.country_id, 'countryCname')],
    [t('排除') + t('国家地区'), yes(query.countryInvert)],
    [t('行业'), query.industry],
    [t('网址'), query.domain],
    [t('产品'), query.product],
  ]
  // Empty text, false and undefined all count as "not set" here.
  return clauses
    .filter(([, value]) => value)
    .map(([label, value]) => `${label}：${value}; `)
    .join('')
}
