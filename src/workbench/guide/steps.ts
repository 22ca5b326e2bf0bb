/*
 * Builds the steps of the guide, each with its icon, colour, route, the rule for who may take it
 * and its box in the drawing. `menuEntry` can find the menu entry of a step by its `route` and
 * `type`, and `linkPaths` computes the lines between the steps from their boxes, by step name.
 */
import {
  Box,
  Coin,
  DocumentChecked,
  Goods,
  Money,
  Ship,
  ShoppingCart,
  Tickets,
  TrendCharts,
  User,
  Van,
} from '@element-plus/icons-vue'
import type { Component } from 'vue'
import { may, useRights } from '@/foundation'
import { offerTypes } from '@/foundation/util'

/**
 * Edges in the units of the drawing; `linkPaths` reads them by position. In `zh`, `customer` ends
 * at x 314 with its middle at y 74.5, and `order` starts at 397 with its middle at 126. With the
 * turn of -24, the line bends at x 373 and ends at 393, 4 before the box.
 */
export type Area = [left: number, right: number, top: number, bottom: number]

export interface Step {
  name: string
  icon: Component
  colour: string
  route: string
  /** For quotations, PIs and orders, which share a route. */
  type?: number
  /**
   * A step without this rule, such as `payment`, sets no condition here and has no `refusal`
   * either.
   */
  allowed?: () => boolean
  refusal?: string
  /** The step's place in the drawing, in each language. */
  zh: Area
  en: Area
}

/** The steps of an order from the customer to the payment. */
export function guideSteps() {
  // The flags are copied once, so `allowed` keeps answering with the rights of this call.
  const { isSale, ischanpin, isPurchase, isMerchandiser, isFinance } = useRights()
  const [blue, orange, green, gold, navy] = ['#0a7fd9', '#d9603a', '#12825a', '#a86a00', '#1b3f74']
  return {
    customer: {
      name: '创建客户',
      icon: User,
      colour: blue,
      route: 'customerlist',
      allowed: () => isSale,
      refusal: '销售角色可以创建客户',
      zh: [218, 314, 56, 93],
      en: [170, 300, 90, 123],
    },
    product: {
      name: '创建产品',
      icon: Goods,
      colour: blue,
      route: 'productlist',
      allowed: () => ischanpin,
      refusal: '产品角色可以创建产品',
      zh: [218, 314, 162, 197],
      en: [170, 265, 212, 244],
    },
    order: {
      name: '创建订单',
      icon: Tickets,
      colour: blue,
      route: 'offeradd',
      type: offerTypes.order,
      allowed: () => isSale,
      refusal: '销售角色可以创建订单',
      zh: [397, 473, 106, 146],
      en: [332, 407, 144, 182],
    },
    purchase: {
      name: '创建采购单',
      icon: ShoppingCart,
      colour: orange,
      route: 'waitbuyproduct',
      allowed: () => isPurchase,
      refusal: '采购角色可以创建采购单',
      zh: [504, 597, 37, 74],
      en: [490, 555, 48, 82],
    },
    shipment: {
      name: '创建出运单',
      icon: Ship,
      colour: green,
      route: 'waybilladd',
      allowed: () => isSale || isMerchandiser,
      refusal: '销售和跟单角色可以创建出运单',
      zh: [505, 595, 183, 217],
      en: [480, 605, 214, 246],
    },
    dispatch: {
      name: '创建发货单',
      icon: Van,
      colour: green,
      route: 'dispatchadd',
      // Unlike the copied flags, this right is asked for again at each call.
      allowed: () => may('addDispatches'),
      refusal: '跟单和库管可以新增发货单',
      zh: [725, 816, 110, 144],
      en: [670, 798, 98, 132],
    },
    receipt: {
      name: '登记收款',
      icon: Coin,
      colour: gold,
      route: 'addreceipts',
      allowed: () => isFinance,
      refusal: '财务角色可以登记收款',
      zh: [670, 758, 214, 248],
      en: [678, 768, 240, 275],
    },
    claim: {
      name: '领取款项',
      icon: DocumentChecked,
      colour: gold,
      route: 'lingkuanzhi',
      allowed: () => isSale,
      refusal: '销售角色可以领取款项',
      zh: [807, 892, 212, 245],
      en: [810, 910, 163, 200],
    },
    payment: {
      name: '申请付款',
      icon: Money,
      colour: gold,
      route: 'payapplyadd',
      zh: [761, 847, 291, 323],
      en: [676, 760, 335, 370],
    },
    orders: {
      name: '查看订单',
      icon: Box,
      colour: navy,
      route: 'order',
      allowed: () => isSale,
      refusal: '销售角色可以查看订单',
      zh: [920, 1000, 110, 146],
      en: [955, 1068, 100, 136],
    },
    statistics: {
      name: '查看统计',
      icon: TrendCharts,
      colour: navy,
      route: 'xiaoshoushujutongji',
      zh: [1058, 1164, 107, 146],
      en: [1078, 1150, 257, 293],
    },
  } satisfies Record<string, Step>
}
/**
 * `satisfies` checks the steps without widening their keys to `string`, so a misspelt name in
 * `links` doesn't compile.
 */
export type StepName = keyof ReturnType<typeof guideSteps>
