import { scryptSync } from 'node:crypto'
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
  /** What they brought there stays there: "yyyy-MM-dd" is the first day in the next one. */
  formerDepartments?: { depid: number; until: string }[]
  roles: number[]
  auths: number[]
  /** 1: may log in. */
  state: 0 | 1
  /** How many customers he may hold; empty: any number. */
  maxCompany: number | ''
  /** Merchandisers of a salesperson, ids joined by commas. */
  mers: string
  customsAuth: 0 | 1
  e_signature: string
  /** Of the official WeChat account, while it is linked. */
  openid?: string
  /** What matters most this week. */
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

/** The service names rights and roles; the client shows the names translated. */
export const rightNames: Record<number, string> = {
  116: '管理员',
  305: '销售',
  338: '删除跟进记录',
  339: '导出客户',
  340: '网站询盘分配',
  406: '跟单',
  501: '产品管理',
  502: '产品文件管理',
  504: '敏感数据',
  505: '查看采购价',
  506: '查看销售指导价',
  604: '财务',
  801: '采购',
  804: '供应商管理',
  806: '新增发货单',
  809: '质检管理',
  1001: '销售主管',
  1002: '销售经理',
  1003: '采购审核',
  1004: '付款初审',
  1005: '付款复审',
}

export const roleNames: Record<number, string> = {
  1: '主账号',
  2: '销售员',
  3: '跟单员',
  5: '单证员',
  7: '采购员',
  8: '普通员工',
  9: '影子账号',
  10: '质检员',
}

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
    roles: [8],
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

/** Also says in which form each key is kept. */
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
  const everyRight = Object.keys(rightNames).map(Number)
  const people: [email: string, cname: string, depid: number, roles: number[], auths: number[], color?: string][] = [
    ['admin', '沈嘉禾', 1, [1, 2], everyRight, '#3b6fb5'],
    ['manager', '陆文博', 2, [2], [1001, 1002, 305, 338, 339, 340, 506], '#2f8f83'],
    ['sales', '林晓彤', 3, [2, 8], [305, 506], '#c2703d'],
    ['sales2', '赵一鸣', 4, [2, 8], [305, 506]],
    ['merchandiser', '周雨桐', 5, [3, 5, 8], [406, 806], '#8a5aa8'],
    ['buyer', '吴建国', 6, [7, 8], [801, 804, 501, 502, 505]],
    ['inspector', '郑海峰', 7, [10, 8], [809]],
    ['finance', '钱慧敏', 8, [8], [604, 504, 1004], '#a8485a'],
    ['purchasing-manager', '韩立新', 6, [7, 8], [801, 804, 1003]],
    ['finance-manager', '罗静怡', 8, [8], [604, 504, 1004]],
    ['inspector2', '高建平', 7, [10, 8], [809]],
  ]
  const shortNames = 'SJH LWB LXT ZYM ZYT WJG ZHF QHM HLX LJY GJP'.split(' ')
  people.forEach(([name, cname, depid, roles, auths, color], index) => {
    const [email, ab] = [name + '@demo.example', shortNames[index]]
    const e_signature = color ? portrait(ab[0], color) : ''
    const phone = `1380000${String(index + 1).padStart(4, '0')}`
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
