// @vitest-environment happy-dom
import { openScreen } from '@build/openScreen'
import { expect, test } from 'vitest'
import type { MailTitle, TitleContact } from '../mail.types'
import TitleRow from './TitleRow.vue'

/**
 * Must be the id of the user whom `as: 'sales'` signs in, or the second case would show a
 * colleague's customer.
 */
const me = 3

test('a mail says whose customer has written; one in the pool is nobody’s', async () => {
  const badgeOf = async (contact: Partial<TitleContact>) => {
    // The contact is JSON text inside the title, not an object.
    const title = {
      id: 1,
      box_cn: '收件箱',
      tag: '',
      labels: [],
      contact: JSON.stringify(contact),
    } as Partial<MailTitle>
    const page = await openScreen(TitleRow, {
      as: 'sales',
      props: { title, actions: {}, selected: false, current: false },
    })
    return page.find('.badge').attributes('title')
  }
  expect(await badgeOf({ user_id: '', is_open: 1 })).toBe('公海客户')
  expect(await badgeOf({ user_id: me, is_open: 0 })).toBe('我的客户')
  // An id other than the user's own stands for a colleague.
  expect(await badgeOf({ user_id: me + 1, is_open: 0 })).toBe('同事客户')
})
