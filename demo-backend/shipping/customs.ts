/*
 * Prepares the customs data of a shipment, stores the version that users edit and makes documents
 * from it. proposedData derives a head and one entry per line from the current records. Saving
 * stores that proposal beside the user's version, and customsData later compares it with a fresh
 * one to find what has changed in the meantime. Exporting prints the data sent with the request,
 * not the stored data. Entries are keyed by Chinese field names, so these names link calculation,
 * comparison and printing and must stay the same in all three.
 */
import dayjs from 'dayjs'
import { fromStandardUnits, round, roundPrice, toStandardUnits, type Numeric } from '../../src/foundation/util/decimals'
import { packed } from '../../src/foundation/util/packing'
import type { CustomsData, CustomsFields } from '../../src/shipping/customs/customs.api'
import type { DocTemplate, Letterhead } from '../../src/settings/settings.types'
import { actions, data, done, refuse, type Call } from '../actions'
import { editableWaybill, visibleWaybill } from '../flow/access'
import { companies } from '../customers/records'
import { cents, roundFloat, sumOf } from '../flow/amounts'
import { boughtUnitsOf } from '../flow/boughtAndSent'
import { joinLabelled, joinTexts, labelled, letterhead, makeDocument, tableOf, type Paper } from '../flow/documents'
import { declaredUnitOf, dispatchRow } from '../flow/goods'
import {
  dispatchProducts,
  offers,
  products,
  purchaseProducts,
  purchases,
  waybillNotes,
  waybillProducts,
  type StoredWaybill,
  type StoredWaybillLine,
} from '../flow/records'
import { waybillFigures, waybillRow } from '../flow/shipments'
import { paymentTerms, units } from '../flow/terms'
import { userName } from '../people'
import { collection, idList, type Row } from '../records'
import { textIn } from '../texts'
import { today } from '../time'
import { readIn } from '../wording'

/**
 * A shipment has one entry: saving again reuses its id, and readers take the first one found.
 */
interface Clearance extends Row, CustomsData {
  waybillid: number
  /** The data that the shipment and its products proposed at that time: shows what has changed since. */
  proposed?: CustomsData
}
/** Customs data that users have saved. */
const clearances = collection<Clearance>('clearances')

/**
 * A count of 0 gives a price of 0 instead of a division by zero.
 */
const perUnit = (total: number, count: number) => (count ? roundPrice(total / count) : 0)

/**
 * Names each supplier once from the purchases for the order line, whether or not they have
 * delivered yet. The split by supplier passes its own name instead.
 */
const boughtFrom = ({ offerProductid }: StoredWaybillLine) => {
  const bought = purchaseProducts.by('offerProductid', offerProductid)
  return [...new Set(bought.map(({ purchaseid }) => purchases.get(purchaseid)!.supplierCompanyName))].join(',')
}

/** The customs data of a shipment line, or of the `count` of it that one supplier delivered. */
function customsFieldsOf(line: StoredWaybillLine, costs: number, count = line.count, supplier?: string): CustomsFields {
  const { productCname, materialCode, productType, specification, price, unitCname, beishu, remark, pack_name } = line
  const { packNum, length, width, height, netweight, weight } = line
  const product = products.get(line.product_id)!
  const total = roundFloat(price * count)
  // The costs are a factor: 100 units at 10 make 1000, and a factor of 1.1 raises that to 1100.
  const withCosts = cents(total * costs)
  // Pieces link the unit of sale with the declared unit, which may differ. The total stays the
  // same and only the unit price changes: 1000 over 200 declared units is 5 each.
  const pieces = toStandardUnits(count, beishu)
  const unit = declaredUnitOf(product)
  const declared = fromStandardUnits(pieces, unit.beishu)
  const { cartons, volume, weight: gross } = packed(line, count)
  // The part of one supplier gets the line's id and the supplier's name as its id, so that parts
  // of a line stay distinct; waybillProductid ties them to the line. Whole lines keep the plain
  // id, which customsData converts back to a number.
  return {
    id: supplier === undefined ? line.id : `${line.id} ${supplier}`,
    waybillProductid: line.id,
    中文名: productCname,
    物料编码: materialCode,
    型号: productType,
    规格: specification,
    中文单位: unitCname,
    单价: price,
    含费用单价: perUnit(withCosts, count),
    数量: count,
    分项总价: total,
    分项含费用总价: withCosts,
    报关数量: declared,
    报关单价: perUnit(total, declared),
    // untranslated: no screen shows this field.
    含费用报关单价: perUnit(withCosts, declared),
    报关品名: product.clearanceName,
    报关单位: unit.cname,
    报关单位换算关系: product.clearanceUnit ? product.cuConversion && unit.beishu : null,
    报关规格: product.clearanceType,
    报关其他: product.clearanceOther,
    报关要素: product.clearanceInfo,
    境内货源地: product.sourcePlace,
    产地: product.originPlace + product.originPlace2,
    原产国: product.originCountry,
    HS编码: product.hs_code,
    供应商: supplier ?? boughtFrom(line),
    中文包装方式: pack_name,
    包装内数量: packNum,
    包装数量: cartons,
    长: length,
    宽: width,
    高: height,
    净重: netweight,
    毛重: weight,
    体积: roundFloat((length * width * height) / 1_000_000),
    分项体积: volume,
    分项净重: packNum ? cents((netweight / packNum) * pieces) : 0,
    分项毛重: cents(gross),
    箱号铅封号: '',
    包装说明: product.packinst,
    产品备注: remark,
  }
}

