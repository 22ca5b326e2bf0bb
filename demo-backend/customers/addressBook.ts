/*
 * Lists, stores and deletes the entries of an address book. Entries marked 公开 are listed for other
 * users too, the rest only for their owner. Changing and deleting pass through `ownAddress`, which
 * refuses entries of somebody else, public ones included.
 */
import { actions, data, done, refuse, type Call } from '../actions'
import { userName } from '../people'
import { trimmed } from '../texts'
import { matchesSearch } from './companyMatch'
import { addressContacts, type StoredAddress } from './records'

function ownAddress({ user }: Call, id: unknown, refusal: string): StoredAddress {
  const entry = addressContacts.get(id) ?? refuse('联系人不存在或已被删除')
  return entry.user_id === user.id ? entry : refuse(refusal)
}

actions({
  'contact/getlist'({ args, user }) {
    const list = addressContacts
      .filter(({ attr, user_id }) => attr === '公开' || user_id === user.id)
      .filter(({ name, company, email, phone, department }) =>
        matchesSearch(args.keyword, name, company, email, phone, department),
      )
    return data({ list: list.map((entry) => ({ ...entry, user_cname: userName(entry.user_id) })).reverse() })
  },

  'contact/addContact'(call) {
    const { id, name, company, email, phone, department, type, attr, remark } = call.args
    if (!trimmed(name)) refuse('请输入姓名')
    // Anything but 私有 is stored as 公开, so an entry sent without `attr` is visible to others.
    const fields = {
      name,
      company,
      email,
      phone,
      department,
      type,
      attr: attr === '私有' ? attr : '公开',
      remark,
    } as const
    // Without an id the entry is new and belongs to the caller.
    if (!id) return data(addressContacts.add({ ...fields, user_id: call.user.id }))
    return data(addressContacts.save({ ...fields, id: ownAddress(call, id, '不能修改他人的通讯录').id }))
  },

  'contact/delContact'(call) {
    addressContacts.remove(ownAddress(call, call.id, '不能删除他人的通讯录').id)
    return done()
  },
})
