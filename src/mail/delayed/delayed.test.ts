// @vitest-environment happy-dom
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import { fill, openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import DelayedList from './DelayedList.vue'

useOwnService()

test('a traveller moves a mail to a time by his own clock', async () => {
  // Must come before the screen opens and `soon` is formatted, so that both use this zone.
  vi.stubEnv('TZ', 'America/Los_Angeles')
  const page = await openScreen(DelayedList, { as: 'sales' })
  await press('修改发送时间', rowOf('待发送'))
  // The same text is typed and then expected in the list, so a shift between zones would show.
  const soon = dayjs().add(1, 'hour').format('YYYY-MM-DD HH:mm:ss')
  await fill('选择时间', soon)
  await press('确定')
  await see('修改成功')
  expect(page.text()).toContain(soon)
})
