import { rightCodes, roleCodes, type Right, type Role } from '../src/foundation/session/codes'
import { offerTypes } from '../src/foundation/util/stateCodes'
import { actions, data, done } from './actions'
import { collection, type Row } from './records'
import { orgset, type User } from './seed/organisation'

/** A right or a role. */
type Opener = Right | Role
type Entry = [route: string, name: string, openers?: Opener[], query?: object]

const codes = { ...rightCodes, ...roleCodes }

const leaders: Opener[] = ['superviseSales', 'headSales']

const selling: Opener[] = ['sell', ...leaders]
const trading: Opener[] = [...selling, 'followOrders']
const supplying: Opener[] = ['buy', 'manageSuppliers']
const keeping: Opener[] = ['manageProducts', 'followOrders', 'addDispatches', 'buy']
const reading: Opener[] = [...leaders, 'account', 'administer']

/** The twelve groups by code. An entry is shown to users with one of its rights or roles; without any, to everybody. */
const groups: [name: string, code: number, entries: Entry[]][] = [
  [
    '首页',
    1,
    [
      ['home', '工作台'],
      ['messagecenter2', '消息中心'],
      ['schedule', '日程'],
      ['remindplan', '提醒计划'],
      ['notice', '通知公告'],
    ],
  ],
  [
    '管理',
    2,
    [
      ['offerexamine', '报价订单审核', leaders],
      ['purchaseapprove', '采购审核', ['approvePurchases']],
      ['payapplyapprove', '付款审核', ['preapprovePayments', 'reapprovePayments']],
      ['saletarget', '销售目标', [...leaders, 'administer']],
      ['project', '项目管理'],
    ],
  ],
  [
    '客户管理',
    3,
    [
      ['customerlist', '联系客户', trading],
      ['customeropensea', '公海客户', selling],
      ['customerunfamiliar', '陌生客户', selling],
      ['customerfindingduplicate', '客户查重', selling],
      ['addresslist', '地址列表', trading],
      ['whatsapp', 'WhatsApp', selling],
      ['fbmessage', 'Facebook', selling],
    ],
  ],
  [
    '客户开发',
    4,
    [
      ['developmentlettersupper', '开发信', selling],
      ['devemaildata', '开发信数据', selling],
      ['customerscene', '客户联系人挖掘', selling],
      ['domainsearchlist', '联系人挖掘记录', selling],
      ['productnamesearch', '产品搜', selling],
      ['quarnSearch', '行业搜', selling],
      ['bingMap', '地图搜客户', selling],
      ['customsdata', '海关数据', selling],
      ['customsStatistic', '海关统计', selling],
      ['websitemsg', '网站留言', selling],
      ['aliinquiry', '平台询盘', selling],
      ['exhibitiondata', '展会采购商', selling],
      ['autotask', '自动任务', selling],
    ],
  ],
  [
    '报价PI',
    5,
    [
      ['offer', '报价列表', trading, { type: offerTypes.quotation }],
      ['pi', 'PI列表', trading, { type: offerTypes.pi }],
      ['offeradd', '新增报价', selling, { type: offerTypes.quotation }],
      ['offeradd', '新增PI', selling, { type: offerTypes.pi }],
      ['inquirylist', '内部询价', [...selling, 'buy']],
      ['inquiryadd', '新增询价', selling],
    ],
  ],
  [
    '订单',
    6,
    [
      ['order', '订单列表', [...trading, 'account'], { type: offerTypes.order }],
      ['offeradd', '新增订单', selling, { type: offerTypes.order }],
      ['waybilllist', '出运单列表', [...trading, 'account']],
      ['waybilladd', '新增出运单', trading],
      ['dispatchlist', '发货单列表', ['followOrders', 'addDispatches', 'buy']],
      ['dispatchadd', '新增发货单', ['addDispatches']],
      ['returngoodsproductlist', '退货明细', ['followOrders', 'addDispatches', 'buy']],
      ['freight', '运费管理', ['followOrders']],
    ],
  ],
  [
    '产品管理',
    7,
    [
      ['productlist', '产品列表'],
      ['productstock', '产品库存', keeping],
      ['inoutlist', '出入库记录', keeping],
      ['inoutwarehouse', '产品入库', keeping],
      ['productsetting', '产品设置', ['manageProducts', 'administer']],
    ],
  ],
  [
    '财务',
    8,
    [
      ['waitreceivelist', '收款列表', ['account', 'sell']],
      ['addreceipts', '新增收款', ['account']],
      ['addreceipts', '新增退款', ['account'], { type: 'refund' }],
      ['lingkuanzhi', '领款', ['sell']],
      ['orderprereceive', '订单预收', ['account', ...selling]],
      ['payapplylist', '付款申请列表'],
      ['payapplyadd', '新增付款申请'],
      ['invoicelist', '采购发票', ['account', 'buy'], { type: 'cg' }],
      ['invoicelist', '费用发票', ['account', 'buy'], { type: 'fy' }],
      ['invoicenoticeproductlist', '开票通知明细', ['account', 'buy']],
      ['invoiceadd', '新增发票', ['account', 'buy']],
      ['rebatetaxlist', '退税管理', ['account']],
      ['commissionCalculation', '提成核算', ['account']],
    ],
  ],
  [
    '设置',
    9,
    [
      ['setting', '系统设置', ['administer']],
      ['userinfoset', '个人设置'],
      ['tool', '外贸工具箱'],
      ['hscode', 'HS编码查询'],
      ['customerserver', '服务中心'],
    ],
  ],
  [
    '邮件',
    10,
    [
      ['email', '邮箱'],
      ['writeemail', '写邮件'],
      ['delaysendmail', '延时邮件'],
      ['bigfilelist', '超大附件'],
      ['emailsignset', '邮件签名'],
    ],
  ],
  [
    '供应链',
    11,
    [
      ['waitbuyproduct', '新增采购单', ['buy']],
      ['purchaselist', '采购单列表', ['buy', 'account']],
      ['purchaseproductlist', '采购产品明细', ['buy', 'followOrders']],
      ['qualitycheck', '质检管理', ['manageQuality', 'inspector', 'buy']],
      ['supplierindex', '供应商管理', supplying],
    ],
  ],
  [
    '数据',
    12,
    [
      ['xiaoshoushujutongji', '销售统计', [...selling, 'account']],
      ['customercount', '客户统计', selling],
      ['emaildata', '邮件统计', selling],
      ['productdata', '产品统计', [...selling, 'manageProducts', 'account']],
      ['waybilldata', '出运统计', [...selling, 'account']],
      ['purchasedata', '采购统计', ['buy', 'account']],
      ['payapplydata', '付款统计', ['account']],
      ['payandreceive', '收付款统计', ['account']],
      ['accountingdata', '核算统计', ['seeProfits']],
      ['viewablechart', '可视化报表', reading],
    ],
  ],
]

