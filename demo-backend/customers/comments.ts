/*
 * Handlers that list, add, change and delete the notes kept for a customer. Requests that name a
 * note go through `visibleComment`, which finds the row and then its customer; the others ask
 * `visibleCompany` directly.
 */
import { actions, data, done, refuse, type Call } from '../actions'
import { trimmed } from '../texts'
import { now } from '../time'
import { visibleCompany } from './access'
import { comments, type StoredComment } from './records'

function visibleComment(call: Call, id: unknown): StoredComment {
  const comment = comments.get(id) ?? refuse('附件不存在或已被删除')
  // The result is unused: the call stands here for its check alone, so a note is only reached
  // through its customer.
  visibleCompany(call, comment.companyid)
  return comment
}

actions({
  'CompanyComment/gets'(call) {
    const { id } = visibleCompany(call, call.args.company_id)
    return data(comments.filter(({ companyid }) => companyid === id).reverse())
  },

  /** Adds a note for each file, or one without a file. */
  'CompanyComment/add2'(call) {
    const companyid = visibleCompany(call, call.args.companyid).id
    const content = trimmed(call.args.content) || refuse('请输入内容')
    // With no files the list is `[null]`, so the loop below still stores one note, with `file`
    // null.
    const files: StoredComment['file'][] = call.args.filelist?.length ? call.args.filelist : [null]
    const stored = files.map((file) => {
      const kept = file && { name: file.name, url: file.url, size: file.size }
      return comments.add({ companyid, content, file: kept, gmt_create: now() })
    })
    return data(stored)
  },

  /** Changes the text of a note. Its file stays. */
  'CompanyComment/add'(call) {
    const { id } = visibleComment(call, call.id)
    return data(comments.save({ id, content: trimmed(call.args.content) || refuse('请输入内容') }))
  },

  'CompanyComment/del'(call) {
    comments.remove(visibleComment(call, call.id).id)
    return done()
  },
})