/** The factor by which the shipment's costs raise its prices. */
const costsOf = (waybill: StoredWaybill) => {
  // The total includes the freight: 1100 with a freight of 100 leaves 1000 for goods and gives
  // 1.1. Without any goods value the factor is 1, which leaves prices unchanged.
  const { totalPrice } = waybillFigures(waybill)
  const goods = totalPrice - waybill.freight
  return goods ? totalPrice / goods : 1
}

/**
 * Adds up the entries given, so the totals also fit a list that the user has edited.
 */
function totalsOf(list: CustomsFields[]): CustomsFields {
  const sum = (field: string) => sumOf(list, (product) => Number(product[field]))
  return {
    产品总体积: sum('分项体积'),
    产品总净重: sum('分项净重'),
    产品总毛重: sum('分项毛重'),
    产品包装总数量: sum('包装数量'),
  }
}

function proposedData(waybill: StoredWaybill, { user }: Call): CustomsData {
  // The cost factor belongs to the whole shipment, so freight is spread over the lines in
  // proportion to their value.
  const productList = waybillProducts.by('waybillid', waybill.id).map((line) => customsFieldsOf(line, costsOf(waybill)))
  const { address = '', phone = '' } = companies.get(waybill.companyid) ?? {}
  const { needReceiveDate, countryName } = waybillRow(waybill)
  // Under these terms the seller pays the carriage. Only the start is tested, so "CIF Hamburg"
  // counts as prepaid, while FOB or EXW give freight collect.
  const prepaid = /^(CFR|CIF|CPT|CIP|DAP|DDP|DAT|DDU)/.test(waybill.tradeTerms)
  // Fields that the records can't fill are left empty or get a usual value, for the user to
  // complete before saving.
  const info: CustomsFields = {
    id: waybill.id,
    companyid: waybill.companyid,
    单号: waybill.waybillCode,
    订单号: waybill.offerCodes,
    发货人: '',
    发货地址: '',
    提单号: waybill.tidanhao,
    提单发货人: '',
    提单发货地址: '',
    客户名: waybill.companyName,
    客户地址: address,
    客户电话: phone,
    收货人: waybill.companyName,
    收货地址: address,
    提单通知人: 'SAME AS CONSIGNEE',
    提单类型: waybill.tidanleixing,
    总费用: waybill.freight,
    运费支付: prepaid ? '运费预付' : '运费到付',
    中文付款方式: waybill.paymentCname,
    预计收款日期: needReceiveDate,
    贸易类型: '一般贸易（0110）',
    贸易术语: waybill.tradeTerms,
    中文总包装方式: productList[0]?.中文包装方式,
    中文运输方式: waybill.transport,
    装运地: waybill.startPlace,
    目的地: waybill.endPlace,
    中文目的国: countryName,
    预计装运日期: waybill.deliveryDate,
    申报日期: '',
    装箱方式: '整箱FCL',
    信用证: '否',
    信用证号: '',
    产品唛头: waybill.mark,
    货物总描述: '',
    ...totalsOf(productList),
    销售: userName(waybill.offerUserid),
    跟单: idList(waybill.mers).map(userName).join(','),
    操作人: userName(user.id),
  }
  return { data: info, productList }
}

