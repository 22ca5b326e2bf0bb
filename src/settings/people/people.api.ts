import { $http } from '@/foundation'

export interface Department {
  id: number
  name: string
  parent_id: number
  child?: Department[] | null
  /** 1: it has a public pool of its own. */
  has_opensea: 0 | 1
}

export interface Person {
  userid: number
  cname: string
  /** Also the name for logging in. */
  phone: string
  email: string
  depid: number
  depName: string
  roles: { roleCode: number; name: string }[]
  auths: { authCode: number; name: string }[]
  /** 1: may log in. */
  state: 0 | 1
  /** Merchandisers of a salesperson, ids joined by commas. */
  mers?: string | null
  /** 1: may use the customs data. */
  customsAuth: 0 | 1
}

/** The fields that the forms for new and known people have in common. */
interface PersonFields {
  cname: string
  phone: string
  depid?: number
  mers: number[]
  customsAuth?: 0 | 1
}
export interface NewPerson extends PersonFields {
  password: string
  roles: number[]
  auths: number[]
}
export interface ChangedPerson extends PersonFields {
  id: number
  email: string
}

/** The roles and rights that can be given to people. */
export interface Configurable {
  roles: { code: number; name: string }[]
  auths: { code: number; name: string }[]
}
export type Kind = keyof Configurable

export const getDepartments = () => $http.getList<Department>('setting/getDepartmentTree')
export const addDepartment = (parent_id: number, name: string) =>
  $http.post<Department>('department/addDep', { parent_id, name })
export const renameDepartment = (id: number, name: string) => $http.post('department/editName', { id, name })
export const deleteDepartment = (id: number) => $http.do(`department/delDep?id=${id}`)
export const openPool = (id: number) => $http.post('config/depOpensea', { id })
export const closePool = (id: number) => $http.post('config/depClosesea', { id })

/**
 * The people of the department and of all below it. For a person without roles or rights, the service may leave out the
 * list.
 */
export async function getPeople(departmentId: number) {
  const reply = await $http.getList<Person>(`setting/getUsersManagementInfoByid?id=${departmentId}`)
  for (const person of reply.data ?? []) {
    person.roles ??= []
    person.auths ??= []
  }
  return reply
}
/** Stores a new user with his roles and rights. */
export const addPerson = (person: NewPerson) => $http.post('setting/addUser2', person)
/** Stores a changed user. Changes of his roles and rights are calls of their own. */
export const savePerson = (person: ChangedPerson) => $http.post('setting/editUser', person)
/** Closes a user's account, or opens it again. */
export const setEnabled = (userid: number, state: 0 | 1) => $http.post('setting/updateUserState', { userid, state })
export const setPassword = (userid: number, pwd: string) => $http.post('setting/editUserPwd', { userid, pwd })

export const getConfigurable = () => $http.get<Configurable>('setting/getConfigurableAuth')
/** A user's roles and rights, by their codes. */
export const getCodes = (userid: number) => $http.get<Record<Kind, number[]>>(`setting/getUserAuths?id=${userid}`)
const grants = { roles: 'setting/updateUserRole2', auths: 'setting/updateUserAuth2' } as const
/** Gives a user a role or right, or takes it away. */
export const grant = (kind: Kind, userid: number, code: number, isadd: boolean) =>
  $http.post(grants[kind], { userid, isadd, code })

/** Two parts of the place, and the time as the service writes it. */
export interface LoginEntry {
  addr: string
  addr2: string
  createTime: string
}
export const getLoginLog = (userid: number) => $http.askList<LoginEntry>('user/getLoginLog', { userid })
