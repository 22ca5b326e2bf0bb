/*
 * Answers the list requests for products, batches and stock movements: each handler takes its rows
 * from a flow function and pages them, and rows of batches and movements first pass through
 * redactCosts with the user who asks. The details request returns a product's pictures and
 * attachments unpaged.
 */
import type { ProductQuery } from '../../src/products/products.types'
import { actions, data } from '../actions'
import { filesOf, redactCosts } from '../flow/goods'
import { paged } from '../lists'
import { listBatches, listMoves, listProducts } from '../flow/lists/products'

actions({
  'product/getProductList': (call) => paged(listProducts(call.args, call), call.args),
  async 'product/getProductList2'(call) {
    const query: ProductQuery = JSON.parse(call.args.query ?? '{}')
    const [picture] = call.files
    // Without an uploaded file, `content` is undefined, and the search gets no picture.
    const content = picture && Buffer.from(await picture.arrayBuffer())
    return paged(listProducts(query, call, content), query)
  },
  'product/getProductOtherinfo': ({ id }) =>
    data({ piclist: filesOf(id, '图片'), attachmentlist: filesOf(id, '附件') }),
  /** One product's batches come oldest first; in the list of all, the latest movement comes first. */
  'product/getProStock'({ args, user }) {
    const batches = listBatches(args)
    if (!args.productid) batches.sort((one, other) => other.updateTime.localeCompare(one.updateTime))
    return paged(redactCosts(user, batches), args)
  },
  'ware/getProstockLog': ({ args, user }) => paged(redactCosts(user, listMoves(args)), args),
})
