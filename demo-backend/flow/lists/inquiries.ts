/*
 * Joins each inquiry line with its inquiry and product into one flat row, then filters and sorts
 * these rows for a user. The joining comes before most of the tests, because they read fields from
 * all three records. The inquiry type in the query decides whether rows are limited to the user's
 * own.
 */
import type { InquiryQuery } from '../../../src/sales/inquiries/inquiries.api'
import type { InquiryLine, InquiryLineRow } from '../../../src/sales/sales.types'
import { userName } from '../../people'
import { inquiries, inquiryFiles, inquiryProducts, products, type Stored } from '../records'
import { among, holds, ofId } from '../../lists'
import type { Asker } from './conditions'

/** A line with its inquiry and its product. */
export function inquiryRow(line: Stored<InquiryLine>): InquiryLineRow {
  // Both the inquiry and the product must exist, or reading their fields throws. listInquiries
  // drops lines without a product before it calls this.
  const inquiry = inquiries.get(line.inquiryid)!
  const { cname, productCode, model_number, standard, unitCname, unitEname, price_term } = products.get(line.productid)!
  const { inquiryCode, userid, anUserid, market, deliveryPoints, createTime } = inquiry
  return {
    ...line,
    cname,
    productCode,
    model_number,
    standard,
    unitCname,
    unitEname,
    tradeTerms: price_term,
    inquiryCode,
    userid,
    anUserid,
    market,
    deliveryPoints,
    createTime,
    userName: userName(userid),
    anUsername: userName(anUserid),
    inquiryRemark: inquiry.remark,
    atthCount: inquiryFiles.by('source_id', inquiry.id).length,
  }
}

/** The newest inquiry first, its goods in their order. */
export function listInquiries(query: Partial<InquiryQuery>, { user }: Asker): InquiryLineRow[] {
  // Types 1 and 2 are the user's own inquiries, 3 and 4 those that he answers; 1 and 3 have no answer yet.
  const userFields = { 1: 'userid', 2: 'userid', 3: 'anUserid', 4: 'anUserid' } as const
  // Stays undefined for a missing or other type, and then rows of all users are listed.
  const userField = userFields[Number(query.type) as keyof typeof userFields]
  // An even type wants an answer time and an odd one wants none: type 4 keeps the rows that this
  // user has answered. The sort compares inquiry ids only, and as it is stable, lines of one
  // inquiry keep their stored order.
  return inquiryProducts.rows
    .filter(({ productid }) => products.get(productid))
    .map(inquiryRow)
    .filter(
      (row) =>
        holds(query.keyword, row.cname, row.model_number, row.standard) &&
        holds(query.inquiryCode, row.inquiryCode) &&
        among(query.reply, row.anTime ? 'yes' : 'no') &&
        ofId(query.anUserid, row.anUserid) &&
        ofId(query.productid, row.productid) &&
        (!userField || (row[userField] === user.id && !!row.anTime === (Number(query.type) % 2 === 0))),
    )
    .sort((one, other) => other.inquiryid - one.inquiryid)
}
