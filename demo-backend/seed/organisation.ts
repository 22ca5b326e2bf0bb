import { scryptSync } from 'node:crypto'
import { rightCodes, roleCodes, type Right, type Role } from '../../src/foundation/session/codes'
import type { CustomerLevel } from '../../src/settings/customers/customers.api'
import type { Orgset } from '../../src/foundation/server/orgset'
import { storeFile } from '../files'
import { collection, type Row } from '../records'

export interface Department extends Row {
  name: string
  parent_id: number
  has_opensea: 0 | 1
}

export interface User extends Row {
  cname: string
  /** Short name in document numbers. */
  ab: string
  account: string
  email: string
  phone: string
  password: string
  organization_id: number
  depid: number
  /** Departments that keep the user's earlier results. `until`: the first day in the next department, "yyyy-MM-dd". */
  formerDepartments?: { depid: number; until: string }[]
  roles: number[]
  auths: number[]
  /** 1: may log in. */
  state: 0 | 1
  /** The last day on which the user got his reminders, "yyyy-MM-dd". */
  remindedOn?: string
  /** When the account was closed, "yyyy-MM-dd". */
  leftOn?: string
  /** From the day on which the account was closed until it was opened again. */
  absence?: { from: string; to: string }
  /** How many customers the user may have; empty: any number. */
  maxCompany: number | ''
  /** Merchandisers of a salesperson, ids joined by commas. */
  mers: string
  customsAuth: 0 | 1
  e_signature: string
  /** The user's id at the company's WeChat account, if he has linked it. */
  openid?: string
  /** What the user has written down as his focus of the week. */
  focus?: string
  createTime: string
  /** Personal settings, by key. */
  settings: Record<string, unknown>
}

export type CompanyLevel = CustomerLevel & Row

export const departments = collection<Department>('departments')
export const users = collection<User>('users')
export const orgsets = collection<Orgset & Row>('orgsets')
export const companyLevels = collection<CompanyLevel>('companyLevels')

export const orgset = (): Orgset => orgsets.rows[0]

export const demoPassword = 'demo1234'

export function hashPassword(password: string, salt: string) {
  return salt + ':' + scryptSync(password, salt, 32).toString('hex')
}

/** A round picture with the first letter of the person's family name. */
function portrait(letter: string, color: string) {
  const picture =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96">' +
    `<rect width="96" height="96" fill="${color}"/><text x="48" y="64" text-anchor="middle" font-size="44" ` +
    `font-family="sans-serif" fill="#fff">${letter}</text></svg>`
  return storeFile('portrait.svg', picture, `portrait-${color.slice(1)}.svg`)
}

export function buildUser(fields: Partial<User> & Pick<User, 'email' | 'cname'>): Omit<User, 'id'> {
  return {
    account: fields.email,
    ab: '',
    phone: '',
    password: '',
    organization_id: 1,
    depid: 1,
    roles: [roleCodes.staff],
    auths: [],
    state: 1,
    maxCompany: '',
    mers: '',
    customsAuth: 1,
    e_signature: '',
    createTime: '2024-03-01 09:00:00',
    settings: {},
    ...fields,
  }
}

/** The company's settings at the start. Their types are those in which the settings are stored. */
export const firstRules: Orgset = {
  companyLevelNoedit: 0,
  contactRequiredFields: '',
  offer1CustomCode: 'QT{年}{月}{日}{序号}',
  offer2CustomCode: 'PI{年}{月}{日}{序号}',
  offer3CustomCode: 'SO{年}{月}{日}{序号}',
  waybillCustomCode: 'CY{年}{月}{日}{序号}',
  waybillCustomCode2: '0',
  purchaseCustomCode: 'CG{年}{月}{日}{序号}',
  purchaseCustomCode2: 'no',
  offerAutoApprove: 0,
  orderAutoApprove: 0,
  autoReviewWhenEditOffer: false,
  orderValidday: 30,
  orderMoneyLimit: 50000,
  offerExemptionLimit: 5000,
  offerNoneedFreight: 0,
  piNoneedFreight: 0,
  orderNoneedFreight: 0,
  commendPricePlace: 2,
  enableCustomerCredit: true,
  checkPayment: 0,
  basicCurrency: 'CNY',
  benchmarkRate: '现汇买入价',
  reveiveTarget: 'oaw',
  orderReveiveOverdue: 15,
  paymentRemindDay: 7,
  inspectorManager: false,
  menuhide: 0,
  domain: 'velmora-trade.example',
  productGroupDepControl: 0,
  devletterMaxSend: 10,
}

