/*
 * Answers the calls around writing mail: labels, signatures, contacts to choose from, big files,
 * text phrases and a generated letter. The `actions` blocks map call paths to handlers, which
 * reply through data or done and stop with refuse. Handlers that take the id of a label, signature
 * or big file from the call pass it through ownRecord before they change or delete the record. The
 * customer contact lists start from seenContacts, which settles what the caller may see;
 * ownedContacts and contactPage then leave out pool customers. A big file's expiry stands both in
 * its record and with the kept file, and renewed sets the two together.
 */
import dayjs from 'dayjs'
import { hasId } from '../../src/customers/ids'
import { customerVariables } from '../../src/devletters/variables'
import type {
  ContactPageQuery,
  ContactPageRow,
  ContactRow,
  MessageTemplate,
  SupplierContactRow,
  VariableEntry,
} from '../../src/mail/mail.types'
import { Refusal, actions, data, done, refuse, type Call } from '../actions'
import { maySeeCompany, maySeeContacts, visibleCompany } from '../customers/access'
import { companies, contacts } from '../customers/records'
import { firstDeal, lastContact } from '../customers/times'
import { countries } from '../countries'
import { ownRecord, variablesOf } from '../devletters/records'
import { marksMatch } from '../devletters/refusals'
import { escaped } from '../devletters/writing'
import { isKept, keepFileUntil, removeFile } from '../files'
import { supplierContacts, suppliers } from '../flow/records'
import { holds } from '../lists'
import { isActiveUser, isAdmin, staffOf, userName } from '../people'
import { idList, pageOf } from '../records'
import { companyLevels, users } from '../seed/organisation'
import { textIn } from '../texts'
import { now } from '../time'
import { accounts, bigFiles, mailLabels, phrases, phraseTypes, signatures, titleLabels } from './records'

const labelsOf = (userId: number) => mailLabels.by('user_id', userId).toSorted((one, other) => one.place - other.place)

/**
 * Trades places with the neighbour in the sorted list: step -1 goes towards the front, 1 towards
 * the end. For the first label and step -1 the index is -1, which has no entry, so the call is
 * refused; the same happens past the end.
 */
function moveLabel(call: Call, step: 1 | -1) {
  const label = ownRecord(call, mailLabels, call.id)
  const all = labelsOf(call.user.id)
  const other = all[all.indexOf(label) + step] ?? refuse('参数错误')
  // The second save reads label.place after the first one has run, so the trade relies on save
  // leaving the `label` object itself unchanged.
  mailLabels.save({ id: label.id, place: other.place })
  mailLabels.save({ id: other.id, place: label.place })
  return done()
}

actions({
  'email/getAllLabelList': ({ user }) => data(labelsOf(user.id)),
  'email/addLabel'(call) {
    const { id, name, color } = call.args
    if (!String(name ?? '').trim()) refuse('请输入标签名称')
    // An id means a change of an existing label: it passes ownRecord first, and neither the owner
    // nor the place is among the fields saved.
    if (id) return data(mailLabels.save({ id: ownRecord(call, mailLabels, id).id, name, color }))
    return data(mailLabels.add({ name, color, user_id: call.user.id, place: mailLabels.next }))
  },
  'email/delLabel'(call) {
    const { id } = ownRecord(call, mailLabels, call.id)
    // The attachments refer to the label by label_id, so they go with it; otherwise mails would
    // keep pointing to a label that is gone.
    titleLabels.remove(titleLabels.by('label_id', id).map((attached) => attached.id))
    mailLabels.remove(id)
    return done()
  },
  'email/uplabel': (call) => moveLabel(call, -1),
  'email/dwonlabel': (call) => moveLabel(call, 1),

  'email/getallemailsign': ({ user }) => data(signatures.by('user_id', user.id)),
  'email/addsign'(call) {
    const { id, name, content, default: preset = 0 } = call.args
    const fields = { name, content, default: preset, user_id: call.user.id }
    // Without an id ownRecord isn't asked, and the empty id goes to save with the fields. user_id
    // comes from the caller, not from the arguments.
    return data(signatures.save({ id: id && ownRecord(call, signatures, id).id, ...fields }))
  },
  'email/delemailsign'(call) {
    signatures.remove(ownRecord(call, signatures, call.id).id)
    return done()
  },
})

