/*
 * Ties the numbers of business states to their labels, in two forms. The static methods of a state
 * class read `pairs`, which has the Chinese source labels. An instance holds entries built from
 * the catalogue given to `states`, translated unless an option prevents it. Some classes change
 * one form without the other, so the two can answer differently. The formatters at the end pick a
 * value out of a record and pass it to a fresh instance.
 */
import { t } from '../i18n'
import { approvalStates, offerStates, offerStepStates, offerTypes, paymentStates } from './stateCodes'

export interface StateEntry {
  label: string
  value: number
}

type Pair = readonly [label: string, value: number]

/** Uses the translations for states: "全部" is "In full" here, not "All". */
const translated = (label: string) => t(label + '##state')

/** Numbers the labels from 0. */
const numbered = (...labels: string[]) => labels.map((label, value): Pair => [label, value])

/** A list of states with static methods. `pairs` has the Chinese labels; formatters and options translate them. */
export class StaticEnum {
  /**
   * The static methods read this list through `this`, so a subclass that sets its own list changes
   * all of them, and they must be called on the class, not as detached functions.
   */
  static pairs: readonly Pair[] = []

  /**
   * Compares strictly: the text "3" doesn't find 3. An unknown value gives an empty text, while
   * `getValue` throws for an unknown label.
   */
  static getLabel(value: unknown): string {
    return this.pairs.find(([, number]) => number === value)?.[0] ?? ''
  }

  /** The number of the state with this Chinese label. */
  static getValue(label: string): number {
    const pair = this.pairs.find(([text]) => text === label)
    if (!pair) throw new Error(`unknown state: ${label}`)
    return pair[1]
  }

  /**
   * The inner arrow function keeps the class as `this`, so a table can call it by itself.
   */
  static tableFormatter() {
    return (_row: unknown, _column: unknown, value: unknown) => translated(this.getLabel(value))
  }

  static selectOptions(): StateEntry[] {
    return this.selectOptionsExclude()
  }

  static selectOptionsExclude(values: readonly number[] = []): StateEntry[] {
    return this.pairs
      .filter(([, value]) => !values.includes(value))
      .map(([label, value]) => ({ label: translated(label), value }))
  }

  static entries(): string[] {
    return this.pairs.map(([label]) => label)
  }
}

interface LabelOptions {
  /** The field that `getLabel` reads when it is given a record. */
  field?: string
  /** `getLabel` takes "3" like 3. */
  acceptsText?: boolean
  untranslated?: boolean
}

interface Labels {
  stateList: StateEntry[]
  getLabel(source: unknown): string
}

/**
 * `typeof null` is "object" too; the optional access turns it into undefined instead of throwing.
 * A bare value passes through unchanged, whatever the field.
 */
const fieldOf = (source: unknown, field: string) =>
  typeof source === 'object' ? (source as Record<string, unknown> | null)?.[field] : source

/**
 * Makes a class for a list of states. Its instances have a member for each state (`new OfferType().dd.value`), with labels in
 * the user's language. Its static methods are those of `StaticEnum`.
 */
function states<Name extends string>(catalogue: Record<Name, Pair>, options: LabelOptions = {}) {
  const names = Object.keys(catalogue) as Name[]
  class States extends StaticEnum implements Labels {
    static override pairs = Object.values<Pair>(catalogue)
    stateList: StateEntry[]

    constructor() {
      super()
      // Labels are translated once, when the instance is made; an instance that is kept doesn't
      // follow a later change of language.
      this.stateList = names.map((name) => {
        const [label, value] = catalogue[name]
        return { label: options.untranslated ? label : translated(label), value }
      })
      // The members are the same objects as the entries of the list. They exist before the field
      // initialisers of a subclass run, which is why those may use `this.ds`.
      names.forEach((name, index) => Object.assign(this, { [name]: this.stateList[index] }))
    }

    getLabel(source: unknown): string {
      const value = options.field ? fieldOf(source, options.field) : source
      // `Number('')` is 0, so an empty text is left as it is; otherwise it would match a state
      // numbered 0.
      const wanted = options.acceptsText && typeof value === 'string' && value ? Number(value) : value
      // Searches the members, not `stateList`, since a subclass may shorten that list:
      // `PayApplyApproveState` still finds the label of 5.
      return names.map((name) => this.entry(name)).find((entry) => entry.value === wanted)?.label ?? ''
    }

    private entry(name: Name) {
      return (this as unknown as Record<Name, StateEntry>)[name]
    }
  }
  // The members are added at run time, so their types have to be asserted. `Omit` also drops the
  // constructor signature of `StaticEnum`, which the last part replaces.
  return States as unknown as Omit<typeof StaticEnum, 'prototype'> & (new () => Labels & Record<Name, StateEntry>)
}

export class OfferType extends states(
  { bj: ['报价', offerTypes.quotation], pi: ['PI', offerTypes.pi], dd: ['订单', offerTypes.order] },
  { acceptsText: true, untranslated: true },
) {}

export class OfferApproveState extends states(
  {
    draft: ['草稿', offerStates.draft],
    wait_freight: ['费用待确认', offerStates.costsWait],
    finish_freight: ['费用已确认待提交', offerStates.costsConfirmed],
    wait_approve: ['待审核', offerStates.waits],
    auto_ok: ['自动通过审核执行中', offerStates.autoPassed],
    approve_ok: ['通过审核执行中', offerStates.passed],
    approve_no: ['已拒绝', offerStates.refused],
    skip_freight: ['无需确认费用待提交', offerStates.costless],
    finish: ['已核算', offerStates.accounted],
  },
  { field: 'approve_state' },
) {}

/**
 * The choices follow the order written here, not that of the numbers: 1, 3, 4, 2.
 */
