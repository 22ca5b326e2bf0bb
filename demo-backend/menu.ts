import { actions, data, done } from './actions'
import { collection, type Row } from './records'
import { orgset, type User } from './seed/organisation'

type Entry = [route: string, name: string, rights?: number[], query?: object]

const admin = 116
const sales = 305
const merchandiser = 406
const products = 501
const sensitive = 504
const finance = 604
const purchasing = 801
const suppliers = 804
const dispatch = 806
const quality = 809
/** A role: its number is none of the rights'. */
const inspector = 10
const leaders = [1001, 1002]

const selling = [sales, ...leaders]
const trading = [...selling, merchandiser]
const supplying = [purchasing, suppliers]
const keeping = [products, merchandiser, dispatch, purchasing]
const reading = [...leaders, finance, admin]

/** The twelve groups by code, with the rights and roles of which one opens an entry; without any, everybody sees it. */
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
      ['purchaseapprove', '采购审核', [1003]],
      ['payapplyapprove', '付款审核', [1004, 1005]],
      ['saletarget', '销售目标', [...leaders, admin]],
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
      ['offer', '报价列表', trading, { type: 1 }],
      ['pi', 'PI列表', trading, { type: 2 }],
      ['offeradd', '新增报价', selling, { type: 1 }],
      ['offeradd', '新增PI', selling, { type: 2 }],
      ['inquirylist', '内部询价', [...selling, purchasing]],
      ['inquiryadd', '新增询价', selling],
    ],
  ],
  [
    '订单',
    6,
    [
      ['order', '订单列表', [...trading, finance], { type: 3 }],
      ['offeradd', '新增订单', selling, { type: 3 }],
      ['waybilllist', '出运单列表', [...trading, finance]],
      ['waybilladd', '新增出运单', trading],
      ['dispatchlist', '发货单列表', [merchandiser, dispatch, purchasing]],
      ['dispatchadd', '新增发货单', [dispatch]],
      ['returngoodsproductlist', '退货明细', [merchandiser, dispatch, purchasing]],
      ['freight', '运费管理', [merchandiser]],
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
      ['productsetting', '产品设置', [products, admin]],
    ],
  ],
  [
    '财务',
    8,
    [
      ['waitreceivelist', '收款列表', [finance, sales]],
      ['addreceipts', '新增收款', [finance]],
      ['addreceipts', '新增退款', [finance], { type: 'refund' }],
      ['lingkuanzhi', '领款', [sales]],
      ['orderprereceive', '订单预收', [finance, ...selling]],
      ['payapplylist', '付款申请列表'],
      ['payapplyadd', '新增付款申请'],
      ['invoicelist', '采购发票', [finance, purchasing], { type: 'cg' }],
      ['invoicelist', '费用发票', [finance, purchasing], { type: 'fy' }],
      ['invoicenoticeproductlist', '开票通知明细', [finance, purchasing]],
      ['invoiceadd', '新增发票', [finance, purchasing]],
      ['rebatetaxlist', '退税管理', [finance]],
      ['commissionCalculation', '提成核算', [finance]],
    ],
  ],
  [
    '设置',
    9,
    [
      ['setting', '系统设置', [admin]],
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
      ['waitbuyproduct', '新增采购单', [purchasing]],
      ['purchaselist', '采购单列表', [purchasing, finance]],
      ['purchaseproductlist', '采购产品明细', [purchasing, merchandiser]],
      ['qualitycheck', '质检管理', [quality, inspector, purchasing]],
      ['supplierindex', '供应商管理', supplying],
    ],
  ],
  [
    '数据',
    12,
    [
      ['xiaoshoushujutongji', '销售统计', [...selling, finance]],
      ['customercount', '客户统计', selling],
      ['emaildata', '邮件统计', selling],
      ['productdata', '产品统计', [...selling, products, finance]],
      ['waybilldata', '出运统计', [...selling, finance]],
      ['purchasedata', '采购统计', [purchasing, finance]],
      ['payapplydata', '付款统计', [finance]],
      ['payandreceive', '收付款统计', [finance]],
      ['accountingdata', '核算统计', [sensitive]],
      ['viewablechart', '可视化报表', reading],
    ],
  ],
]

let id = 0
export const menu = groups.map(([name, code, entries]) => ({
  id: ++id,
  code,
  name,
  entries: entries.map(([route, title, rights, query]) => ({
    // A screen may have several entries, one for each kind of record.
    code: route + (query ? Object.values(query).join('') : ''),
    rights,
    item: { id: ++id, name: title, route, query: query ? JSON.stringify(query) : '' },
  })),
}))

/** Entries that the organisation has taken out of its menu. */
const hidden = collection<Row & { code: string }>('hiddenMenuEntries')
const isShown = (entry: { code: string }) => !hidden.find(({ code }) => code === entry.code)

export function menuFor({ auths, roles }: Pick<User, 'auths' | 'roles'>) {
  const withoutSettings = !!orgset()?.menuhide && !roles.includes(1)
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
    need(116)
    return data(
      menu.map(({ id, code, name, entries }) => {
        const child = entries.map((entry) => ({ ...entry.item, code: entry.code, show: isShown(entry) }))
        return { id, code, name, child }
      }),
    )
  },

  'setting/updateMenuShow'({ args, need }) {
    need(116)
    hidden.remove(hidden.filter(({ code }) => code === args.code).map((row) => row.id))
    if (args.state === 'hide') hidden.add({ code: String(args.code) })
    return done()
  },
})
