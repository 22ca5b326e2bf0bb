/*
 * Books the assembly of kits out of the stock batches of their parts and reports on it. The list
 * and the preview both derive the possible number of kits from a kit's parts and the usable stock
 * in their batches. Booking runs through one function that finishes its checks before it writes
 * stock moves: one into a new batch of the kit, then one out of each batch used. These moves share
 * a code, and the detail action uses that code to get from an assembled batch back to what went
 * into it.
 */
import dayjs from 'dayjs'
import { nameWithCode } from '../../src/foundation/util/nameWithCode'
import type { AssembledBatch, AssemblyPart, AssemblyRequest } from '../../src/products/products.types'
import { actions, data, done, refuse } from '../actions'
import { roundFloat, sumOf } from '../flow/amounts'
import { moveRow } from '../flow/goods'
import { listBatches, listProducts } from '../flow/lists/products'
import { checkUsable, moveStock } from '../flow/moves'
import { assemblyIn, assemblyOut, stockMoves, type StoredMove, type StoredProduct } from '../flow/records'
import { may, userName } from '../people'
import type { User } from '../seed/organisation'
import { partsOf } from './kits'
import { productOf } from './save'
import { batchOf, needStockRight } from './stock'

/**
 * The parts line's quantity, which is the amount needed for one kit, is passed on as bom_quantity.
 */
const partsWithBatches = (kit: StoredProduct, user: User) =>
  partsOf(kit, user).map(({ child_product_id, quantity, ...part }) => {
    const batches = listBatches({ productid: child_product_id, haveUsableSurplus: 1 }).map(
      ({ id, batch, usableNum }) => ({ id, batch, usable_num: usableNum }),
    )
    // usable_num stands after the spread, so it is the sum of the batches listed here even if the
    // part has a figure of that name.
    return { ...part, bom_quantity: quantity, usable_num: sumOf(batches, ({ usable_num }) => usable_num), batches }
  })

/**
 * The scarcest part sets the limit: 10 usable at 3 per kit allow 3 kits and 8 at 2 allow 4, so the
 * result is 3. The quotient is rounded before the floor because 0.3 / 0.1 gives
 * 2.9999999999999996, which would lose a kit. Without parts Math.min would return Infinity, hence
 * the 0.
 */
const possibleCount = (parts: Pick<AssemblyPart, 'usable_num' | 'bom_quantity'>[]) =>
  parts.length
    ? Math.min(...parts.map(({ usable_num, bom_quantity }) => Math.floor(roundFloat(usable_num / bom_quantity))))
    : 0

/** All movements are booked, or none: only the first, into the kit's batch, can still be refused after the checks. */
export function assemble({ product_id, ...request }: AssemblyRequest, user: User, createTime = dayjs().unix()) {
  const kit = productOf(product_id)
  const num = Number(request.num)
  // Written as a negation so that NaN, from a number that can't be parsed, is refused too.
  if (!(num > 0)) refuse('组合数量必须大于 0')
  const parts = partsOf(kit, user)
  if (!parts.length) refuse('组合产品没有配置子产品')
  const sources = request.sources.map((source) => ({ batch: batchOf(source.warebatch_id), num: Number(source.num) }))
  const isPart = (productid: number) => parts.some(({ child_product_id }) => child_product_id === productid)
  const batches = new Set(sources.map(({ batch }) => batch.id))
  // A batch may be named only once. Usable stock is checked source by source, so two entries for
  // one batch could each pass and together take more than it holds.
  if (batches.size < sources.length || !sources.every((source) => source.num > 0 && isPart(source.batch.productid))) {
    refuse('参数错误')
  }
  // The batches chosen for a part must add up to exactly what the kits need: at 2 per kit, 5 kits
  // take 10, for instance 6 from one batch and 4 from another. A part without any source is
  // refused here as well.
  for (const part of parts) {
    const { child_product_id, quantity } = part
    const partSources = sources.filter(({ batch }) => batch.productid === child_product_id)
    if (sumOf(partSources, (source) => source.num) !== roundFloat(quantity * num))
      refuse('{}的批次使用数量与BOM用量不一致', nameWithCode(part))
  }
  for (const source of sources) checkUsable(source.batch, source.num)

  // With 57 as the next number, an assembly on 5 March 2024 gets ZZ2403050057. Padding doesn't
  // cut, so numbers above 9999 make the code longer. It is read once, before booking, so that all
  // moves carry the same code.
  const purchaseCode = `ZZ${dayjs.unix(createTime).format('YYMMDD')}${String(stockMoves.next).padStart(4, '0')}`
  const origin = { purchaseCode, user_id: user.id, createTime }
  // The price of one kit is the cost of its parts: 10 pieces at 3 and 5 pieces at 4, made into 5
  // kits, give 50 / 5 = 10.
  const price = roundFloat(sumOf(sources, (source) => source.num * source.batch.price) / num)
  moveStock({ productid: kit.id, batch: purchaseCode, price, vatrate: kit.VAT_rate ?? 0 }, num, {
    ...origin,
    type: assemblyIn,
  })
  // Parts leave the stock as negative numbers; the detail action turns them positive again.
  for (const source of sources) moveStock(source.batch, -source.num, { ...origin, type: assemblyOut })
}

// Kits of which not even one can be assembled are left out of the list.
actions({
  'ware/combinationProducts': (call) =>
    data(
      listProducts({ is_combo: 1, is_del: '0' }, call)
        .map((kit) => ({
          product_id: kit.id,
          cname: kit.cname,
          ename: kit.ename,
          product_code: kit.productCode,
          model_number: kit.model_number,
          standard: kit.standard,
          unit_cname: kit.unitCname,
          unit_ename: kit.unitEname,
          max_num: possibleCount(partsWithBatches(kit, call.user)),
        }))
        .filter(({ max_num }) => max_num > 0),
    ),
  'ware/combProductPreview'({ args, user }) {
    const kit = productOf(args.product_id)
    const { id, cname, ename, productCode } = kit
    const children = partsWithBatches(kit, user)
    return data({ parent_product: { id, cname, ename, productCode }, max_num: possibleCount(children), children })
  },
  'ware/combineProduct'(call) {
    // The right must be checked here, since assemble itself checks none.
    needStockRight(call)
    assemble(call.args as AssemblyRequest, call.user)
    return done()
  },
  'ware/assemblyDetail'(call) {
    const output = stockMoves.by('warebatchid', Number(call.args.warebatchId)).find(({ type }) => type === assemblyIn)
    // A batch that didn't come from an assembly is answered with null instead of a refusal.
    if (!output) return data(null)
    const batchOfMove = (move: StoredMove): AssembledBatch & { model_number: string } => {
      const { cname, productCode, model_number, batch, num, price, code } = moveRow(move)
      return {
        cname,
        product_code: productCode,
        model_number,
        batch,
        num: Math.abs(num),
        inout_code: code,
        price: may(call.user, 'seeStockPrices') ? price : null,
      }
    }
    // The kit's own move has the same code as those of its parts, so the sources are told apart by
    // their type.
    return data({
      conversion_code: output.purchaseCode,
      user_name: userName(output.user_id),
      create_time: output.createTime,
      output: batchOfMove(output),
      sources: stockMoves
        .by('purchaseCode', output.purchaseCode)
        .filter(({ type }) => type === assemblyOut)
        .map(batchOfMove),
    })
  },
})
