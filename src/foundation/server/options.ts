import { shallowRef, watch, type ShallowRef } from 'vue'
import { useScreenTab } from '../app/tab'
import { isZh, t } from '../i18n'
import { roleCodes } from '../session/codes'
import { today } from '../util/today'
import { $mMessage } from '../util/toast'
import { $http } from './http'
import type { Answer } from './reply'
import { lastInvalidation } from './lastInvalidation'
import { withAbortSignal } from './send'

export interface Country {
  id: number
  /** ISO code. */
  code: string
  countryCname: string
  countryEname: string
  /** Hours from UTC today, summer time included. */
  timeZone: number | string
  /** The name that pickers show. */
  allName: string
}

/** An entry of the customer dictionaries. */
export interface DictionaryEntry {
  id: number
  /** 1 industry, 2 progress, 3 customer type, 4 source. */
  type: 1 | 2 | 3 | 4
  name: string
}

export interface Level {
  id: number
  name: string
  desc?: string
}

export interface Region {
  id: number
  cname: string
}

export type UserNode = {
  id: number
  name: string
  /** "人员" for a user, anything else for a department. */
  type: string
  /** 0: has left the company, but customers or documents are still his. */
  state?: 0 | 1
  children?: UserNode[]
}

type Fetch<Option> = () => Promise<Answer<Option[]>>

// Lists of options that several areas need. Those of a single area are in its `api.ts`.
let countries: Country[] = []
let countriesReadOn = ''
/** Reads the countries once a day, as summer time changes `timeZone`. Without an answer, the former list stays. */
export async function getCountries() {
  if (!countries.length || countriesReadOn !== today()) {
    const reply = await $http.getList<Country>('config/getCountrys').catch(() => undefined)
    if (reply?.data?.length) [countries, countriesReadOn] = [reply.data.map(withDisplayName), today()]
  }
  return { ok: true, data: countries }
}
export const getLevels = () => $http.getList<Level>('setting/getCompanyLevelSetList')
export const getCompanyDict = () => $http.getList<DictionaryEntry>('setting/getCompanyDict')
export const getCompanySources = () => $http.getList<DictionaryEntry>('setting/getCompanySource')
export const getCompanyScales = () => $http.getList<{ id: number; name: string }>('setting/getCompanyScaleList')
export const getRegions = () => $http.getList<Region>('setting/getAreaList')

export interface Colleague {
  id: number
  cname: string
}
/** All people of the organisation, also those who have left. */
export const getColleagues = () => $http.getList<Colleague>('user/getAllOrgUser')
/** Users who may be in charge of customers. */
export const getSalespeople = () => $http.getList<Colleague>(`user/getUsersbyRole?code=${roleCodes.sales}`)
/** Users with these roles. Some services send their names as `cname`, others as `name`. */
export async function getUsersWith(query: {
  /** `roleCodes`, joined by ",". */
  includeRoles: number | string
  /** 0, or missing: all. 1: only those whose figures the user sees. */
  isSub?: 0
}) {
  const reply = await $http.askList<Colleague & { name?: string }>('user/getUserList', query)
  return { ...reply, data: reply.data?.map(({ id, cname, name }) => ({ id, cname: cname ?? name })) }
}
export const getMerchandisers = () => $http.getList<Colleague>(`user/getUsersbyRole?code=${roleCodes.merchandiser}`)
export async function getUserTree() {
  const root = (await $http.get<UserNode>('user/getDepuserTree')).data
  return {
    ok: true,
    data: root ? (root.children?.length ? root.children : [root]).flatMap((node) => withoutEmptyDepartments(node)) : [],
  }
}

/** Removes departments without people: pickers would offer them as if they were persons. `offered` can exclude people, too. */
export function withoutEmptyDepartments(
  node: UserNode,
  offered: (person: UserNode) => boolean = () => true,
): UserNode[] {
  if (node.type === '人员') return offered(node) ? [node] : []
  const children = node.children?.flatMap((child) => withoutEmptyDepartments(child, offered))
  return children?.length ? [{ ...node, children }] : []
}

/** The id of each person with the name of his department. */
export const departmentNames = (nodes: readonly UserNode[], name = ''): [id: number, name: string][] =>
  nodes.flatMap((node) => (node.type === '人员' ? [[node.id, name]] : departmentNames(node.children ?? [], node.name)))

function withDisplayName(country: Country): Country {
  const { countryCname, countryEname } = country
  return { ...country, allName: isZh ? [countryCname, countryEname].filter(Boolean).join(' ~ ') : countryEname }
}

const running = new Map<unknown, Promise<unknown>>()

/** Reads a list. While a request of the same function is running, further calls get its answer. */
export function getOptions<Option>(fetch: Fetch<Option>): Promise<Option[]> {
  if (!running.has(fetch)) {
    // No signal: the request must not end with the screen that was the first to ask, as others may wait for it, too.
    const list = withAbortSignal(undefined, fetch).then(({ data }) => data ?? [])
    running.set(
      fetch,
      list.finally(() => running.delete(fetch)),
    )
  }
  return running.get(fetch) as Promise<Option[]>
}

/**
 * The options of a form or filter: `useOptions(getLevels)`. The list is empty until it has been read; if that fails, the user is
 * told. It is read again when the user returns to the tab and something was stored meanwhile: he may have added a missing option
 * in the settings.
 */
export function useOptions<Option>(fetch: Fetch<Option>): ShallowRef<Option[]> {
  const list = shallowRef<Option[]>([])
  let invalidationAtRead = lastInvalidation.value
  function read() {
    invalidationAtRead = lastInvalidation.value
    return getOptions(fetch).then((options) => (list.value = options))
  }
  read().catch(() => $mMessage('服务暂时无法连接，请稍后重试', 'error'))
  const { inFront } = useScreenTab()
  watch(
    inFront,
    (front) =>
      front && (lastInvalidation.value !== invalidationAtRead || !list.value.length) && void read().catch(() => {}),
  )
  return list
}

/** The translated name of a level, then its description. */
export const levelText = (level: Level) => [t(level.name), level.desc && t(level.desc)].filter(Boolean).join(' ')