/** Contacts of customers that the caller may see; a pool customer's are everybody's, unless the organisation hides them. */
export function seenContacts({ user }: Pick<Call, 'user'>) {
  const staff = staffOf(user)
  // Contacts without an email or without an existing company drop out here, which is why
  // contactRow and pageRow can read contact.email with `!`.
  return contacts.rows.flatMap((contact) => {
    const company = companies.get(contact.company_id)
    if (!company || !contact.email) return []
    const seen = maySeeCompany(user, company, staff) && maySeeContacts({ user }, company)
    return seen ? [{ contact, company }] : []
  })
}

const contactRow = ({ contact, company }: ReturnType<typeof seenContacts>[number]): ContactRow => ({
  id: contact.id,
  email: contact.email!,
  name: contact.name ?? '',
  companyName: company.name,
  company_id: company.id,
  is_open: company.isOpen,
  userName: userName(company.user_id),
})

/**
 * These rows don't depend on the caller: a contact needs only an email and a supplier that exists.
 */
const supplierContactRows = () =>
  supplierContacts.rows.flatMap(({ id, name, email, supplierid }): SupplierContactRow[] => {
    const supplier = suppliers.get(supplierid)
    return email && supplier
      ? [{ id, name, email, companyName: supplier.companyName, supplierCompanyid: supplierid }]
      : []
  })

/**
 * Missing values become '', which also gives contactPage a text to compare when it sorts by such a
 * column.
 */
export const pageRow = ({ contact, company }: ReturnType<typeof seenContacts>[number]): ContactPageRow => ({
  id: contact.id,
  name: contact.name ?? '',
  email: contact.email!,
  position: contact.position ?? '',
  company_id: company.id,
  company_name: company.name,
  levelName: companyLevels.get(company.levelid)?.name ?? '',
  country_cname: countries.find(({ id }) => id === company.country_id)?.countryCname ?? '',
  userName: userName(company.user_id),
  jinzhan: company.jinzhan ?? '',
  last_contact: lastContact(company.id),
  effect: contact.effect ?? '',
  unsubscribe: contact.unsubscribe ?? '',
  bounce: contact.bounce ?? '',
  last_sendmail: contact.last_sendmail ?? '',
})

/** The contacts with these ids, without those of customers in the public pool. */
export const ownedContacts = (call: Pick<Call, 'user'>, ids: number[]) =>
  seenContacts(call).filter(({ contact, company }) => !company.isOpen && ids.includes(contact.id))

function contactPage(call: Call) {
  // With an id only that contact is looked up and the filters below don't apply. If the caller may
  // not see it, or its customer is in the pool, the page is empty rather than refused.
  if (call.id) return data(pageOf(ownedContacts(call, [call.id]).map(pageRow), call.args))
  const query = call.args as ContactPageQuery
  const levels = new Set(idList(query.level))
  const exact = ['jinzhan', 'type', 'source', 'industry'] as const
  const found = seenContacts(call).filter(({ contact, company }) => {
    // An empty effect counts as 未知: a search for 未知 finds it, and 排除无效 keeps it too.
    const effect = contact.effect || '未知'
    return (
      // Mailings don't go to customers in the public pool.
      !company.isOpen &&
      holds(query.keyword, contact.name, contact.email, contact.position, contact.phone) &&
      holds(query.companyKeyword, company.name, company.product, company.industry, company.source_detail) &&
      (!query.uidlist?.length || query.uidlist.includes(company.user_id)) &&
      (!query.focus || (query.focus === 'yes') === hasId(company.fouceids, call.user.id)) &&
      (!query.labelid || idList(company.labelids).includes(Number(query.labelid))) &&
      (!query.isDeal || (query.isDeal === '1') === !!firstDeal(company.id)) &&
      marksMatch(contact.bounce, query.bounce) &&
      marksMatch(contact.unsubscribe, query.unsubscribe) &&
      // Without a mail there was nothing to answer: here an empty field isn't 否.
      (!query.reply || (contact.reply || '未知') === query.reply) &&
      (!query.effect || (query.effect === '排除无效' ? effect !== '无效' : effect === query.effect)) &&
      (!levels.size || levels.has(company.levelid ?? 0) === (query.levelInvert !== '排除级别')) &&
      exact.every((key) => !query[key] || company[key] === query[key]) &&
      (!query.countryid || company.country_id === Number(query.countryid))
    )
  })
  const rows = found.map(pageRow)
  const key = query.orderby as keyof ContactPageRow
  const way = query.ordertype === 'desc' ? -1 : 1
  // Sorts before the page is cut, so the order runs across pages. Values are compared as text, and
  // an ordertype other than 'desc' means ascending; without one, the order of seenContacts stays.
  if (query.ordertype) rows.sort((one, other) => way * String(one[key]).localeCompare(String(other[key])))
  return data(pageOf(rows, query))
}