/** Splits each line by the suppliers that delivered its goods. Suppliers whose goods were all returned are left out. */
function bySupplier(waybill: StoredWaybill) {
  const lines = waybillProducts.by('waybillid', waybill.id)
  const parts = lines.flatMap((line) => {
    // Works from deliveries, not purchases: a supplier appears only once something of the line has
    // been dispatched.
    const sent = dispatchProducts.by('waybillProductid', line.id).map(dispatchRow)
    return [...new Set(sent.map((dispatched) => dispatched.supplierCompanyName))].flatMap((supplier) => {
      const delivered = sent.filter((dispatched) => dispatched.supplierCompanyName === supplier)
      // Sums in pieces, because one supplier's deliveries may come from purchases in different
      // units; the result is then converted to the line's unit of sale.
      const pieces = sumOf(delivered, (dispatched) => dispatched.dispatchProductCount)
      const count = fromStandardUnits(pieces, line.beishu, ...boughtUnitsOf(delivered))
      return count > 0 ? [customsFieldsOf(line, costsOf(waybill), count, supplier)] : []
    })
  })
  return parts.length ? parts : refuse('此出运单还没有发货')
}

/** Fields that don't count as changes: the user chooses them, or they are no matter of customs. */
const ignoredFields = ['收货人', '收货地址', '操作人', '供应商']
/**
 * Compares strictly, so 5 and "5" differ. Only fields of the newer entry are looked at; one that
 * exists only in the older entry goes unnoticed.
 */
const changedFields = (before: CustomsFields, now: CustomsFields) =>
  Object.fromEntries(
    Object.entries(now).filter(([field, value]) => value !== before[field] && !ignoredFields.includes(field)),
  )
/**
 * Matches by shipment line and not by id, since several entries can belong to one line.
 */
const ofSameLine = (one: CustomsFields) => (other: CustomsFields) => other.waybillProductid === one.waybillProductid

/**
 * updatedLine reads these by position, so their order matters.
 */
const measures = ['数量', '包装内数量', '长', '宽', '高', '净重', '毛重']
/**
 * Results calculated from the measures above; they are renewed together when one of those changes.
 */
const measured = ['包装数量', '体积', '分项体积', '分项净重', '分项毛重']
/** The saved data of a line with the fields that have changed since. Weights and volumes follow from the saved packing. */
function updatedLine(
  line: StoredWaybillLine,
  saved: CustomsFields,
  changes: CustomsFields,
  costs: number,
): CustomsFields {
  // Changes win over saved values. The first measure, the quantity, is skipped: the line itself
  // supplies it.
  const [, packNum, length, width, height, netweight, weight] = measures.map((field) =>
    Number({ ...saved, ...changes }[field]),
  )
  // Calculates with the user's packing and the current quantity: with 10 pieces and 5 kg net per
  // package, 200 pieces weigh 100 kg.
  const now = customsFieldsOf({ ...line, packNum, length, width, height, netweight, weight }, costs)
  // Without a changed measure the calculated fields stay out, so that totals the user has
  // corrected by hand survive.
  const fields = [...Object.keys(changes), ...(measures.some((field) => field in changes) ? measured : [])]
  return { ...saved, ...Object.fromEntries(fields.map((field) => [field, now[field]])) }
}

/** The saved data, updated where the shipment or its products have changed since; without saved data the proposed ones. */
function customsData(waybill: StoredWaybill, call: Call): CustomsData {
  const now = proposedData(waybill, call)
  const [stored] = clearances.by('waybillid', waybill.id)
  if (!stored) return now
  const { data } = stored
  // Saved data without a stored proposal is compared with the current one, finds no changes and is
  // returned as it is.
  const proposed = stored.proposed ?? now
  const placeOf = (one: CustomsFields) => now.productList.findIndex(ofSameLine(one))
  // Puts saved entries in the order of the current lines, in a copy. Entries whose line is gone
  // have place -1 and come first.
  const productList = stored.productList.toSorted((one, other) => placeOf(one) - placeOf(other))
  const hasChanges = (fields: CustomsFields) => Object.keys(fields).length > 0
  // Values that the saved data already has aren't changes.
  const head = changedFields(data, changedFields(proposed.data, now.data))
  // A line added since then has no earlier proposal, so it is compared with an empty entry and its
  // filled fields count as changes.
  const lines = now.productList.map((one) => changedFields(proposed.productList.find(ofSameLine(one)) ?? {}, one))
  // The length reveals removed lines, which the comparison of the current ones can't show.
  const isSame = !lines.some(hasChanges) && now.productList.length === proposed.productList.length
  if (isSame && !hasChanges(head)) return { data, productList }
  // If the user had merged products, the updated ones are listed one by one, and he merges them again.
  const isMerged = proposed.productList.some((one) => !productList.some(ofSameLine(one)))
  // Gives the new entries for one current line. If the user split a line into two entries and it
  // hasn't changed, both stay; if it has, the proposal replaces them, because the new quantity
  // can't be divided between them.
  const update = (product: CustomsFields, index: number) => {
    const saved = productList.filter(ofSameLine(product))
    if (isMerged || (saved.length !== 1 && hasChanges(lines[index]))) return [product]
    const line = waybillProducts.get(Number(product.id))!
    return saved.map((fields) => updatedLine(line, fields, lines[index], costsOf(waybill)))
  }
  const list = isSame ? productList : now.productList.flatMap(update)
  // The order matters: changed head fields replace saved ones, and the totals come last to fit the
  // final list. The flag says that the result differs from what was saved.
  return { data: { ...data, ...head, ...totalsOf(list) }, productList: list, outdated: true }
}

