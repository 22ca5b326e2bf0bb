/*
 * Handles money received: receipts are registered, corrected, imported, exported and deleted here,
 * claimed for orders and shipments, and set beside the payments that orders still expect. A typed
 * form and an imported row both end in `register`, which stores the receipt and either claims it
 * by its number or announces it. An import first compares its rows with the stored receipts, so
 * that a payment isn't registered twice. The handlers share the stored `collects` and `claims`,
 * and a correction must undo claims, save the receipt and claim again in that order.
 */
import dayjs from 'dayjs'
import type { ReceiptRow } from '../../src/finance/finance.types'
import { payable } from '../../src/foundation/util/decimals'
import { offerStates } from '../../src/foundation/util/stateCodes'
import { actions, data, done, pages, refuse, type Call } from '../actions'
import { countries, countryColumn } from '../countries'
import { worksOnOffer } from '../flow/access'
import { sumOf } from '../flow/amounts'
import { checkBooksOpen } from '../flow/books'
import { receiptFigures } from '../flow/cash'
import { claim, claimsWith, editableClaim, notifyOfUndone, undoClaim, undoClaims } from '../flow/claims'
import { parseForm } from '../flow/forms'
import { paged } from '../lists'
import { expectedReceiptsOf, listClaims, listReceipts } from '../flow/lists/finance'
import { claimByNumber } from '../flow/numberedReceipts'
import { dismissReceiptMessages, notifyOfReceipt, renamePayer } from '../flow/payers'
import { claims, collects, offers, preReceives, type StoredReceipt } from '../flow/records'
import { offerRow } from '../flow/sums'
import { banks, currencyList } from '../flow/terms'
import { importRows, templateFile, type ImportColumn } from '../imports'
import { exportSheet, type CellValue } from '../sheets'
import { compareStatement, type StatementRow } from './statements'

/**
 * The fields of a receipt form with their empty values, used for typed forms and imported rows
 * alike. Its keys also limit which `field` an import column may name. `filelist` and `statement`
 * aren't part of it: the handlers add them.
 */
export const emptyReceipt = {
  collectCode2: '',
  registrationDate: '',
  currencyEname: '',
  exchangeRate: 0,
  money: 0,
  payName: '',
  payAccount: '',
  receiveAccount: '',
  countryid: 0,
  countryName: '',
  payMethod: '',
  purpose: '',
  remark: '',
}

function register(form: Omit<StoredReceipt, 'id' | 'collectCode' | 'user_id'>, call: Call) {
  // Joins the day and the collection's `next` number, padded to at least three digits: 7 on 5
  // March 2024 gives SK240305007, and 1234 gives SK2403051234, uncut.
  const collectCode = `SK${dayjs().format('YYMMDD')}${String(collects.next).padStart(3, '0')}`
  const receipt = collects.add({ ...form, collectCode, user_id: call.user.id })
  // A receipt that finds its claim by number needs nobody to claim it, so only the others are
  // announced.
  if (!claimByNumber(receipt, call)) notifyOfReceipt(receipt, call)
}

/** A bank account as receipts name it. */
const accountName = ({ account_no, name, other }: (typeof banks.rows)[number]) =>
  `${account_no}(${name})${other && `(${other})`}`
/**
 * Finds a bank account by its number, with blanks or without. Spreadsheets keep 15 digits of a number that isn't text.
 */
function accountOf(number: string) {
  const bare = (text: string) => text.replace(/[\s-]/g, '').toLowerCase()
  // Puts 0 for each digit after the first 15, as a spreadsheet does: 1234567890123456789 becomes
  // 1234567890123450000. A number with a letter among its first 15 characters stays as it is.
  const kept = (digits: string) => digits.replace(/(?<=^\d{15,})\d/g, '0')
  const isWritten = (account: string) => [account, kept(account)].includes(bare(number))
  const accounts = banks.filter(({ account_no }) => isWritten(bare(account_no)))
  // Two accounts that differ only after the 15th digit both match a rounded number. No account is
  // returned then, rather than the wrong one.
  return accounts.length === 1 ? accountName(accounts[0]) : undefined
}

const templateName = '沃岚德收款导入模板.xlsx'
/**
 * Both the import and its template use this list. A title must stay unique, as the import looks up
 * the cells of a row by it.
 */