export function seedOrganisation() {
  const tree = [
    ['沃岚德进出口', 0, 1],
    ['销售部', 1, 1],
    ['欧美组', 2, 0],
    ['亚非组', 2, 0],
    ['跟单部', 1, 0],
    ['采购部', 1, 0],
    ['质检部', 1, 0],
    ['财务部', 1, 0],
  ] as const
  for (const [name, parent_id, has_opensea] of tree) departments.add({ name, parent_id, has_opensea })

  const password = hashPassword(demoPassword, 'demo')
  const everyRight = Object.keys(rightCodes) as Right[]
  const buying: Right[] = ['buy', 'manageSuppliers', 'manageProducts', 'manageProductFiles', 'seeCosts']
  const people: [email: string, cname: string, depid: number, roles: Role[], rights: Right[], color?: string][] = [
    ['admin', '沈嘉禾', 1, ['mainAccount', 'sales'], everyRight, '#3b6fb5'],
    [
      'manager',
      '陆文博',
      2,
      ['sales'],
      ['superviseSales', 'headSales', 'sell', 'changeFollowUps', 'exportCustomers', 'allotInquiries', 'seeGuidePrices'],
      '#2f8f83',
    ],
    ['sales', '林晓彤', 3, ['sales', 'staff'], ['sell', 'seeGuidePrices'], '#c2703d'],
    ['sales2', '赵一鸣', 4, ['sales', 'staff'], ['sell', 'seeGuidePrices']],
    ['merchandiser', '周雨桐', 5, ['merchandiser', 'documents', 'staff'], ['followOrders', 'addDispatches'], '#8a5aa8'],
    ['buyer', '吴建国', 6, ['buyer', 'staff'], buying],
    ['inspector', '郑海峰', 7, ['inspector', 'staff'], ['manageQuality']],
    ['finance', '钱慧敏', 8, ['staff'], ['account', 'seeProfits', 'preapprovePayments'], '#a8485a'],
    ['purchasing-manager', '韩立新', 6, ['buyer', 'staff'], [...buying, 'approvePurchases']],
    ['finance-manager', '罗静怡', 8, ['staff'], ['account', 'seeProfits', 'preapprovePayments']],
    ['inspector2', '高建平', 7, ['inspector', 'staff'], ['manageQuality']],
  ]
  const shortNames = 'SJH LWB LXT ZYM ZYT WJG ZHF QHM HLX LJY GJP'.split(' ')
  people.forEach(([name, cname, depid, roleNames, rights, color], index) => {
    const [email, ab] = [name + '@demo.example', shortNames[index]]
    const e_signature = color ? portrait(ab[0], color) : ''
    const phone = `1380000${String(index + 1).padStart(4, '0')}`
    const [roles, auths] = [roleNames.map((role) => roleCodes[role]), rights.map((right) => rightCodes[right])]
    users.add(buildUser({ email, ab, cname, depid, roles, auths, phone, password, e_signature }))
  })
  users.save({ id: 3, mers: '5', openid: 'demo-3', focus: '跟进广交会客户的样品反馈' })
  users.save({ id: 4, mers: '5' })

  orgsets.add(firstRules)

  const levels: [name: string, desc: string, contact2Remind: number | '', uac: number | ''][] = [
    ['A', '重点客户，年成交50万美元以上', 14, ''],
    ['B', '稳定返单客户', 30, 180],
    ['C', '有成交的小客户', 60, 120],
    ['D', '意向客户', '', ''],
  ]
  for (const [name, desc, contact2Remind, uac] of levels) {
    companyLevels.add({ name, desc, maxAdd: '', contact2Remind, oao: '', oac: '', uao: '', uac })
  }
}
