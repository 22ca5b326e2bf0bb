/*
 * Adds, removes, renames and reorders the files of products, under one right for all of it. A file
 * belongs to its product through source_id, and the order of the stored rows decides which picture
 * comes first.
 */
import type { ProductFile } from '../../src/products/products.types'
import { actions, data, done, refuse } from '../actions'
import { parseForm } from '../flow/forms'
import { productFiles, products } from '../flow/records'
import { trimmed } from '../texts'

const fileOf = (id: unknown) => productFiles.get(id) ?? refuse('文件不存在')

actions({
  'product/uploadProductFile2'({ args, need }) {
    need('manageProductFiles')
    const { id: source_id } = products.get(args.source_id) ?? refuse('产品不存在或已被删除')
    // Any type other than a picture is stored as an attachment.
    const type: ProductFile['type'] = args.type === '图片' ? '图片' : '附件'
    // The type and the product's id follow the form's fields, so the values worked out above win
    // over sent ones.
    return data(productFiles.add({ ...parseForm({ name: '', url: '', size: 0 }, args), type, source_id }))
  },
  'product/delProductFile2'({ id, need }) {
    need('manageProductFiles')
    productFiles.remove(fileOf(id).id)
    return done()
  },
  /** The first picture is the main one. */
  'product/toppingProductFile'({ id, need }) {
    need('manageProductFiles')
    const file = fileOf(id)
    // Compares the row objects themselves, so the lookup and the index must hand out the same
    // object. With files 3, 5 and 8, choosing 5 leads to the order 5, 3, 8.
    const others = productFiles.by('source_id', file.source_id).filter((other) => other !== file)
    // Add all again, with their old ids: files are shown in this order.
    productFiles.remove([file, ...others].map((row) => row.id))
    for (const row of [file, ...others]) productFiles.add(row)
    return data(file)
  },
  'setting/updateFileName'({ id, args, need }) {
    need('manageProductFiles')
    const name = trimmed(args.name)
    if (!name) refuse('请输入名称')
    return data(productFiles.save({ id: fileOf(id).id, name }))
  },
})
