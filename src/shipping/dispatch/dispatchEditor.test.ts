// @vitest-environment happy-dom
import { fill, openScreen, press, settled } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { getWaitingGoods, readPurchases } from './dispatch.api'
import DispatchEditor from './DispatchEditor.vue'

// Checks that a late reply to the automatic matching doesn't replace a binding made by hand. The
// spies keep the real functions, so only the replies overridden below differ.
vi.mock('./dispatch.api', { spy: true })

test('what is bound by hand while the lines are being matched stays', async () => {
  await openScreen(DispatchEditor, { as: 'merchandiser' })
  const waiting = (await getWaitingGoods({})).data!
  const line = waiting.find(({ keyongcaigou }) => keyongcaigou > 10)!
  vi.mocked(getWaitingGoods).mockResolvedValueOnce({ kind: 'data', ok: true, data: [line] })
  const page = await openScreen(DispatchEditor, { as: 'merchandiser', query: { cmd: 'dispatchadd', id: 1 } })
  const bound = () => /已绑定采购单 [\d,.]+/.exec(page.text())?.[0]

  const bought = await readPurchases(line)
  let answer = () => {}
  // Holds back just one reply, the one for the automatic matching; later reads run normally, so
  // the dialog can still list its purchases.
  vi.mocked(readPurchases).mockReturnValueOnce(new Promise((take) => (answer = () => take(bought))))
  await press('采购自动匹配')
  await press('绑定采购单')
  await fill('绑定数量', '1')
  await press('绑定')
  const byHand = bound()
  // Without this check, two missing bindings would compare as equal at the end.
  expect(byHand).toBeDefined()
  answer()
  await settled()
  expect(bound()).toBe(byHand)
})