const importColumns: (ImportColumn & { field: keyof typeof emptyReceipt })[] = [
  { title: '收款日期', field: 'registrationDate', required: true, holds: 'day' },
  { title: '币种', field: 'currencyEname', required: true, values: () => currencyList().map(({ ename }) => ename) },
  { title: '金额', field: 'money', required: true, holds: 'number', isMoney: true },
  { title: '付款人', field: 'payName', required: true, width: 30 },
  {
    title: '收款账号',
    field: 'receiveAccount',
    required: true,
    width: 40,
    // Offers the same texts that `accountOf` returns. As a function, it reads the bank accounts at
    // the time of use, not when the server starts.
    values: () => banks.rows.map(accountName),
    find: accountOf,
  },
  { title: '自定义单号', field: 'collectCode2', holds: 'text' },
  { title: '汇率', field: 'exchangeRate', holds: 'number' },
  { ...countryColumn, field: 'countryName' },
  { title: '付款方式##method', field: 'payMethod' },
  { title: '付款账号', field: 'payAccount' },
  { title: '用途', field: 'purpose' },
  { title: '备注', field: 'remark' },
]

/** The words by which banks tell what was paid out from what was received, beside a single column of amounts. Untranslated. */
const [paidOut, received] = [
  '借 借方 支 支出 付 付出 付款 出 出账 转出 汇出 往账 d dr debit out outgoing withdrawal -',
  '贷 贷方 收 收入 收款 入 入账 转入 汇入 来账 c cr credit in incoming deposit +',
].map((words) => words.split(' '))
/** Refuses a bank statement with fees and payments to others: they would become receipts. */
function checkMarks(heading: string, texts: string[]) {
  // Blank cells don't count as a mark, and a dot is dropped so that "dr." is found as "dr".
  const marks = [...new Set(texts)].filter(Boolean).map((text) => text.replace('.', ''))
  // Needs exactly two different marks, one from each list: a column with 借 and 贷 is refused, one
  // with only 贷 passes, and so does one with a third text.
  const isMarked =
    marks.length === 2 && [paidOut, received].every((words) => marks.some((mark) => words.includes(mark)))
  // Customers have classes such as C and D.
  if (isMarked && !/客户|级|customer|class|grade|level/i.test(heading))
    refuse('“{}”列中有支出，请只保留收入的行再导入', heading)
}

/**
 * Each title stands beside the function for its cells, so headings and values can't get out of
 * step when a column is added or moved.
 */
type Columns<Row> = [title: string, value: (row: Row) => CellValue][]
const sheet = <Row>(name: string, columns: Columns<Row>, rows: Row[], call: Call) =>
  exportSheet(
    call,
    name,
    columns.map(([title]) => title),
    rows.map((row) => columns.map(([, value]) => value(row))),
  )

/** The payments that the user's orders still expect, the next one first. Refused orders expect none. */
function expectedReceipts({ user, language }: Call) {
  const works = worksOnOffer(user)
  // An order can have several expected payments. Without the set, it would come up once for each
  // of them, and `expectedReceiptsOf` would list them all each time.
  return [...new Set(preReceives.rows.map(({ offer_id }) => offer_id))]
    .map((id) => offers.get(id)!)
    .filter((offer) => offer.approve_state !== offerStates.refused && works(offer))
    .flatMap((offer) => {
      const row = offerRow(offer, language)
      const { offer_number, companyName, currencyEname, total_money, receiveMoney, userName, gmt_create } = row
      const about = { offer_number, companyName, currencyEname, total_money, receiveMoney, userName }
      return expectedReceiptsOf(row)
        .filter(({ isPaid }) => !isPaid)
        .map(({ receiving_money, oper_date, remark }) => ({
          ...about,
          offer_gmt_create: gmt_create,
          receiving_money,
          oper_date,
          remark,
        }))
    })
    .sort((one, other) => one.oper_date.localeCompare(other.oper_date))
}