export class OfferApproveRecordState extends states(
  {
    dsh: ['待审', offerStepStates.waits],
    tg: ['已通过', offerStepStates.passed],
    jj: ['已拒绝', offerStepStates.refused],
    sj: ['已提交上级', offerStepStates.handedUp],
  },
  { field: 'state' },
) {}

export class ProjectState extends states(
  { wks: ['未开始', 1], jxz: ['进行中', 2], ywc: ['已完成', 3], ztz: ['已暂停', 4], yqx: ['已取消', 5] },
  { field: 'state' },
) {}

export class InvoiceBindState extends states(
  { wb: ['未绑', 0], bf: ['部分', 1], wc: ['全部', 2] },
  { field: 'moneyStatus' },
) {}

export class OfferReceiveState extends states({ ws: ['未收', 0], bf: ['部分', 1], sq: ['全部', 2] }) {}

export class CollectReceiveState extends states({ wl: ['未领', 0], bf: ['部分', 1], sq: ['全部', 2] }) {}

export class PayApplyApproveState extends states(
  {
    ds: ['待审', approvalStates.waits],
    tg: ['已通过', approvalStates.passed],
    jj: ['已拒绝', approvalStates.refused],
    tjsj: ['已提交上级', approvalStates.handedUp],
    th: ['已退回', approvalStates.returned],
  },
  { field: 'approveState' },
) {
  override stateList = [this.ds, this.tg, this.jj, this.tjsj]
  stateList2 = [this.ds, this.tg, this.jj, this.th]
}

export class PayApplyPayState extends states(
  { wf: ['待付', paymentStates.open], qb: ['已付', paymentStates.paid] },
  { field: 'payState' },
) {
  /**
   * Replaces the first pair for the static methods: they say "未付" where an instance says "待付".
   * This relies on the open state standing first in the catalogue.
   */
  static {
    this.pairs = [['未付', paymentStates.open], ...this.pairs.slice(1)]
  }
}

export class PurchaseApproveState extends states(
  {
    dsh: ['待审', approvalStates.waits],
    tg: ['已通过', approvalStates.passed],
    jj: ['已拒绝', approvalStates.refused],
    tjsj: ['已提交上级', approvalStates.handedUp],
  },
  { field: 'approvestatus', acceptsText: true },
) {
  /**
   * Adds the draft for the static methods alone: `getLabel(0)` gives "草稿" on the class, but an
   * empty text on an instance.
   */
  static {
    this.pairs = [['草稿', approvalStates.draft], ...this.pairs]
  }
}

export class PurchasePayState extends states(
  { wf: ['未付', 0], bf: ['部分', 1], wc: ['全部', 2] },
  { field: 'payState' },
) {}

export class PurchaseProductDispatchState extends states(
  { wf: ['未发', 0], bf: ['部分', 1], wc: ['全部', 2] },
  { field: 'dispatchState' },
) {}
export { PurchaseProductDispatchState as purchaseProductDispatchState }

export class OfferWaybillState extends StaticEnum {
  static override pairs = numbered('未出', '部分', '全部')
}

/**
 * The position is the number, so a label put in the middle would renumber those after it; these
 * four must keep the order of `progressStates`.
 */
export class OfferProductPurchaseState extends StaticEnum {
  static override pairs = numbered('未采', '部分', '完成', '无需')
}

export class PurchaseInvoiceState extends StaticEnum {
  static override pairs = numbered('未收', '部分', '全部')
}

export class WaybillDispatchStatus extends StaticEnum {
  static override pairs = numbered('未发', '部分', '全部', '超发')
}

export class RebateStatus extends StaticEnum {
  static override pairs = numbered('待退税', '已退税', '未退税')
}

export class UserRoleCode extends StaticEnum {
  static override pairs: readonly Pair[] = [
    ['主账号', 1],
    ['销售', 2],
    ['采购', 7],
  ]
}

/** Makes a formatter for table columns, which pass the row, and for templates, which pass a record or only the value. */
const formatter =
  (State: new () => Labels, ...fields: string[]) =>
  (source: unknown) => {
    const values = fields.map((field) => fieldOf(source, field))
    // Prefers the first value that isn't 0 or empty, then the first that is defined.
    // `{receiving_state: 0, receiveState: 2}` gives [0, 2] and so 2; without `receiveState` it
    // gives [0, undefined] and so 0, which is still a state.
    return new State().getLabel(values.find(Boolean) ?? values.find((value) => value !== undefined))
  }

export const offerTypeFormatter = formatter(OfferType, 'type')
/**
 * `OfferType` leaves its labels in Chinese, so they are translated here, without the `##state`
 * mark.
 */
export const offerTypeFormatter2 = (source: unknown) => t(offerTypeFormatter(source))
export const offerApproveStateFormatter = formatter(OfferApproveState, 'approve_state')
export const offerReceiveStateFormatter = formatter(OfferReceiveState, 'receiving_state', 'receiveState')
export const collectOrderReceiveStateFormatter = formatter(CollectReceiveState, 'offerReceiveState')
export const collectWaybillReceiveStateFormatter = formatter(CollectReceiveState, 'waybillReceiveState')
export const payApplyApproveStateFormatter = formatter(PayApplyApproveState, 'approveState')
export const payApplyPayStateFormatter = formatter(PayApplyPayState, 'payState')
export const purchaseApproveStateFormatter = formatter(PurchaseApproveState, 'approvestatus')
export const purchasePayStateFormatter = formatter(PurchasePayState, 'payState')
export const offerApproveApproveStateFormatter = formatter(OfferApproveRecordState, 'state')
export const projectStateFormatter = formatter(ProjectState, 'state')
export const invoiceBindStateFormatter = formatter(InvoiceBindState, 'moneyStatus')
