/*
 * Turns an offer into the texts and figures of a printable document. The document type fixes the
 * language and whether costs are listed apart; the settings choose the letterhead, the optional
 * columns and the delivery term. paperOf first formats the product lines, adds up their subtotals,
 * then builds the labelled fields, the terms and the table. Headings and cells come from the same
 * filtered column list, so they stay aligned. Nothing is fetched here: the offer, its letterheads
 * and the bank account are passed in.
 */
import { translate } from '@/foundation'
import { formatDate, moneyText, offerTypes, payable, utils } from '@/foundation/util'
import type { Bank } from '@/settings'
import type { OfferLineRow } from '../sales.types'
import type { OfferDocument } from './documents.api'
import { isEnglish, listsCosts, type DocumentType } from './documentTypes'

/** The user's choices for the look of documents. */
export interface PaperSettings {
  /**
   * Without it, or with an id that headlist lacks, the letterhead fields of the bill are empty
   * texts.
   */
  headid?: number
  wide: boolean
  form: 'pdf' | 'picture'
  /** Columns that may be left out. */
  columns: string[]
  /**
   * Whether the terms mention the delivery time, if the offer has one.
   */
  delivery: boolean
  /** In pixels: above the terms, above the seal, and the title's line. */
  termsGap: number
  sealGap: number
  titleHeight: number
  rules: ('rows' | 'columns')[]
}

/**
 * Returns new arrays each time, so one caller's changes to columns or rules don't reach another's.
 */
export const firstSettings = (): PaperSettings => ({
  wide: false,
  form: 'pdf',
  columns: ['index'],
  delivery: true,
  termsGap: 0,
  sealGap: 0,
  titleHeight: 25,
  rules: [],
})

interface Column {
  /**
   * Settings list columns by this key, not by the choice text. It also finds the cell: first a
   * function in cells, then the field of that name in the line.
   */
  key: string
  /** The column's name in the settings, if the user may leave it out. */
  choice?: string
  head: string
  width?: number
}
/**
 * The order here is the order on paper, whatever the order in the settings.
 */
export const columns: Column[] = [
  { key: 'index', choice: '序号', head: '序号', width: 50 },
  { key: 'img', choice: '主图', head: '图片', width: 80 },
  { key: 'name', head: '产品名', width: 105 },
  { key: 'productType', head: '型号', width: 125 },
  { key: 'attribute', choice: '产品属性', head: '属性', width: 80 },
  { key: 'materialCode', choice: '物料编码', head: '物料编码', width: 70 },
  { key: 'price', head: '单价', width: 80 },
  { key: 'amount', head: '数量', width: 70 },
  { key: 'unit', head: '单位', width: 80 },
  { key: 'netweight', choice: '净重', head: '净重', width: 60 },
  { key: 'weight', choice: '毛重', head: '毛重', width: 60 },
  { key: 'packNum', choice: '包装数量', head: '包装数量', width: 70 },
  { key: 'chicun', choice: '尺寸', head: '尺寸(厘米x厘米x厘米)', width: 90 },
  { key: 'fenxiangzongjia', head: '分项总价' },
]

/** Trade terms that name a port: where the goods leave, or where they go. */
const fromPort = ['FCA', 'FAS', 'FOB']
/**
 * Entries must be in capitals, because the offer's term is converted to capitals before the
 * comparison.
 */
const toPort = ['CFR', 'CPT', 'CIF', 'CIP', 'DAT', 'DDU', 'DAP', 'DDP', 'DDP VAT PAID']

/** The labels of the document. Templates use these keys: pinyin, where "biaoqian" means "label". */
const labels = {
  contactPhonebiaoqian: '电话',
  contactNamebiaoqian: '联系人',
  gongsimingbiaoqian: '公司名称',
  gongsidizhibiaoqian: '公司地址',
  kehudianhuabiaoqian: '电话',
  bianhaobiaoqian: '编号',
  danhaobiaoqian: '单号',
  riqibiaoqian: '日期',
  renyuanbiaoqian: '销售',
  jinebiaoqian: '产品总价',
  zongjinebiaoqian: '总金额',
  yunfeibiaoqian: '运费',
  qitafeiyongbiaoqian: '其他费用',
  dingzhifeibiaoqian: '定制费',
  zhekoubiaoqian: '折扣',
  yinhangshouxufeibiaoqian: '银行手续费',
  yinhangxinxibiaoqian: '银行信息',
  yinhangmingchengbiaoqian: '银行名',
  yinhangdizhibiaoqian: '银行地址',
  swiftcodebiaoqian: 'SWIFT CODE',
  yinhangzhanghubiaoqian: '银行账户名',
  yinhangzhanghaobiaoqian: '银行账号',
  shouyirendizhibiaoqian: '受益人地址',
}

export type Paper = ReturnType<typeof paperOf>