actions({
  'email/beforeWriteEmailInit'(call) {
    const { user } = call
    return data({
      item1: seenContacts(call).map((seen) => ({ ...contactRow(seen), user_id: seen.company.user_id })),
      item2: supplierContactRows().map(({ id, name, email }) => ({ id, name, email })),
      item3: users.filter(({ id }) => isActiveUser(id)).map(({ id, cname, email }) => ({ id, name: cname, email })),
      item4: signatures.by('user_id', user.id),
      item5: accounts
        .by('user_id', user.id)
        .toSorted((one, other) => one.place - other.place)
        .map(({ pwd: _, place: __, ...account }) => account),
    })
  },
  'company/getAllContactEmails': (call) => data(seenContacts(call).map(contactRow)),
  'supplier/getAllContactEmails': () => data(supplierContactRows()),
  'company/getContactPageList': contactPage,
  'company/canSee'(call) {
    // Being refused is a normal answer to this question, so a Refusal becomes code 1 with its
    // message in the caller's language. Other errors are thrown on, or a fault in the program
    // would look like a missing permission.
    try {
      visibleCompany(call, call.id)
      return data({ code: 2, msg: '' })
    } catch (refusal) {
      if (!(refusal instanceof Refusal)) throw refusal
      return data({ code: 1, msg: textIn(call.language, refusal.message, ...refusal.values) })
    }
  },
})

/**
 * In this format the order of the texts is the order of the times, which the sorting by expireTime
 * relies on. dayjs stays within the target month: three months after 30 November is the last day
 * of February.
 */
const lasting = () => dayjs().add(3, 'month').format('YYYY-MM-DD HH:mm:ss')
const fileRow = ({ id, ...file }: (typeof bigFiles.rows)[number]) => ({ ...file, source_id: id })
/** Lets the link of a big file last for three months from now. */
function renewed({ id, url }: (typeof bigFiles.rows)[number]) {
  // Computed once for both writes, so that the kept file and the record end at the same second.
  const expireTime = lasting()
  keepFileUntil(url, expireTime)
  return fileRow(bigFiles.save({ id, expireTime }))
}
/**
 * The whole list passes ownRecord before a caller of this function gets it, so a refused id stops
 * the action before the first file is renewed or deleted.
 */
const ownFiles = (call: Call) => idList(call.args.ids).map((id) => ownRecord(call, bigFiles, id))

actions({
  'bigfile/getPageList'({ user, args }) {
    // Given ids take the place of the keyword, which is then ignored.
    const wanted = idList(args.sourceids)
    const found = bigFiles
      .by('user_id', user.id)
      .filter(({ id, name }) => (wanted.length ? wanted.includes(id) : holds(args.keyword, name)))
      .toReversed()
    const key = args.sortby as 'createTime' | 'expireTime'
    const way = args.orderby === 'descending' ? -1 : 1
    // Without both a column and a direction, the reversed stored order stays. Sorting in place
    // doesn't touch the stored rows, because filter and toReversed have made a new array.
    if (args.sortby && args.orderby) found.sort((one, other) => way * one[key].localeCompare(other[key]))
    const { list, total } = pageOf(found, args)
    return data({ list: list.map(fileRow), total })
  },
  'bigfile/add'({ user, args: { name, url, size } }) {
    // Adding the same url again only renews the user's existing record: its name and size stay as
    // they were, and the isKept check is skipped, since the file is already this record's.
    const existing = bigFiles.by('url', url).find(({ user_id }) => user_id === user.id)
    // Big files are deleted, by their date or by the user: a file that another record uses must not become one.
    if (!existing && isKept(url)) refuse('参数错误')
    // The empty expireTime is a placeholder that renewed fills in on the next line.
    const { id } = existing ?? bigFiles.add({ name, url, size, user_id: user.id, createTime: now(), expireTime: '' })
    return data(renewed(bigFiles.get(id)!))
  },
  'bigfile/resetExpireTime': (call) => data(ownFiles(call).map(renewed)),
  /** Deletes big files; links to them in sent mails lead nowhere from then on. */
  'bigfile/del'(call) {
    for (const { id, url } of ownFiles(call)) {
      bigFiles.remove(id)
      removeFile(url)
    }
    return done()
  },
  'bigfile/rename'(call) {
    const { id, name } = ownRecord(call, bigFiles, call.id)
    const typed = String(call.args.value ?? '').trim() || refuse('请输入文件名')
    // The last extension of the old name is put back: 'catalogue.pdf' renamed to 'prices' becomes
    // 'prices.pdf', and of 'a.tar.gz' only '.gz' stays. A name without an extension gets nothing
    // added.
    bigFiles.save({ id, name: typed + (/\.\w+$/.exec(name)?.[0] ?? '') })
    return done()
  },
})

