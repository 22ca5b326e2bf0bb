/*
 * Serves website messages, market inquiries and trade fair buyers to the users who work with them.
 * Actions on messages and inquiries first narrow the collection to what the caller may see and
 * look up a single record only within that selection. After a message is allotted or its spam
 * state changes, the stored record is saved first, then outdated notices are removed, and only
 * then may a salesperson be told. The notices carry the ids of their messages in `named`, which is
 * how both steps find out whom a notice still concerns. Customers are matched to inquiries and
 * buyers at each request and aren't stored with them.
 */
import type { FairBuyer } from '../../src/prospecting/incoming/fairs.api'
import type { MarketInquiry } from '../../src/prospecting/incoming/inquiries.api'
import type { WebsiteMessage } from '../../src/prospecting/incoming/messages.api'
import { messageCodes } from '../../src/foundation/util/messageKinds'
import { actions, data, done, refuse, type Call } from '../actions'
import { countryByCode } from '../countries'
import { mayOpenCompany, worksInSales } from '../customers/access'
import { companyMatcher } from '../customers/companyMatch'
import { companies } from '../customers/records'
import { among, holds, paged } from '../lists'
import { dismissMessages, messages, notify } from '../messages'
import { may, staffOf, userName, worksAs } from '../people'
import { collection, type Row } from '../records'

/**
 * The sender's place is kept as a country code and a city, because the text shown for it depends
 * on the language of each request. A `reveiveUserid` of 0 means that the message isn't allotted
 * yet.
 */
type StoredMessage = Omit<WebsiteMessage, 'reveiveUserid' | 'reveiveUserName' | 'ipAddress'> &
  Row & { reveiveUserid: number; country: string; city: string }
type StoredInquiry = Omit<MarketInquiry, 'contact' | 'userName'> & Row & { user_id: number; titleid: number }

export const websiteMessages = collection<StoredMessage>('websiteMessages')
export const marketInquiries = collection<StoredInquiry>('marketInquiries')
export const fairBuyers = collection<FairBuyer & Row>('fairBuyers')

/**
 * Takes the call first and the message second, so that `messageRow(call)` can be passed to `map`.
 * `country` and `city` are taken out of the message here and reach the client only within
 * `ipAddress`.
 */
const messageRow =
  ({ language }: Call) =>
  ({ country: code, city, ...message }: StoredMessage): WebsiteMessage => {
    const { countryCname, countryEname } = countryByCode(code)
    const ipAddress = `${language === 'en' ? countryEname : countryCname} ${city}`
    return { ...message, ipAddress, reveiveUserName: userName(message.reveiveUserid) }
  }

/** Users who may allot messages see all of them, other salespeople see their own and those not yet allotted. */
const visibleMessages = ({ user }: Call) =>
  websiteMessages.filter(
    ({ reveiveUserid }) =>
      may(user, 'allotInquiries') || (reveiveUserid ? reveiveUserid === user.id : worksInSales(user)),
  )
/**
 * An id that exists but isn't visible to the user is refused in the same way as an unknown one.
 */
const visibleMessage = (call: Call) => visibleMessages(call).find(({ id }) => id === call.id) ?? refuse('参数错误')

/** Tells a salesperson of a message that he has to answer. One unread notice stands for all of them. */
function tellSalesperson(userId: number, messageId: number) {
  const notices = messages.by('sourceType', messageCodes.websiteMessages)
  // The ids in the user's unread notice are carried over: if it names 5 and message 8 is added,
  // the next one names 5 and 8. A notice that was already read isn't continued, so the list then
  // starts with the new id alone.
  const { named = [] } = notices.find((notice) => notice.userId === userId && !notice.isSeen) ?? {}
  const text = { text: '有新的{}分配给您', values: ['网站留言'], keyword: '网站留言' }
  // All these notices share the `sourceid` 0, which `dismissOutdatedNotices` has to use as well.
  // An id may get into `named` twice, for instance if a message leaves the spam while its notice
  // stayed; the check of all ids gives the same result then.
  notify('websiteMessages', userId, { ...text, sourceid: 0, named: [...named, messageId] })
}

/** Removes notices whose messages were all given to somebody else or marked as spam. */
function dismissOutdatedNotices() {
  // A single message that is still the user's and isn't spam keeps the whole notice. A notice
  // without ids counts as outdated, because `every` is true for an empty list.
  dismissMessages('websiteMessages', 0, ({ userId, named = [] }) =>
    named.every((id) => {
      const { reveiveUserid, state } = websiteMessages.get(id)!
      return reveiveUserid !== userId || state === 1
    }),
  )
}