/** The texts and figures of a document, in the language of the document, not of the client. */
export function paperOf(document: OfferDocument, type: DocumentType, settings: PaperSettings, bank?: Bank) {
  const { offer, productlist, offercost, headlist } = document
  const english = isEnglish(type)
  const language = english ? 'en' : 'zh'
  const say = (text: string) => translate(`${text}##doc`, language)
  const head = headlist.find(({ id }) => id === settings.headid)

  // The spread must come first, so that the formatted price replaces the number. The subtotal
  // still multiplies the original line.price: 1.005 × 3 gives 3.015.
  const lines = productlist.map((line) => ({
    ...line,
    price: moneyText(line.price),
    name: english ? line.productEname : line.productCname,
    fenxiangzongjia: moneyText(utils.numMul([line.price, line.amount])),
  }))
  // Adds the subtotals as printed, so the total agrees with the rows above it.
  const goods = utils.numAddArr(lines, ({ fenxiangzongjia }) => fenxiangzongjia)

  // Every label ends in a colon and a space. The two totals have different sources: jine is the
  // sum of the lines, zongjine comes from the offer's stored total_money and doesn't add up the
  // costs again.
  const bill = {
    ...(Object.fromEntries(Object.entries(labels).map(([name, text]) => [name, `${say(text)}: `])) as typeof labels),
    bengongsizhongwenming: head?.cname ?? '',
    bengongsiyingwenming: head?.ename ?? '',
    bensidizhi: (english ? head?.e_address : head?.c_address) ?? '',
    bensidianhua: head?.tel ?? '',
    title: offer.type === offerTypes.quotation ? say('报价单') : 'Proforma Invoice',
    zhi: 'To: ',
    currency: offer.currencyEname,
    kehugongsiming: offer.companyName,
    kehugongsidizhi: offer.company_address,
    kehudianhua: offer.company_phone,
    contactName: offer.contactName,
    contactPhone: offer.contactPhone,
    bianhao: offer.offer_number,
    danhao: offer.offerCode2,
    riqi: formatDate(offer.gmt_create),
    renyuan: offer.userName,
    jine: moneyText(goods),
    zongjine: moneyText(payable(offer.total_money)),
  }

  const term = offer.priceTerm ?? ''
  // A term in neither list gives false, which the filter in the first term drops: "fob" becomes
  // "fob Ningbo", but "EXW" stays alone.
  const port = fromPort.includes(term.toUpperCase())
    ? offer.shipping_port
    : toPort.includes(term.toUpperCase()) && offer.destination_port
  const days = (count: number) => `${count}${say('天')}`
  // Terms without content are removed before they are numbered. A delivery of 0 still gives a
  // term, because it is compared with null; an effective_day of 0 gives none.
  const terms = [
    [say('以上价格为'), term, port].filter(Boolean).join(' '),
    `${say('付款方式')}:${(english ? offer.paymentEname : offer.paymentCname) ?? ''}-${offer.payment_detail ?? ''}`,
    settings.delivery && offer.delivery != null && `${say('供货期')}:${days(offer.delivery)}`,
    offer.effective_day && `${say('有效期')}: ${days(offer.effective_day)}`,
    offer.remark && `${say('备注')}: ${offer.remark}`,
    `${say('包装方式')}: ${say('适合长途运输的行业常用包装')}`,
    `${say('运输方式')}: ${say(offer.transportWay ?? '')}`,
    offer.mark && `${say('唛头')}: ${offer.mark}`,
  ].filter(Boolean)

  // Pairs of Chinese and English names, to find those without English. Costs count only where the
  // document lists them, and those without a cname are skipped because they get a general name.
  const names = [
    ...productlist.map((line) => [line.productCname, line.productEname]),
    ...(listsCosts(type) ? offercost.flatMap(({ cname, ename }) => (cname ? [[cname, ename]] : [])) : []),
  ]
  const nameOfUntyped = ({ salemoney }: OfferDocument['offercost'][number]) => say(salemoney < 0 ? '折扣' : '其他费用')

  // Cells that need more than a field of the line. The fallback applies to null and undefined
  // only, so an empty text returned here stays empty.
  const cells: Record<string, (line: (typeof lines)[number], index: number) => unknown> = {
    index: (_line, index) => index + 1,
    // Either part may be missing; the separator appears only between two: "RC-08; rattan".
    productType: ({ productType, specification }) => [productType, specification].filter(Boolean).join('; ').trimEnd(),
    unit: ({ unitCname, unitEname }) => (english ? unitEname : unitCname),
    chicun({ length, width, height }) {
      const sides = [length, width, height]
      // A missing or zero side becomes a space, which keeps the others in position: " x20x30"
      // lacks the length.
      return sides.some(Boolean) ? sides.map((side) => side || ' ').join('x') : ''
    },
  }
  // Columns without a choice can't be left out.
  const shown = columns.filter(({ key, choice }) => !choice || settings.columns.includes(key))

  return {
    language,
    head,
    bank,
    bill,
    lines,
    columns: shown.map((column) => ({ ...column, head: say(column.head) })),
    rows: lines.map((line, index) =>
      shown.map(({ key }) => (cells[key]?.(line, index) ?? line[key as keyof OfferLineRow] ?? '') as string | number),
    ),
    /** Only if the document lists the costs apart, not within the unit prices. */
    costs: listsCosts(type)
      ? offercost.map((cost) => ({
          name: cost.cname ? (english ? cost.ename : cost.cname) : nameOfUntyped(cost),
          money: moneyText(cost.salemoney),
        }))
      : undefined,
    /** The Chinese names of products and costs without an English one: the document leaves their names empty. */
    unnamed: english ? [...new Set(names.flatMap(([cname, ename]) => (ename ? [] : [cname])))] : [],
    terms: terms.map((text, index) => `${index + 1}. ${text}`),
  }
}
