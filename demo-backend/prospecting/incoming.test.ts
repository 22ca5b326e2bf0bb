// @vitest-environment node
import { expect, test } from 'vitest'
import { useDemoService } from '../useDemoService'
import { websiteMessages } from './incoming'

const { ask } = useDemoService()
const [manager, sales, sales2] = [2, 3, 4]

test('one notice tells a salesperson of the website messages that he was given; it goes when they are given to another one', async () => {
  // The steps below need at least two messages that nobody has been given yet and that aren't
  // marked as spam.
  const [first, second] = websiteMessages.filter(({ reveiveUserid, state }) => !reveiveUserid && !state)
  const allot = (id: number, reveiveUserid: number) => ask(manager, 'Unfamiliar/allotWebsiteMsg', { id, reveiveUserid })
  const notices = async (userId: number) => {
    const { list } = await ask(userId, 'messagecenter/getlist', { type: 48 })
    return list.flatMap(({ title, isSeen }: { title: string; isSeen: 0 | 1 }) => (isSeen ? [] : title))
  }
  await allot(first.id, sales)
  await allot(second.id, sales)
  expect(await notices(sales)).toEqual(['有新的网站留言分配给您'])
  // The first salesperson keeps his notice here, because the second message is still his.
  await allot(first.id, sales2)
  expect([await notices(sales), await notices(sales2)]).toEqual([
    ['有新的网站留言分配给您'],
    ['有新的网站留言分配给您'],
  ])
  // Spam counts like a message given away. With the first message passed on as well, the first
  // salesperson's notice has nothing left to stand for. The manager gets none, since he allots
  // that message to himself.
  await ask(manager, 'Unfamiliar/setWebsiteMsgTrash', { id: second.id, state: 1 })
  await allot(first.id, manager)
  expect([await notices(sales), await notices(sales2), await notices(manager)]).toEqual([[], [], []])
  await ask(manager, 'Unfamiliar/setWebsiteMsgTrash', { id: second.id, state: 0 })
  expect(await notices(sales)).toEqual(['有新的网站留言分配给您'])
})