/** Adds the customer who has the buyer's mail address. */
function withCustomer(inquiries: StoredInquiry[], call: Call) {
  // One matcher serves all inquiries of the call.
  const findCompany = companyMatcher(call)
  return inquiries.map(({ user_id, ...inquiry }) => {
    const { company } = findCompany({ address: inquiry.contactEmail })
    // A user who may not open the customer still learns its name, but gets 0 instead of its id.
    const company_id = company && mayOpenCompany(call.user, companies.get(company.id)) ? company.id : 0
    const contact = company && { company_id, company_name: company.name }
    // Only the inquiry's own user receives its `titleid`, even where others see the inquiry
    // through `staffOf`.
    const titleid = user_id === call.user.id ? inquiry.titleid : undefined
    return { ...inquiry, titleid, contact, userName: userName(user_id) }
  })
}

function visibleInquiries({ user }: Call) {
  const staff = staffOf(user)
  return marketInquiries.filter(({ user_id }) => staff.has(user_id)).reverse()
}

actions({
  'Unfamiliar/getWebsiteMsgList'(call) {
    const { state, distributionState } = call.args
    // For `distributionState`, 1 stands for allotted messages and 0 for those that nobody has yet.
    const found = visibleMessages(call).filter(
      (message) => among(state, message.state) && among(distributionState, message.reveiveUserid ? 1 : 0),
    )
    return data(found.reverse().map(messageRow(call)))
  },
  'Unfamiliar/setWebsiteMsgTrash'(call) {
    // The old state is read before saving, because the condition below has to recognise the change
    // from spam back to normal.
    const { id, reveiveUserid, state: before } = visibleMessage(call)
    // Any number other than 0 marks the message as spam; a missing or unreadable value becomes 0.
    const { state } = websiteMessages.save({ id, state: Number(call.args.state) ? 1 : 0 })
    dismissOutdatedNotices()
    // Its notice was removed when the message was marked as spam.
    if (before && !state && reveiveUserid && reveiveUserid !== call.user.id) tellSalesperson(reveiveUserid, id)
    return done()
  },
  'Unfamiliar/allotWebsiteMsg'(call) {
    call.need('allotInquiries')
    const reveiveUserid = Number(call.args.reveiveUserid)
    if (!worksAs(reveiveUserid, 'sales')) refuse('请选择销售')
    const { id, reveiveUserid: before } = visibleMessage(call)
    const message = websiteMessages.save({ id, reveiveUserid, allotUserid: call.user.id })
    // This has to follow the save, since the check reads the owner from the stored message. With
    // the old owner still in place, his notice would stay.
    dismissOutdatedNotices()
    // Nobody is told if the message stays with the same person or if the caller takes it himself.
    if (reveiveUserid !== before && reveiveUserid !== call.user.id) tellSalesperson(reveiveUserid, id)
    return data(messageRow(call)(message))
  },

  'AliInquiry/getPageList'(call) {
    const { source, status } = call.args
    const found = visibleInquiries(call).filter(
      (inquiry) => among(source, inquiry.source) && among(status, inquiry.status),
    )
    return paged(withCustomer(found, call), call.args)
  },
  'AliInquiry/updateStatus'(call) {
    const inquiry = visibleInquiries(call).find(({ id }) => id === call.id) ?? refuse('参数错误')
    const status = [0, 1, 2].find((code) => code === Number(call.args.status)) as MarketInquiry['status']
    // `withCustomer` works on lists, so the single record is wrapped and unwrapped. The client
    // thus gets the same shape as in the page list.
    return data(withCustomer([marketInquiries.save({ id: inquiry.id, status })], call)[0])
  },

  'Exhibition/getIndustryList': () => data([...new Set(fairBuyers.rows.map(({ industry }) => industry))]),
  'Exhibition/getPageList'(call) {
    const { country, industry, product, year } = call.args
    const findCompany = companyMatcher(call)
    const found = fairBuyers.filter(
      (buyer) =>
        among(country, buyer.country) &&
        among(industry, buyer.industry) &&
        holds(product, buyer.product) &&
        among(year, buyer.collectYear),
    )
    const rows = found.map((buyer) => {
      // Name, website and mail address are all handed over, so the matcher has three ways to
      // recognise the buyer.
      const { company, unfamiliar } = findCompany({
        name: buyer.company,
        site: buyer.website,
        address: buyer.contactEmail,
      })
      // The client learns only whether there is a customer or a lead, not which one.
      return { ...buyer, existCompany: !!company, existUnfamiliar: !!unfamiliar }
    })
    return paged(rows, call.args)
  },
})
