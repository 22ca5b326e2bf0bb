import { shallowRef, type ShallowRef } from 'vue'
import { isZh, t } from '../i18n'
import { $http } from './http'

export interface Country {
  id: number
  /** ISO code. */
  code: string
  countryCname: string
  countryEname: string
  /** Hours from UTC. */
  timeZone: number | string
  /** What pickers show. */
  allName: string
}

/** Entries of the customer dictionaries: 1 industry, 2 progress, 3 customer type, 4 source. */
export interface DictionaryEntry {
  id: number
  type: 1 | 2 | 3 | 4
  name: string
}

export interface Level {
  id: number
  name: string
  desc?: string
}

export type UserNode = {
  id: number
  name: string
  /** "人员" for a user, anything else for a department. */
  type: string
  children?: UserNode[]
}

/** The look-up lists that screens share. */
export interface OptionKinds {
  countries: Country[]
  levels: Level[]
  companyDict: DictionaryEntry[]
  sources: DictionaryEntry[]
  scales: { id: number; name: string }[]
  regions: { id: number; cname: string }[]
  labels: { id: number; name: string; color: string }[]
  users: { id: number; cname: string; roles?: number[] }[]
  userTree: UserNode[]
  /** Users who may be in charge of customers. */
  salespeople: { id: number; cname: string }[]
  /** Of all customers' contacts. */
  contactEmails: string[]
}

const readers: { [Kind in keyof OptionKinds]: () => Promise<OptionKinds[Kind]> } = {
  countries: () =>
    read<Country[]>('config/getCountrys').then(
      (list) => list.map(withDisplayName),
      () => [],
    ),
  levels: () => read('setting/getCompanyLevelSetList'),
  companyDict: () => read('setting/getCompanyDict'),
  sources: () => read('setting/getCompanySource'),
  scales: () => read('setting/getCompanyScaleList'),
  regions: () => read('setting/getAreaList'),
  labels: () => read('CompanyLabel/gets'),
  contactEmails: () => read('company/getAllContactEmails'),
  users: async () => (await $http.post<OptionKinds['users']>('user/getUserList')).data ?? [],
  salespeople: () => read('user/getUsersbyRole?code=2'),
  async userTree() {
    const root = (await $http.get<UserNode>('user/getDepuserTree')).data
    return root ? (root.children ?? [root]) : []
  },
}

async function read<T extends unknown[]>(path: string): Promise<T> {
  return (await $http.get<T>(path)).data ?? ([] as unknown as T)
}

function withDisplayName(country: Country): Country {
  const { countryCname, countryEname } = country
  return { ...country, allName: isZh ? `${countryCname} ~ ${countryEname}` : countryEname }
}

const running = new Map<string, Promise<unknown>>()
let countries: Country[] | undefined

/** A list as it is now; all who ask while a request runs share it. Only the countries last for the page. */
export async function getOptions<Kind extends keyof OptionKinds>(kind: Kind): Promise<OptionKinds[Kind]> {
  if (kind === 'countries' && countries?.length) return countries as OptionKinds[Kind]
  if (!running.has(kind)) {
    const request = readers[kind]()
    running.set(kind, request)
    request.then(
      (list) => {
        running.delete(kind)
        if (kind === 'countries') countries = list as Country[]
      },
      () => running.delete(kind),
    )
  }
  return running.get(kind) as Promise<OptionKinds[Kind]>
}

/** A list for a form or filter, read again whenever one is created; empty until it is there, or when it can't be had. */
export function useOptions<Kind extends keyof OptionKinds>(kind: Kind): ShallowRef<OptionKinds[Kind]> {
  const list = shallowRef([] as unknown as OptionKinds[Kind]) as ShallowRef<OptionKinds[Kind]>
  getOptions(kind).then(
    (options) => (list.value = options),
    () => {},
  )
  return list
}

/** As the levels are shown: the translated name, then the description. */
export const levelText = (level: Level) => [t(level.name), level.desc && t(level.desc)].filter(Boolean).join(' ')
