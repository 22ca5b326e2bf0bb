/*
 * Tells the client whether the caller's customsAuth is exactly 1.
 */
import { actions, data } from './actions'

actions({
  'LocalCustoms/checkPermission': ({ user }) => data(user.customsAuth === 1),
})
