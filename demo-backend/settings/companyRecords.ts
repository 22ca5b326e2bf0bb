/*
 * Answers the requests that maintain a company's own records: headers, banks, shippers, costs,
 * payment terms, templates and rate adjustments. Most changes run through saveRecord, which checks
 * the right, reads the form and stores the result; saveNamedRecord puts a check for duplicate
 * names before it, and removeFrom makes the handlers that delete. Where a record has consequences
 * elsewhere, such as a single default or a name copied into payment requests, the action takes
 * care of them after saving. The collections are shared with the rest of the service, so a change
 * counts for the next request at once.
 */
import dayjs from 'dayjs'
import { round } from '../../src/foundation/util/decimals'
import { actions, data, done, refuse, type Call } from '../actions'
import { blank, existingId, parseForm } from '../flow/forms'
import { payapplies } from '../flow/records'
import {
  accountingConfigs,
  bankRate,
  banks,
  currencies,
  currencyList,
  heads,
  orgCosts,
  paymentTerms,
  payTypes,
  rateAdjustments,
  rateColumns,
  shippers,
  templates,
} from '../flow/terms'
import type { Collection, Row } from '../records'
import { orgset } from '../seed/organisation'
import { trimmed } from '../texts'

/** Adds or changes a record by the fields of an empty form; those of `required` can't be empty. */
function saveRecord<T extends Row>(
  records: Collection<T>,
  { args, need }: Call,
  empty: Omit<T, 'id'>,
  ...required: (keyof Omit<T, 'id'>)[]
) {
  // Comes before the form is read, so others than administrators learn nothing about its fields.
  need('administer')
  const fields = parseForm(empty, args)
  // A required field with nothing but spaces counts as empty, too.
  if (required.some((field) => !String(fields[field]).trim())) refuse('名称不能为空')
  // The id stands after the fields and goes through existingId: the form of a record that was
  // deleted meanwhile is refused and doesn't create it again.
  return records.save({ ...fields, id: existingId(records, args.id) })
}

/** Saves a record that documents refer to by its name: refuses a name that another record has. */
function saveNamedRecord<T extends Row>(
  records: Collection<T>,
  call: Call,
  empty: Omit<T, 'id'>,
  ...required: (keyof Omit<T, 'id'>)[]
) {
  // The first required field is the one that holds the name, so callers have to list it first.
  const nameOf = (record: object) => trimmed(record[required[0] as never])
  // The record being saved is left out, so it can keep its name: saving number 3 unchanged passes,
  // while a new record with the name of number 3 is refused.
  const other = records.find((record) => record.id !== call.id && nameOf(record) === nameOf(call.args))
  // Two empty names are no duplicate; saveRecord refuses an empty one with its own message.
  if (other && nameOf(other)) refuse('名称已存在')
  return saveRecord(records, call, empty, ...required)
}

/**
 * Returns a handler for the table of actions. The key names the argument that carries the id,
 * since not all requests call it id: for banks it is bank_id.
 */
const removeFrom =
  <T extends Row>(records: Collection<T>, key = 'id') =>
  ({ args, need }: Call) => {
    need('administer')
    records.remove(args[key])
    return done()
  }

const bank = blank('', 'name account_no account_holder swift_code address beneficiary_address other')
/**
 * The empty form of a header. It gives the fields that are read from a request, along with their
 * kinds, as do the other forms below.
 */
const head = {
  name: '',
  is_default: 0 as 0 | 1,
  cname: '',
  ename: '',
  sname: '',
  icode: '',
  tel: '',
  c_address: '',
  e_address: '',
  itel: '',
  iaddress: '',
  ibankname: '',
  ibankaccount: '',
  logo: '',
  stamp: '',
  stamp2: '',
}
const shipper = { ...blank('', 'shipper address contacts phone'), updateTime: 0 }
const term = { cname: '', ename: '', desc: '', payday: 0, propay: 0, needApprove: 0 as 0 | 1, createTime: 0 }
const accounting = {
  ...blank(0, 'purchase_allow freight_allow balance balance_percent'),
  is_autoclearing: 0 as 0 | 1,
}

/** The variables of templates, untranslated: of the document, then of each product. */
const variables = {
  1: [
    '单号 日期 客户名 客户地址 联系人 联系电话 销售 币种 付款方式 价格术语 装运地 目的地 交货期 总数量 总金额 备注',
    '序号 产品名 产品英文名 型号 规格 描述 图片 数量 单位 单价 金额',
  ],
  2: [
    '单号 订单号 发货人 发货地址 收货人 通知人 运输方式 装运地 目的地 唛头 总箱数 总毛重 总净重 总体积 总金额',
    '序号 产品名 产品英文名 HS编码 申报要素 数量 单位 单价 金额 箱数 毛重 净重 体积 境内货源地',
  ],
  3: [
    '单号 日期 供应商 供应商地址 供应商联系人 采购员 币种 付款方式 交货日期 交货地点 总数量 总金额 备注',
    '序号 产品名 型号 规格 描述 图片 数量 单位 采购单价 金额 包装方式',
  ],
}