let id = 0
export const menu = groups.map(([name, code, entries]) => ({
  id: ++id,
  code,
  name,
  entries: entries.map(([route, title, openers, query]) => ({
    // A screen may have several entries, one for each kind of record.
    code: route + (query ? Object.values(query).join('') : ''),
    rights: openers?.map((opener) => codes[opener]),
    item: { id: ++id, name: title, route, query: query ? JSON.stringify(query) : '' },
  })),
}))

/** Entries that the organisation has taken out of its menu. */
const hidden = collection<Row & { code: string }>('hiddenMenuEntries')
const isShown = (entry: { code: string }) => !hidden.find(({ code }) => code === entry.code)

export function menuFor({ auths, roles }: Pick<User, 'auths' | 'roles'>) {
  const withoutSettings = !!orgset()?.menuhide && !roles.includes(roleCodes.mainAccount)
  return menu
    .map(({ id, code, name, entries }) => {
      const allowed = entries.filter(
        ({ rights }) => !rights || rights.some((right) => [...auths, ...roles].includes(right)),
      )
      const shown = allowed.filter((entry) => isShown(entry) && !(withoutSettings && entry.code === 'setting'))
      return { id, code, name, child: shown.map(({ item }) => item) }
    })
    .filter(({ child }) => child.length)
}

actions({
  'setting/getMenu': ({ user }) => data(menuFor(user)),

  'setting/getAllOrgMenu'({ need }) {
    need('administer')
    return data(
      menu.map(({ id, code, name, entries }) => {
        const child = entries.map((entry) => ({ ...entry.item, code: entry.code, show: isShown(entry) }))
        return { id, code, name, child }
      }),
    )
  },

  'setting/updateMenuShow'({ args, need }) {
    need('administer')
    hidden.remove(hidden.filter(({ code }) => code === args.code).map((row) => row.id))
    if (args.state === 'hide') hidden.add({ code: String(args.code) })
    return done()
  },
})
