// @vitest-environment happy-dom
import { fill, openScreen, press, see } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import type { OfferDetail } from '@/sales'
import { confirmCosts, getOffer } from './costs.api'
import CostDialog from './CostDialog.vue'

// The functions of this module answer only what the test tells them to.
vi.mock('./costs.api')

test('costs that the salesperson has changed since they were shown are not confirmed unseen', async () => {
  const found = (salemoney: number) => {
    const offer = { id: 1, offer_number: 'QT-1', approve_state: 1, total_money: 900 + salemoney }
    const costlist = [{ id: 5, cname: '运费', salemoney, mermoney: null, merremark: '' }]
    return { kind: 'data', ok: true, data: { offer, productlist: [], costlist } as unknown as OfferDetail } as const
  }
  // The first answer is what the dialog shows on opening. Later requests find the amount raised by
  // 10, as if it had been changed meanwhile.
  vi.mocked(getOffer).mockResolvedValueOnce(found(85.505)).mockResolvedValue(found(95.505))
  vi.mocked(confirmCosts).mockResolvedValue({ kind: 'done', ok: true })
  await openScreen(CostDialog, { as: 'merchandiser', props: { id: 1 } })
  await fill('确认金额', '85.505')
  // Not awaited yet, because the question that it raises must be answered first.
  const submit = press('提交新确认费用')
  await see('85.505 → 95.505')
  await press('OK')
  await submit
  expect(confirmCosts).not.toHaveBeenCalled()

  await press('提交新确认费用')
  // After the new amount was seen, the same press sends it, together with the 85.505 typed before.
  expect(vi.mocked(confirmCosts).mock.lastCall![1]).toMatchObject([{ id: 5, salemoney: 95.505, mermoney: 85.505 }])
})
