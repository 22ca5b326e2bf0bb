// @vitest-environment happy-dom
import { openScreen, rowOf, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { changeTask, getTasks } from './log.api'
import TaskLog from './TaskLog.vue'

useOwnService()

test('a mailing on its way is followed without a search', async () => {
  await openScreen(TaskLog, { as: 'sales' })
  expect(rowOf('春季预订').textContent).toContain('排队发送')
  const { data } = await getTasks({ index: 1, size: 10, name: '春季预订', to: '', daterange: [], from: '', isopen: 0 })
  await changeTask(data!.list[0].id, 'suspend')
  await vi.waitFor(() => expect(rowOf('春季预订').textContent).toContain('已暂停'), { timeout: 15_000, interval: 500 })
})
