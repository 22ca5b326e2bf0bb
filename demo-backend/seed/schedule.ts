/*
 * Fills the schedule, the reminder plans and the notices with dates around today. Each part turns
 * a list or a few literals into rows, with day counts converted by `dateAgo` and `daysAgo`. What
 * is already due is marked as reminded when it is added. Users must be seeded before, since plans
 * are added for every row in their table.
 */
import dayjs from 'dayjs'
import { storeFile } from '../files'
import { dateAgo, daysAgo, today } from '../time'
import { noticeFiles, notices } from '../workbench/notices'
import { emptyPlan, lastDue, plans } from '../workbench/plans'
import { schedule } from '../workbench/schedule'
import { users } from './organisation'

/** Entries of the schedule. `from` and `to` are days from today; `subs` also take part. */
const items: [user: number, title: string, from: number, to: number, state: 0 | 1 | 2 | 3, subs?: number[]][] = [
  [2, '展会布展与接待', -12, -8, 2, [3, 4]],
  [2, '月度销售会议', -3, -3, 2, [1, 3, 4, 5]],
  [2, '拜访宁波工厂，确认大货进度', 2, 3, 1, [6]],
  [2, '德国客户来访，陪同验厂', 8, 10, 1, [3]],
  [3, '寄送样品给新客户', -6, -6, 2],
  [3, '跟进遮阳伞报价', -1, -1, 3],
  [3, '整理展会名片', 0, 1, 1],
  [3, '视频会议：春季新品', 5, 5, 0],
  [4, '中东客户线上选品', 1, 1, 1],
  [6, '供应商年度评审', 4, 6, 1],
  [1, '季度经营分析会', 6, 6, 1, [2, 8]],
  [1, '续签仓库合同', -2, 0, 1],
]

function addSchedule() {
  for (const [userId, title, from, to, state, subs = []] of items) {
    // The list counts forward and `dateAgo` counts back, hence the minus: -12 becomes twelve days
    // ago, 8 becomes eight days ahead.
    const [startDate, endDate] = [dateAgo(-from), dateAgo(-to)]
    // An entry that starts today or earlier counts as reminded for its owner and all who take
    // part. One that starts on a later day begins with an empty list, so its reminders are still
    // open.
    const reminded = from > 0 ? [] : [userId, ...subs]
    schedule.add({ userId, title, startDate, endDate, state, subs, isRemind: 1, reminded })
  }
}

/** Adds a plan. Reminders that are due already count as sent, or a new client would begin with many of them. */
function addPlan(userId: number, plan: Partial<typeof emptyPlan>) {
  // `userId` comes after both spreads, so neither can replace it. `lastDue` gets the same merged
  // plan, because the cycle and the days in advance may come from either part.
  plans.add({
    ...emptyPlan,
    ...plan,
    userId,
    createTime: dayjs(daysAgo(60)).unix(),
    reminded: lastDue({ ...emptyPlan, ...plan }, today()),
  })
}

function addPlans() {
  // Nine days from now, but a year earlier: the next anniversary for the yearly plan is always
  // close, whenever the data is seeded.
  const lastYear = dayjs(dateAgo(-9)).subtract(1, 'year').format('YYYY-MM-DD')
  for (const { id } of users.rows) {
    addPlan(id, { name: '月底对账', title: '核对本月收款和开票', remindDate: '2024-01-31', remindCycle: '每月' })
    addPlan(id, {
      name: '客户生日',
      title: '给老客户的采购经理寄贺卡',
      remindDate: lastYear,
      remindCycle: '每年',
      advanceDay: 3,
    })
    addPlan(id, {
      name: '展位预订',
      title: '确认秋季展会的展位和搭建商',
      remindDate: dateAgo(-20),
      remindCycle: '一次',
      advanceDay: 5,
    })
  }
}

const news: [user: number, days: number, title: string, content: string, file?: [name: string, text: string]][] = [
  [
    1,
    75,
    '新版报价模板启用',
    '各位同事：\n\n即日起报价统一使用新版模板，旧模板保留到月底。\n付款条款请从列表中选择，不要手工填写。',
    ['报价填写说明.txt', '1. 选择公司抬头\n2. 选择付款条款\n3. 核对有效期'],
  ],
  [1, 52, '关于出差报销的调整', '出差结束后7个工作日内提交报销，逾期需部门主管说明原因。'],
  [8, 38, '本月结汇安排', '每周二、周四下午统一结汇，急需结汇的款项请提前一天告知财务部。'],
  [5, 21, '海运订舱提醒', '节前舱位紧张，请至少提前三周提交订舱资料。\n\n需要拼箱的货物请先与跟单部确认体积。'],
  [1, 12, '办公室网络维护', '周六 09:00 至 12:00 办公室网络维护，期间无法访问内部系统，请提前安排工作。'],
  [
    2,
    5,
    '春季新品培训',
    '周三下午两点在三楼会议室讲解春季新品，销售部全体参加，其他部门自愿。\n\n资料见附件。',
    ['新品清单.txt', '太阳能灯\n遮阳伞\n折叠椅'],
  ],
  [1, 2, '放假安排', '放假期间请设置邮件自动回复，并把紧急订单交给值班同事。'],
]

function addNotices() {
  for (const [userId, days, title, content, file] of news) {
    const { id: noticeId } = notices.add({ userId, title, content, gmt_create: daysAgo(days, '10:15') })
    // A notice without an attachment gets no row in `noticeFiles`.
    if (!file) continue
    const [name, text] = file
    // The stored name contains the notice's id, so attachments with the same title stay apart,
    // while `name` keeps the title to show.
    noticeFiles.add({
      noticeId,
      name,
      url: storeFile(name, text, `notice-${noticeId}.txt`),
      size: Buffer.byteLength(text),
    })
  }
}

export function seedSchedule() {
  addSchedule()
  addPlans()
  addNotices()
}