actions({
  'config/addOrganizationHead'(call) {
    const saved = saveRecord(heads, call, head)
    // Found after saving, because a new header has its id only then. If header 1 is the default
    // and a new header 4 is saved as default, the list holds just 1, which then loses its mark.
    // Saving a header that isn't the default leaves the others alone.
    const others = heads.filter(({ id, is_default }) => !!is_default && id !== saved.id)
    if (saved.is_default) for (const { id } of others) heads.save({ id, is_default: 0 })
    return data(saved)
  },
  'config/deleteHead': removeFrom(heads),

  'setting/addBank': (call) => data(saveRecord(banks, call, bank, 'name', 'account_no')),
  'config/deletebank': removeFrom(banks, 'bank_id'),

  'Orgshipper/add'(call) {
    const { id } = saveRecord(shippers, call, shipper, 'shipper', 'address')
    // A second save with only the id and the time: the other fields stay, and the service's clock
    // replaces whatever time the form brought.
    return data(shippers.save({ id, updateTime: dayjs().unix() }))
  },
  'Orgshipper/del': removeFrom(shippers),

  'setting/addOrgCost': (call) => data(saveNamedRecord(orgCosts, call, { cname: '', ename: '' }, 'cname')),
  'setting/delOrgCost': removeFrom(orgCosts),

  /** Payment requests store the type's name, so a new name goes into them, too. */
  'setting/addPayType'(call) {
    // Has to be read before saving, which overwrites the name. A new type has no previous name,
    // and so no payment requests to change.
    const previousName = payTypes.get(call.id)?.name
    const type = saveNamedRecord(payTypes, call, { name: '' }, 'name')
    // Loops over a copy, because each save changes the very field by which the requests were
    // looked up.
    for (const { id } of previousName ? payapplies.by('payType', previousName).slice() : [])
      payapplies.save({ id, payType: type.name })
    return data(type)
  },
  'setting/delPayType': removeFrom(payTypes),

  'setting/addPayment'(call) {
    const { id } = saveNamedRecord(paymentTerms, call, term, 'cname', 'ename')
    return data(paymentTerms.save({ id, createTime: dayjs().unix() }))
  },
  'setting/delPayment': removeFrom(paymentTerms),
  'setting/getApproveSetting': () =>
    data({ paymentlist: paymentTerms.rows, accounting_config: accountingConfigs.rows[0] }),
  'setting/editAccountConfig'(call) {
    // There is one configuration, in the first row. Its id replaces any id in the request, so
    // saving changes this row and adds no second one.
    const { id } = accountingConfigs.rows[0]
    saveRecord(accountingConfigs, { ...call, args: { ...call.args, id } }, accounting)
    return done()
  },

  'setting/getPiTemplateVarName'({ args }) {
    // The key 1, 2 or 3 picks a pair of lists; with any other, refuse ends the action before the
    // pair is taken apart.
    const [document, product] = variables[args.type as 1 | 2 | 3] ?? refuse('参数错误')
    return data({ dataNameList: document.split(' '), productNameList: product.split(' ') })
  },
  /** Everybody may add a template, but only administrators may change one. */
  'setting/addPiTemplate'({ args, id, need }) {
    if (id) need('administer')
    // Once name and url are taken out, rest holds only the remark.
    const { name, url, ...rest } = parseForm({ name: '', remark: '', url: '' }, args)
    const type = Number(args.type) as 1 | 2 | 3
    // A type that isn't a number becomes NaN, which is no key of variables, so it is refused like
    // 0 or 4.
    if (!name || !url || !(type in variables)) refuse('数据格式有误')
    // Anything other than pdf counts as excel, also a missing target.
    const target = args.target === 'pdf' ? 'pdf' : 'excel'
    return data(templates.save({ id: existingId(templates, id), type, name, url, target, ...rest }))
  },
  'setting/delPiTemplate': removeFrom(templates),

  'setting/huilvtiaozhengInit': () =>
    data({ orgset: orgset(), currencylist: currencyList(), adjustmentlist: adjustments() }),
  'tool/getAdjustmentExchangeRate': () => data(adjustments()),
  'setting/addExchangeRateAjustment'({ args, id, need }) {
    need('administer')
    const { ename, balance, fixValue } = args
    if (!currencies.find((currency) => currency.ename === ename)) refuse('请选择币种')
    // Each currency has at most one adjustment. The one being changed doesn't count as a duplicate
    // of itself.
    if (rateAdjustments.find((adjustment) => adjustment.ename === ename && adjustment.id !== id))
      refuse('{}已有汇率调整', ename)
    // Zero, empty input and text that is no number all become an empty string, meaning no figure:
    // '0.5' gives 0.5, while '0' and 'abc' give ''.
    const figure = (value: unknown): number | '' => Number(value) || ''
    const fields = { ename, balance: figure(balance), fixValue: figure(fixValue) }
    rateAdjustments.save({ ...fields, id: existingId(rateAdjustments, args.id) })
    return done()
  },
  'setting/delExchangeRateAjustment': removeFrom(rateAdjustments),
})

/** The rate adjustments, with the bank's rates of the day. */
const adjustments = () =>
  rateAdjustments.rows.map((adjustment) => {
    // Looked up anew for each request, so the rates are those of the moment and aren't stored with
    // the adjustment. They are spread last and would replace fields of the same name.
    const [currency] = currencies.by('ename', adjustment.ename)
    return {
      ...adjustment,
      ...Object.fromEntries(rateColumns.map((column) => [column, round(bankRate(currency, column), 6)])),
    }
  })
