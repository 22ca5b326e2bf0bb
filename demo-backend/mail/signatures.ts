/*
 * Lists, saves and removes the caller's signatures; an id from the caller passes through ownRecord
 * before anything is changed.
 */
import { actions, data, done } from '../actions'
import { ownRecord } from '../people'
import { signatures } from './records'

actions({
  'email/getallemailsign': ({ user }) => data(signatures.by('user_id', user.id)),
  'email/addsign'(call) {
    const { id, name, content, default: preset = 0 } = call.args
    const fields = { name, content, default: preset, user_id: call.user.id }
    // user_id comes from the session's user, not from the arguments.
    return data(signatures.save({ id: id && ownRecord(call, signatures, id).id, ...fields }))
  },
  'email/delemailsign'(call) {
    signatures.remove(ownRecord(call, signatures, call.id).id)
    return done()
  },
})