actions({
  'collect/beforeAdd': () =>
    data({
      banklist: banks.rows,
      paynamelist: [...new Set(collects.rows.map(({ payName }) => payName))].filter(Boolean),
      currencylist: currencyList(),
    }),
  'collect/getCollectList2': (call) => paged(listReceipts(call.args, call), call.args),
  'collect/addCollect'(call) {
    call.need('account')
    const { newreceive, filelist = [] } = call.args
    const form = { ...parseForm(emptyReceipt, newreceive), filelist }
    // A negative amount is allowed, as it is a refund; only zero is refused. The rate is tested by
    // `!(… > 0)` so that NaN fails too.
    if (!form.registrationDate || !form.currencyEname || !form.money || !(form.exchangeRate > 0)) refuse('参数错误')
    if (!newreceive.id) {
      register(form, call)
      return done()
    }
    const receipt = collects.get(newreceive.id) ?? refuse('收款不存在或已被删除')
    const own = claims.by('collectid', receipt.id).slice()
    // Claims that were made by the receipt's number are made anew when number or amount are corrected.
    const isOther = form.collectCode2 !== receipt.collectCode2 || form.money !== receipt.money
    // Only claims made by number are given up, and only if number or amount differ. Those in
    // `kept` survive the correction, so the new amount must cover them.
    const bound = own.filter(({ byNumber }) => byNumber && isOther)
    const kept = own.filter((claim) => !bound.includes(claim))
    // Orders and shipments are summed apart, because the same money can be claimed in both. With
    // 700 claimed in each, an amount of 800 is enough; with 900 in either, it is refused.
    const claimedIn = (book: 'offer_id' | 'waybillid') => sumOf(kept, (claim) => (claim[book] ? claim.money : 0))
    // The product is positive only if both have the same sign, so a receipt with claims can't be
    // turned into a refund, nor the reverse.
    const fits = (claimed: number) => claimed * form.money > 0 && Math.abs(claimed) <= Math.abs(form.money)
    if ([claimedIn('offer_id'), claimedIn('waybillid')].some((claimed) => claimed && !fits(claimed)))
      refuse('收款金额不能小于已认领金额')
    const isRevalued = receipt.currencyEname !== form.currencyEname || receipt.exchangeRate !== form.exchangeRate
    // Another currency or rate changes the worth of every claim, so all their books are checked;
    // otherwise only those of the claims about to be undone. This stands before the first change,
    // so that a refusal here leaves everything as it was.
    for (const claim of isRevalued ? own : bound) checkBooksOpen(claim)

    const isRenamed = form.payName !== receipt.payName
    const isCorrected = isRenamed || form.collectCode2 !== receipt.collectCode2
    const isRefund = form.money < 0
    if (bound.length) undoClaims(bound)
    if (isRenamed) renamePayer(receipt, form.payName)
    const changed = collects.save({ ...form, id: receipt.id })
    // Messages are out of date once payer or number change, or a receipt becomes a refund or the
    // reverse. They go before new ones are sent below.
    if (isCorrected || isRefund !== receipt.money < 0) dismissReceiptMessages(receipt)
    // Compares sizes without signs: a refund corrected from -100 to -150 is raised as well.
    const isRaised = Math.abs(form.money) > Math.abs(receipt.money)
    const isBound = isOther && claimByNumber(changed, call)
    const made = claims.by('collectid', receipt.id).filter(({ byNumber }) => byNumber)
    // New claims keep the date of the old one, so that its month is corrected and not the current one.
    if (bound.length) for (const { id } of made) claims.save({ id, createTime: bound[0].createTime })
    // Tells only of claims that didn't come back. If the amount is corrected from 1000 to 1200 and
    // order 5 is claimed by number again, its old claim isn't reported.
    notifyOfUndone(
      bound.filter(
        (old) => !made.some((claim) => claim.offer_id === old.offer_id && claim.waybillid === old.waybillid),
      ),
      call,
    )
    // Announces the receipt again if there may be something to claim: its amount grew, it lost
    // claims by number, or it was corrected and has no other claims.
    if (!isBound && (isRaised || bound.length || (isCorrected && !kept.length))) notifyOfReceipt(changed, call)
    return done()
  },
  'collect/importCollectList'(call) {
    call.need('account')
    // Gathers all rows, because equal payments can only be told apart when the whole statement is
    // compared. This relies on every row being read before the first returned function runs:
    // `compared` is made once, and a row added later would be missing from it.
    const statement: StatementRow[] = []
    let compared: ReturnType<typeof compareStatement> | undefined
    const rules = { columns: importColumns, kind: 'receiptImport' as const, whole: true, checkOther: checkMarks }
    return importRows(call, rules, ({ cells }, _further, warn) => {
      const given = Object.fromEntries(importColumns.map(({ title, field }) => [field, cells[title] ?? '']))
      // Keeps the day of a date with a time: "2024-03-05 14:20" becomes "2024-03-05".
      const form = parseForm(emptyReceipt, { ...given, registrationDate: cells.收款日期.slice(0, 10) })
      const currency = currencyList().find(({ ename }) => ename === form.currencyEname)!
      const country = countries.find(({ countryCname }) => countryCname === form.countryName)
      if (!form.money) refuse('请输入金额')
      const { registrationDate, payName, currencyEname, money, collectCode2 } = form
      // This very object is the key in `compared`, so it must not be copied. It is also stored as
      // the receipt's `statement`, by which later imports find it.
      const row = { registrationDate, payName, currencyEname, money, collectCode2 }
      statement.push(row)
      return () => {
        compared ??= compareStatement(statement)
        // A `same` receipt only gets its `statement`, unless it has one, and no second receipt is
        // made. A `similar` one merely causes a warning: the row is registered all the same.
        const { same, similar } = compared.get(row)!
        // Once finance corrects the receipt, it no longer looks like this row.
        if (same) return void collects.save({ id: same.id, statement: same.statement ?? row })
        if (similar) warn('{}：可能与{}的收款{}重复，请核对', payName, similar.registrationDate, similar.collectCode)
        // An empty or zero rate falls back to the currency's own.
        const exchangeRate = form.exchangeRate || currency.exchangeRate
        register({ ...form, exchangeRate, countryid: country?.id ?? 0, filelist: [], statement: row }, call)
        return ['{}导入成功', form.payName]
      }
    })
  },
  'collect/exportCollectList'(call) {
    const columns: Columns<ReceiptRow> = [
      ['收款单号', (row) => row.collectCode],
      ['自定义单号', (row) => row.collectCode2],
      ['收款日期', (row) => row.registrationDate],
      ['币种', (row) => row.currencyEname],
      ['金额', (row) => row.money],
      ['汇率', (row) => row.exchangeRate],
      ['订单认领金额', (row) => row.offerReceiveMoney],
      ['出运认领金额', (row) => row.waybillReceiveMoney],
      ['登记人', (row) => row.userName],
      ['付款人', (row) => row.payName],
      ['国家地区', (row) => row.countryName],
      ['付款方式##method', (row) => row.payMethod],
      ['付款账号', (row) => row.payAccount],
      ['收款账号', (row) => row.receiveAccount],
      ['用途', (row) => row.purpose],
      ['备注', (row) => row.remark],
    ]
    // Takes the rows of the list without `paged`, so the sheet isn't limited to the page on view.
    return sheet('收款列表', columns, listReceipts(call.args, call), call)
  },
  'collect/delCollect'(call) {
    call.need('account')
    if (claims.by('collectid', call.id).length) refuse('收款已被认领，不能删除')
    // Fetched before the removal, as its messages can't be dismissed without it.
    const receipt = collects.get(call.id)
    collects.remove(call.id)
    if (receipt) dismissReceiptMessages(receipt)
    return done()
  },

  /** Code 2 asks for a confirmation: an order or shipment would get more than its total. */
  'collect/receive'(call) {
    const { collectId, targetlist, isOverReceiveConfirmed } = call.args
    if (!targetlist?.length) refuse('请选择订单或出运')
    // Only a literal `true` counts as confirmation.
    if (!claim(collectId, targetlist, call, isOverReceiveConfirmed === true)) return data({ code: 2 })
    // Read after the claim, so that the figures sent back include it.
    const receipt = collects.get(collectId)!
    return data({ code: 1, data: { collect: { ...receipt, ...receiptFigures(receipt) } } })
  },
  'collect/getOfferReceiveMoneyList': (call) => paged(listClaims('offer_id', call.args, call), call.args),
  'collect/getWaybillReceiveMoneyList': (call) => paged(listClaims('waybillid', call.args, call), call.args),
  'collect/updateReceiveTime'(call) {
    const time = dayjs(call.args.createTime)
    if (!time.isValid()) refuse('请输入正确的时间')
    // One change can concern several claims, which all get the same time, in Unix seconds.
    for (const { id } of claimsWith(editableClaim(call.id, call))) claims.save({ id, createTime: time.unix() })
    return data(time.unix())
  },
  'collect/cancelReceiveMoney'(call) {
    undoClaim(call.id, call)
    return done()
  },

  'offer/getPreReceiveList': (call) => data(expectedReceipts(call)),
  'offer/exportPreReceiveList'(call) {
    const columns: Columns<ReturnType<typeof expectedReceipts>[number]> = [
      ['单号', (row) => row.offer_number],
      ['公司名', (row) => row.companyName],
      ['币种', (row) => row.currencyEname],
      ['总金额', (row) => payable(row.total_money)],
      ['已收款', (row) => row.receiveMoney],
      ['预计收款', (row) => row.receiving_money],
      ['预计日期', (row) => row.oper_date],
      ['备注', (row) => row.remark],
    ]
    return sheet('预计收款', columns, expectedReceipts(call), call)
  },
})

pages({
  ['assets/' + templateName]: () => templateFile(templateName, importColumns),
})
