// @vitest-environment happy-dom
import { openScreen, press, rowOf, see, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { changeTask, getTasks } from './log.api'
import TaskLog from './TaskLog.vue'

useOwnService()

test('a mailing on its way is followed without a search', async () => {
  await openScreen(TaskLog, { as: 'sales' })
  expect(rowOf('春季预订').textContent).toContain('排队发送')
  const { data } = await getTasks({ index: 1, size: 10, name: '春季预订', to: '', daterange: [], from: '', isopen: 0 })
  // Paused through the API and not by a button, so the row can change only if the list reads the
  // tasks again by itself.
  await changeTask(data!.list[0].id, 'suspend')
  await vi.waitFor(() => expect(rowOf('春季预订').textContent).toContain('已暂停'))
})

test('a finished mailing of which a letter leaves again is on its way again', async () => {
  await openScreen(TaskLog, { as: 'sales' })
  expect(rowOf('买家集团').textContent).toContain('已结束')
  await press('买家集团')
  // The row is kept as an element because sending again removes the very text by which it was
  // found.
  const letter = rowOf('邮箱不存在')
  await press('操作', letter)
  await press('重新发送')
  await see('任务设置为待发送状态')
  expect(letter.textContent).toContain('待发送')
  expect(letter.textContent).not.toContain('邮箱不存在')
  // The list behind the letters must follow, too: its row was 已结束 before.
  expect(rowOf('买家集团').textContent).toContain('排队发送')
})