/**
 * Missing or empty values become null rather than 0, while a real 0 stays. With four digits,
 * 12.34567 becomes 12.3457.
 */
const amount = (value?: Numeric, digits = 4, rounded = round) =>
  (value ?? '') === '' ? null : rounded(Number(value), digits)

/**
 * Lays out one combined invoice and packing list from the head and entries it is given. Labels and
 * fixed words are translated; the user's own texts pass through say or stay as typed.
 */
function paperOf(
  language: Call['language'],
  info: CustomsFields,
  list: CustomsFields[],
  head: Letterhead,
  currency: string,
): Paper {
  const say = (text: unknown) => textIn(language, String(text ?? ''))
  /** A company's name, address and phone in one line. */
  const party = (...fields: string[]): [string, string] => {
    // Line breaks and wide gaps both separate parts, so a name "A" with the address "1 Road", a
    // line break and "Ningbo" reads "A, 1 Road, Ningbo". The first field also provides the label.
    const parts = fields.flatMap((field) => String(info[field] ?? '').split(/\n|\s{2,}/))
    return [say(fields[0]), parts.filter(Boolean).join(', ')]
  }
  const told = (field: string): [string, string] => [say(field), say(info[field])]
  const { company, address } = letterhead(language, head)
  const costs = Number(info.总费用) || 0
  // Costs become a row of their own, so that the total includes them: goods of 1000 and costs of
  // 100 give 1100. Costs written as words count as 0 here and are printed among the terms instead.
  const rows: Partial<CustomsFields>[] = [...list, ...(costs ? [{ 报关品名: say('总费用'), 分项总价: costs }] : [])]
  /** In English, the product's English name, unless it is declared under a name of its own. */
  const nameOf = ({ 报关品名, 中文名, waybillProductid }: Partial<CustomsFields>) => {
    const name = 报关品名 || 中文名
    const line = language === 'en' && name === 中文名 && waybillProducts.get(Number(waybillProductid))
    return (line && line.productEname) || name
  }
  const source = (one: Partial<CustomsFields>) => {
    const text = String(one.境内货源地 ?? '')
    // Outside Chinese documents only the first run of digits is printed, as in "33029" from
    // "33029宁波"; a place without digits is kept whole.
    return language === 'zh' ? text : (/\d+/.exec(text)?.[0] ?? text)
  }
  /** The company may have units that no dictionary knows. */
  const unitOf = ({ 报关单位: name }: Partial<CustomsFields>) =>
    (language === 'en' && units.find(({ cname }) => cname === name)?.ename) || say(name)
  // Terms are found by their Chinese name. If none matches, the text is printed as the user wrote
  // it.
  const payment = paymentTerms.find(({ cname }) => cname === info.中文付款方式)
  const way = [say(`${info.中文运输方式 ?? ''}##doc`), info.装运地, info.目的地, say(info.中文目的国)]
  return {
    company: company || head.name,
    address: [address, head.tel].filter(Boolean).join(', '),
    logo: head.logo,
    title: say('商业发票及装箱单'),
    wide: true,
    headLines: [
      ...labelled(
        party('发货人', '发货地址'),
        party('提单发货人', '提单发货地址'),
        party('收货人', '收货地址'),
        party('提单通知人'),
        party('客户名', '客户地址', '客户电话'),
      ),
      ...joinLabelled(
        told('单号'),
        [say('日期'), today()],
        ...['订单号', '提单号', '提单类型', '信用证号'].map(told),
        [say('预计装运日期##loading'), info.预计装运日期],
        told('申报日期'),
      ),
      ...joinLabelled(
        [say('运输方式'), way.filter(Boolean).join(', ')],
        ...['贸易术语', '运费支付', '装箱方式', '贸易类型'].map(told),
        [say('付款方式'), (language === 'en' && payment?.ename) || info.中文付款方式],
      ),
    ],
    ...tableOf(
      rows,
      [say('HS编码'), (one) => one.HS编码],
      [say('报关品名'), nameOf],
      [say('报关规格'), (one) => joinTexts(one.报关规格, language === 'zh' && one.报关要素)],
      [say('境内货源地'), source],
      [say('数量'), (one) => amount(one.报关数量)],
      [say('单位'), unitOf],
      [say('单价'), (one) => amount(one.报关单价, 4, roundPrice), true],
      [say('金额'), (one) => amount(one.分项总价, 2), true],
      [say('箱数'), (one) => amount(one.包装数量)],
      [say('净重(kg)'), (one) => amount(one.分项净重)],
      [say('毛重(kg)'), (one) => amount(one.分项毛重)],
      [say('体积(m³)'), (one) => amount(one.分项体积, 3)],
    ),
    total: [`${say('合计')} ${currency}`, sumOf(rows, (one) => amount(one.分项总价, 2) ?? 0)],
    terms: [
      ...labelled(
        [say('货物总描述'), info.货物总描述],
        [say('箱号铅封号'), [...new Set(list.map((one) => one.箱号铅封号))].filter(Boolean).join(', ')],
        [say('总费用'), !costs && info.总费用],
      ),
      ...joinLabelled(
        [say('包装总数量'), info.产品包装总数量 && `${info.产品包装总数量} ${say(info.中文总包装方式)}`],
        [say('毛重(kg)'), info.产品总毛重],
        [say('净重(kg)'), info.产品总净重],
        [say('体积(m³)'), amount(info.产品总体积, 3)],
        [say('原产国'), [...new Set(list.map((one) => say(one.原产国)))].filter(Boolean).join(', ')],
      ),
      ...labelled([say('唛头'), info.产品唛头]),
    ],
    signers: head.stamp ? [{ stamp: head.stamp }] : [],
  }
}

