/*
 * Lists the tiles of the home screen and picks those that the user's rights allow. Each tile joins
 * a label and a right with the tab that it opens, and most also name the field of `QueueCounts`
 * that holds their number. The labels are the keys of `icons` too, so a renamed tile needs its key
 * there renamed as well.
 */
import { may, type Act, type TabEntry } from '@/foundation'
import { paymentStates, offerTypes, type OfferKind } from '@/foundation/util'
import type { QueueCounts } from './home.types'

interface Tile {
  label: string
  /**
   * Missing for tiles that only open a screen, such as 出运统计. The type ties the name to a field of
   * `QueueCounts`, so a misspelt one doesn't compile.
   */
  count?: keyof QueueCounts
  /** The right that a user needs to see the tile. */
  right: Act
  opens: TabEntry
  /** The tile counts orders or shipments with a problem. */
  trouble?: boolean
}

// untranslated: names of pictures.
export const icons: Record<string, string> = {
  待付款: '工作台-待付款',
  新收款: '工作台-新收款',
  异常订单: '工作台-异常订单',
  异常出运: '工作台-异常出运',
  出运统计: '工作台-出运数据统计',
  报价审核: '工作台-待审核报价',
  PI审核: '工作台-待审核PI',
  订单审核: '工作台-待审核订单',
  付款审核: '工作台-付款审核',
  采购审核: '工作台-待审核采购',
  销售目标: '工作台-销售目标管理',
}

/**
 * Quotations, PIs and orders are approved on one screen; only `type` in the query tells their tabs
 * apart.
 */
const approval = (type: OfferKind): TabEntry => ({ name: '报价订单审核', route: 'offerexamine', query: { type } })
// Labels of documents are stored in Chinese, also for English users.
const abnormal = '异常'

/**
 * The order here is the order of the result, because filtering keeps it.
 */
const tiles: Tile[] = [
  {
    label: '待付款',
    count: 'daifukuan',
    right: 'account',
    opens: { name: '付款申请', route: 'payapplylist', query: { payState: paymentStates.open } },
  },
  {
    label: '新收款',
    count: 'xinshoukuan',
    right: 'sell',
    opens: { name: '认领收款', route: 'lingkuanzhi', query: {} },
  },
  {
    label: '异常订单',
    count: 'yichangdingdan',
    right: 'sell',
    opens: {
      name: '订单列表',
      route: 'offer',
      query: { type: offerTypes.order, from: 'home', cmd: 'getlist', label: abnormal },
    },
    trouble: true,
  },
  {
    label: '异常出运',
    count: 'yichangchuyundan',
    right: 'sell',
    opens: { name: '出运列表', route: 'waybilllist', query: { from: 'common', cmd: 'getlist', sysLabel: abnormal } },
    trouble: true,
  },
  {
    label: '出运统计',
    right: 'sell',
    opens: { name: '出运统计', route: 'waybilldata', query: {} },
  },
  { label: '报价审核', count: 'daishenhebaojia', right: 'manageSales', opens: approval(offerTypes.quotation) },
  { label: 'PI审核', count: 'daishenhepi', right: 'manageSales', opens: approval(offerTypes.pi) },
  { label: '订单审核', count: 'daishenhedingdan', right: 'manageSales', opens: approval(offerTypes.order) },
  {
    label: '付款审核',
    count: 'daishenhefukuanshenqing',
    right: 'approvePayments',
    opens: { name: '付款审核', route: 'payapplyapprove', query: {} },
  },
  {
    label: '采购审核',
    count: 'daishenhecaigou',
    right: 'approvePurchases',
    opens: { name: '采购审核', route: 'purchaseapprove', query: {} },
  },
  {
    label: '销售目标',
    right: 'sell',
    opens: { name: '销售目标', route: 'saletarget' },
  },
]

/**
 * A function, not a constant, so that the rights are asked for at each call and not once when the
 * module is loaded.
 */
export const shownTiles = () => tiles.filter(({ right }) => may(right))