/** The customer's variables, and the user's own ones with their wordings. */
const variableEntries = ({ user, language }: Call): VariableEntry[] => [
  {
    label: textIn(language, '客户'),
    children: customerVariables.map((name) => ({ label: `{${textIn(language, name)}}` })),
  },
  ...variablesOf(user.id).flatMap(({ name, child }) =>
    child?.length ? { label: name, children: child.map(({ value }) => ({ label: value })) } : [],
  ),
]

actions({
  'textElement/getTextElementTypeList': () => data(phraseTypes.rows),
  'textElement/getTextElementList': (call) => data({ list: phrases.rows, results: variableEntries(call) }),
  'textElement/getTextElementListAlone': () => data(phrases.rows),
  'textElement/addTextElement'({ args: { phase, source, type } }) {
    if (!phase || !type) refuse('请输入语料内容和语料类型')
    return data(phrases.add({ phase, source, type }))
  },
  'textElement/deleteTextElement'({ id }) {
    phrases.remove(id)
    return data(id)
  },
  'textElement/newElementType'({ user, args }) {
    const typeName = String(args.typeName ?? '').trim() || refuse('请输入类型名称')
    // Compared after trimming, so spaces around a name don't make it a new type.
    if (phraseTypes.by('typeName', typeName).length) refuse('类型已存在')
    return data(phraseTypes.add({ typeName, createTime: now(), userId: user.id }))
  },
  'textElement/deleteType'({ id, user }) {
    const type = phraseTypes.get(id)
    // Types with a negative userId can't be deleted by anybody, not even an admin. The others can
    // be deleted by the user who made them or by an admin.
    if (!type || type.userId < 0 || (type.userId !== user.id && !isAdmin(user))) refuse('您没有权限执行此操作')
    phraseTypes.remove(id)
    return data(id)
  },

  /** Written in the language that the brief asks for, so untranslated. */
  'AiEmail/QuickGenerate'({ args }) {
    const { target, senderName, language, formatter, description, productInfo = [] } = args as MessageTemplate
    const chinese = language === '中文'
    // Products without a name get no sentence in the letter, though their pictures are still used
    // below, which go through the whole productInfo.
    const named = productInfo.filter(({ productName }) => productName)
    const offers = named.map(({ productName, productTags }) => {
      const merits = productTags.join(chinese ? '、' : ', ')
      const offer = chinese ? `向您推荐我们的${productName}` : `We would like to offer you our ${productName}`
      // Without tags `merits` is '' and the colon falls away: a Lamp tagged bright and cheap ends
      // in 'our Lamp: bright, cheap.', an untagged one in 'our Lamp.'
      return `${offer}${merits && (chinese ? `：${merits}` : `: ${merits}`)}${chinese ? '。' : '.'}`
    })
    const lines = chinese
      ? [`${target}，您好：`, description, ...offers, '期待您的回复。', senderName]
      : [`Dear ${target},`, description, ...offers, 'I look forward to your reply.', `Best regards, ${senderName}`]
    const subject = named[0]?.productName || (chinese ? '合作机会' : 'A new supplier for you')
    const written = lines.filter(Boolean)
    if (formatter !== 'html') return data({ subject, content: written.join('\n') })
    const pictures = productInfo.flatMap(({ pics }) => pics.map((url) => `<img src="${escaped(url)}" width="200">`))
    // The texts are escaped before the pictures are put in, or the img tags would show as text.
    // With a sender given, -2 places the pictures before the closing sentence and the sender's
    // line.
    const paragraphs = written.map(escaped).toSpliced(-2, 0, ...pictures)
    return data({ subject, content: `<p>${paragraphs.join('</p><p>')}</p>` })
  },
})
