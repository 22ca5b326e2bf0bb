/*
 * Describes all settings as one tree of plain data: groups hold further nodes, and leaves hold
 * what is needed to open an editor. Nothing is loaded while the tree is built, because each leaf
 * has a function that imports its editor when called. Leaves that share an editor differ by the
 * props given along with it. A new setting therefore needs an entry here and a component with a
 * default export.
 */
import type { Component } from 'vue'
import { templateTypes } from '@/foundation/util'

/** A group of settings, or one of them: then it has a description and an editor in a dialog. */
export interface SettingsNode {
  /** Chinese source texts. */
  name: string
  /**
   * Groups have none. In the tree below, the nodes with a description are the same ones that have
   * `width` and `load`.
   */
  description?: string
  /** The width of the dialog, in pixels. */
  width?: number
  /** The editor fills the dialog and is built anew whenever it opens; a leaf without one can't be clicked yet. */
  load?: () => Promise<{ default: Component }>
  /** The editor's props, where several leaves share one. */
  props?: object
  /**
   * Set on groups. In the tree below no node has both this and `load`, so a node either opens
   * further nodes or an editor.
   */
  children?: SettingsNode[]
}

/**
 * The root is itself a group, so the same code can walk it and the groups beneath it. The order of
 * the arrays is the order in which such a walk meets the nodes.
 */
export const settingsTree: SettingsNode = {
  name: '设置',
  children: [
    {
      name: '客户',
      children: [
        { name: '客户级别', description: '客户级别', width: 1400, load: () => import('../customers/LevelList.vue') },
        {
          name: '邮箱后缀',
          description: '相同后缀的邮箱会被看作为公共邮箱，对邮箱全部查重',
          width: 1100,
          // The path stays a literal inside `import()`: bundlers need it to find the module and
          // split it off. It is relative to this file, so moving either file means changing it.
          load: () => import('../customers/EmailSuffixes.vue'),
        },
        {
          name: '保有量上限',
          description: '设置销售拥有的客户最大数量，有利于提高客户利用率',
          width: 800,
          load: () => import('../customers/HoldingLimits.vue'),
        },
        {
          name: '公海设置',
          description: '可设置公海客户的显示信息',
          width: 800,
          load: () => import('../customers/PoolRules.vue'),
        },
        {
          name: '联系人字段',
          description: '设置客户联系人字段的必填项',
          width: 800,
          load: () => import('../customers/ContactFields.vue'),
        },
        {
          name: '客户字典',
          description: '设置客户行业字典，跟进状态字典',
          width: 1000,
          load: () => import('../customers/CustomerDictionary.vue'),
        },
        {
          name: '统计区域',
          description: '设置国家地区属于哪个区域，方便统计',
          width: 1400,
          load: () => import('../customers/RegionList.vue'),
        },
      ],
    },
    {
      name: '部门人员',
      description: '主账号添加人员，修改权限',
      width: 1400,
      // This leaf stands directly among the groups. Code that goes through the root's children
      // can't expect each of them to have `children`.
      load: () => import('../people/PeopleSettings.vue'),
    },
    {
      name: '公司信息',
      children: [
        {
          name: '公司抬头',
          description: '主账号可设置多个抬头信息，生成PI时可切换抬头',
          width: 1300,
          load: () => import('../company/HeadSettings.vue'),
        },
        {
          name: '银行账户',
          description: '主账号可设置多个银行账户，生成PI时或添加收款时可切换',
          width: 1200,
          load: () => import('../company/BankList.vue'),
        },
        {
          name: '发货信息',
          description: '主账号可设置公司的发货信息，生成报关资料时可选择',
          width: 1200,
          load: () => import('../company/ShipperList.vue'),
        },
        {
          name: '自定义单号',
          description: '自定义单号',
          width: 900,
          load: () => import('../company/NumberRules.vue'),
        },
        {
          name: '自定义费用',
          description: '订单采购产品外其他费用',
          width: 700,
          load: () => import('../company/CostList.vue'),
        },
      ],
    },
    {
      name: 'PI订单',
      children: [
        {
          name: '审核设置',
          description: '报价PI订单审核设置',
          width: 700,
          load: () => import('../orders/ApprovalRules.vue'),
        },
        {
          name: '核算设置',
          description: '订单核算设置',
          width: 800,
          load: () => import('../orders/AccountingRules.vue'),
        },
        {
          name: '付款方式',
          description: '报价PI订单采购付款方式设置',
          width: 1300,
          load: () => import('../orders/PaymentTermList.vue'),
        },
        {
          name: '汇率调整',
          description: '可设置基准汇率为现汇买入价或现钞买入价，可调整预期汇率用作报价PI',
          width: 1100,
          load: () => import('../orders/RateAdjustments.vue'),
        },
        {
          name: '收款设置',
          description: '设置只需订单收款或者只需出运单收款，或者两者都有',
          width: 700,
          load: () => import('../orders/ReceiptRules.vue'),
        },
        {
          name: 'PI订单模板',
          description: 'PI订单模板',
          width: 1400,
          // Three leaves import this same module, and repeated imports of a module give the same
          // component. Only `type` tells the editor which templates it is for, so a leaf without
          // `props` would open it with no type.
          load: () => import('../orders/TemplateList.vue'),
          props: { type: templateTypes.offer },
        },
        {
          name: '出运模板',
          description: '出运模板',
          width: 1400,
          load: () => import('../orders/TemplateList.vue'),
          props: { type: templateTypes.shipment },
        },
      ],
    },
    {
      name: '采购',
      children: [
        {
          name: '采购模板',
          description: '采购模板',
          width: 1400,
          // The third use of the shared template editor, this time from another group. The folder
          // of an editor doesn't have to match the group that shows it.
          load: () => import('../orders/TemplateList.vue'),
          props: { type: templateTypes.purchase },
        },
        {
          name: '质检设置',
          description: '质检设置',
          width: 600,
          load: () => import('../orders/InspectionRules.vue'),
        },
      ],
    },
    {
      name: '其他设置',
      children: [
        {
          name: '消息设置',
          description: '自定义消息的生成和推送',
          width: 1300,
          load: () => import('../system/MessageTypes.vue'),
        },
        {
          name: '菜单设置',
          description: '不用的菜单可以隐藏',
          width: 700,
          load: () => import('../system/MenuEntries.vue'),
        },
        {
          name: '付款类型',
          description: '付款申请的费用类型',
          width: 600,
          load: () => import('../system/PayTypeList.vue'),
        },
      ],
    },
  ],
}
