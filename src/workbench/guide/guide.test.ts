/*
 * Checks that a step finds the last menu entry with its route and type.
 */
import { expect, test } from 'vitest'
import { menuEntry } from './menuEntry'

const item = (route: string, query = {}) => ({ route, query })
/**
 * The type is a number in some entries and text in another; both must match a numeric step.
 */
const menu = [
  { child: [item('customerlist'), item('offeradd', { type: 1 }), item('offeradd', { type: '3' })] },
  { child: [item('offeradd', { type: 2 }), item('customerlist', { from: 'later' })] },
]

test.each([
  [{ route: 'customerlist' }, menu[1].child[1]],
  [{ route: 'offeradd', type: 3 }, menu[0].child[2]],
  [{ route: 'dispatchadd' }, undefined],
])('%o finds its entry in the menu', (step, item) => {
  expect(menuEntry(menu, step)?.item).toBe(item)
})
