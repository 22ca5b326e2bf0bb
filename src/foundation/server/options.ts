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
  /** Hours from UTC, as clocks there show today: with summer time. */
  timeZone: number | string
  /** What pickers show. */
  allName: string
}

/** Entries of the customer dictionaries: 1 industry, 2 progress, 3 customer type, 4 source. */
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
  /** 0 for one who has left, but still holds something. */
  state?: 0 | 1
  children?: UserNode[]
}

type Fetch<Option> = () => Promise<Answer<Option[]>>

// Look-up lists that several areas need; an area's own ones are functions of its `api.ts`.
let countries: Country[] = []
let countriesReadOn = ''
/** Read once a day, as clocks change; without an answer the list stays as it was, or empty. */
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
/** All people of the organisation, those who have left included. */
export const getColleagues = () => $http.getList<Colleague>('user/getAllOrgUser')
/** Users who may be in charge of customers. */
export const getSalespeople = () => $http.getList<Colleague>(`user/getUsersbyRole?code=${roleCodes.sales}`)
/** Users with such roles; services say their names in one of two fields. */
export async function getUsersWith(query: { includeRoles: number | string; isSub?: 0 }) {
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

/** A department without anybody would be offered as if it were a person. */
export function withoutEmptyDepartments(
  node: UserNode,
  offered: (person: UserNode) => boolean = () => true,
): UserNode[] {
  if (node.type === '人员') return offered(node) ? [node] : []
  const children = node.children?.flatMap((below) => withoutEmptyDepartments(below, offered))
  return children?.length ? [{ ...node, children }] : []
}

/** Person → the name of his department. */
export const departmentNames = (nodes: readonly UserNode[], name = ''): [id: number, name: string][] =>
  nodes.flatMap((node) => (node.type === '人员' ? [[node.id, name]] : departmentNames(node.children ?? [], node.name)))

function withDisplayName(country: Country): Country {
  const { countryCname, countryEname } = country
  return { ...country, allName: isZh ? [countryCname, countryEname].filter(Boolean).join(' ~ ') : countryEname }
}

const running = new Map<unknown, Promise<unknown>>()

/** A list as it is now; all who ask while a request of the same function runs share it. */
export function getOptions<Option>(fetch: Fetch<Option>): Promise<Option[]> {
  if (!running.has(fetch)) {
    // Others may wait for it too when the screen that asks first is gone.
    const list = withAbortSignal(undefined, fetch).then(({ data }) => data ?? [])
    running.set(
      fetch,
      list.finally(() => running.delete(fetch)),
    )
  }
  return running.get(fetch) as Promise<Option[]>
}

/**
 * A list for a form or filter: `useOptions(getLevels)`. It is read again whenever a form is created, and empty until it
 * is there; the user hears when it is lost. It is read again when its tab comes forward after something was stored: whoever
 * missed an entry has just made it in the settings.
 */
export function useOptions<Option>(fetch: Fetch<Option>): ShallowRef<Option[]> {
  const list = shallowRef<Option[]>([])
  let known = lastInvalidation.value
  function read() {
    known = lastInvalidation.value
    return getOptions(fetch).then((options) => (list.value = options))
  }
  read().catch(() => $mMessage('服务暂时无法连接，请稍后重试', 'error'))
  const { inFront } = useScreenTab()
  watch(
    inFront,
    (front) => front && (lastInvalidation.value !== known || !list.value.length) && void read().catch(() => {}),
  )
  return list
}

/** As the levels are shown: the translated name, then the description. */
export const levelText = (level: Level) => [t(level.name), level.desc && t(level.desc)].filter(Boolean).join(' ')
