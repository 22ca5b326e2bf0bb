/*
 * Keeps a user's mail labels in an order of his own: labels are listed by `place`, and moving one
 * trades its place with that of its neighbour. Changes to an existing label go through ownRecord
 * first, and deleting one also removes its attachments to mails.
 */
import { actions, data, done, refuse, type Call } from '../actions'
import { ownRecord } from '../people'
import { trimmed } from '../texts'
import { mailLabels, titleLabels } from './records'

const labelsOf = (userId: number) => mailLabels.by('user_id', userId).toSorted((one, other) => one.place - other.place)

function moveLabel(call: Call, step: 1 | -1) {
  const label = ownRecord(call, mailLabels, call.id)
  const all = labelsOf(call.user.id)
  // Beyond either end of the list there is no entry, so moving the first label up or the last one
  // down is refused.
  const other = all[all.indexOf(label) + step] ?? refuse('参数错误')
  mailLabels.save({ id: label.id, place: other.place })
  mailLabels.save({ id: other.id, place: label.place })
  return done()
}

actions({
  'email/getAllLabelList': ({ user }) => data(labelsOf(user.id)),
  'email/addLabel'(call) {
    const { id, name, color } = call.args
    if (!trimmed(name)) refuse('请输入标签名称')
    if (id) return data(mailLabels.save({ id: ownRecord(call, mailLabels, id).id, name, color }))
    return data(mailLabels.add({ name, color, user_id: call.user.id, place: mailLabels.next }))
  },
  'email/delLabel'(call) {
    const { id } = ownRecord(call, mailLabels, call.id)
    titleLabels.remove(titleLabels.by('label_id', id).map((attached) => attached.id))
    mailLabels.remove(id)
    return done()
  },
  'email/uplabel': (call) => moveLabel(call, -1),
  'email/dwonlabel': (call) => moveLabel(call, 1),
})
