/*
 * Registers an empty set of actions, so it adds none.
 */
import { actions } from './actions'

actions({})
