// @vitest-environment happy-dom
import { openScreen, press, settled } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import type { DispatchLineRow } from '../shipping.types'
import { addReturn } from './dispatch.api'
import ReturnDialog from './ReturnDialog.vue'

// Types quantities into the return dialog with the keyboard and checks what is handed to
// addReturn. The spy replaces its reply with a refusal, so nothing is stored.
vi.mock('./dispatch.api', { spy: true })

test('quantities that come back are typed down, and only the button stores them', async () => {
  vi.mocked(addReturn).mockResolvedValue({ kind: 'refused', ok: false, text: '' })
  const sent = [10, 240, 5000].map((count, id) => ({ dispatchProductid: id, dispatchProductCount: count }))
  await openScreen(ReturnDialog, { as: 'merchandiser', props: { lines: sent as DispatchLineRow[] } })
  document.querySelector<HTMLElement>('tbody [aria-label="退货数量"]')!.focus()
  // The focused field is looked up anew in each round, because Enter has to move the focus to the
  // next row. If it stayed, the three quantities would overwrite each other.
  for (const count of ['3', '4', '5']) {
    const field = document.activeElement as HTMLInputElement
    field.value = count
    field.dispatchEvent(new Event('input'))
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))
    await settled()
  }
  expect(addReturn).not.toHaveBeenCalled()
  await press('提交')
  expect(vi.mocked(addReturn).mock.calls[0][1].map(({ count }) => count)).toEqual([3, 4, 5])
})