actions({
  'waybill/getClearanceProduct'(call) {
    const waybill = visibleWaybill(call, call.id)
    const lines = waybillProducts.by('waybillid', waybill.id)
    // Lines may come from several orders; the first that has a letterhead decides.
    const headid = lines.map(({ offer_id }) => offers.get(offer_id)?.headid).find(Boolean)
    return data({ ...customsData(waybill, call), headid } satisfies CustomsData)
  },
  'waybill/getClearanceProduct3': (call) => data(bySupplier(visibleWaybill(call, call.id))),
  'waybill/saveClearanceInfo'(call) {
    const { data: info, productlist: productList } = call.args
    const waybill = editableWaybill(call, info?.id)
    // An earlier entry passes its id on below, so that saving again updates it.
    const [stored] = clearances.by('waybillid', waybill.id)
    // Calculated in Chinese whatever the user reads, so the stored basis for later comparisons
    // doesn't depend on who saves.
    const proposed = readIn('zh', () => proposedData(waybill, call))
    // Save the proposed texts first: those that come back unchanged from a user who reads English then stay Chinese.
    const { id } = clearances.save({ ...proposed, ...stored, waybillid: waybill.id, proposed })
    // The user's version goes in second and replaces data and list, while the proposal saved just
    // before stays.
    clearances.save({ id, data: info, productList })
    return done()
  },
  async 'waybill/exportClearanceInfo'(call) {
    const { data: info, productlist, templist, head } = call.args
    const { id: waybillInfoid, waybillCode, currencyEname } = editableWaybill(call, info?.id)
    const paper = paperOf(call.language, info, productlist, head, currencyEname)
    for (const template of templist as DocTemplate[]) {
      // All templates share one paper and are made one after another. If one fails, the notes
      // already added for earlier templates remain.
      const file = await makeDocument(template, waybillCode, paper)
      waybillNotes.add({ waybillInfoid, type: '其他', content: template.name, file, createTime: dayjs().unix() })
    }
    return done()
  },
})
