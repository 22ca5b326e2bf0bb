// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import ElementPlus, { ElMessageBox } from 'element-plus'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { useRootStore } from '@/foundation'
import { NumberField } from '@/foundation/kit'
import type { ReceiptRow } from '../finance.types'
import { getReceipt, getReceiptChoices, saveReceipt } from './receipts.api'
import ReceiptForm from './ReceiptForm.vue'

// Nothing of the real module is left, so a test has to supply each answer the form waits for.
vi.mock('./receipts.api', () => ({ getReceipt: vi.fn(), getReceiptChoices: vi.fn(), saveReceipt: vi.fn() }))
vi.mock('@/foundation/session/rights', () => ({ useRights: () => ({ isFinance: true }) }))
// The rest of the module stays real. The single option has id 7, which the first test sets as
// `countryid` to get the name 挪威 sent along.
vi.mock('@/foundation/server/options', async (original) => ({
  ...(await original<object>()),
  useOptions: () => ref([{ id: 7, countryCname: '挪威', allName: '挪威' }]),
}))

const filled = { currencyEname: 'USD', exchangeRate: 7.1, payName: 'ACME', receiveAccount: '1(Bank)' }

/**
 * Holds for every later read of the choices until it is called again; a form that has already read
 * them must read again to notice.
 */
function rate(exchangeRate: number) {
  const choices = { banklist: [], paynamelist: [], currencylist: [{ ename: 'USD', exchangeRate }] }
  vi.mocked(getReceiptChoices).mockResolvedValue({ kind: 'data', ok: true, data: choices })
}
/**
 * Starts from 7.1 each time, so the 0.9 that one test sets doesn't carry over to the next form.
 */
async function open(props: { receipt?: ReceiptRow; outgoing?: boolean }) {
  rate(7.1)
  const form = mount(ReceiptForm, { props, global: { plugins: [ElementPlus, createPinia()] } })
  await flushPromises()
  // Found by position: the amount is the form's second number field, so adding or moving such a
  // field breaks this.
  const amount = form.findAllComponents(NumberField)[1]
  const submit = async (money: number) => {
    amount.vm.$emit('update:modelValue', money)
    await form.get('form').trigger('submit')
    // Saving is over once the loading mark is gone; the flush after it lets what follows the
    // answer finish too.
    await vi.waitFor(() => expect(form.find('.is-loading').exists()).toBe(false))
    await flushPromises()
  }
  return { form, amount, submit }
}

test('money that went out is sent below 0, and stays as it was typed when it is refused', async () => {
  const { form, amount, submit } = await open({ outgoing: true })
  Object.assign((form.vm as unknown as { receipt: object }).receipt, filled, { countryid: 7 })
  vi.mocked(saveReceipt).mockResolvedValueOnce({ kind: 'refused', ok: false, text: '' })
  await submit(100)
  expect(amount.props('modelValue')).toBe(100)
  vi.mocked(saveReceipt).mockResolvedValueOnce({ kind: 'done', ok: true })
  // The company reckons in euros from now on.
  rate(0.9)
  useRootStore().setBasicCurrency('EUR')
  await submit(100)
  // Both attempts must send -100. If the form had turned its own value negative for the refused
  // attempt, the field would no longer show the 100 that was typed. The rates 7.1 and 0.9 show
  // that the choices were read anew after the base currency changed.
  const sent = vi
    .mocked(saveReceipt)
    .mock.calls.map(([{ money, countryName, exchangeRate }]) => [money, countryName, exchangeRate])
  expect(sent).toEqual([
    [-100, '挪威', 7.1],
    [-100, '挪威', 0.9],
  ])
  // Once stored, the amount is cleared, whereas the refusal above left it in place.
  expect(amount.props('modelValue')).toBeUndefined()
})

test('the listed row follows the typing, and has its stored values back when nothing is saved', async () => {
  // The form writes into `receipt`, so the expected values are kept in an object of their own.
  const stored = { ...filled, id: 5, registrationDate: '2026-05-04', money: -30, filelist: [] } as unknown as ReceiptRow
  const receipt = reactive({ ...stored })
  const first = await open({ receipt })
  first.amount.vm.$emit('update:modelValue', 40)
  expect(receipt.money).toBe(40)
  // Closing without saving must undo the 40 and bring back -30.
  first.form.unmount()
  expect(receipt).toEqual(stored)

  // A colleague has corrected the payer meanwhile.
  vi.mocked(getReceipt).mockResolvedValue({ kind: 'data', ok: true, data: { ...stored, payName: 'ACME Ltd' } })
  vi.mocked(saveReceipt).mockResolvedValueOnce({ kind: 'done', ok: true })
  const second = await open({ receipt })
  // Typed as a new one is: without its sign.
  vi.spyOn(ElMessageBox, 'confirm').mockRejectedValueOnce('cancel')
  // Calls from the earlier test count as well, so the number is taken just before submitting and
  // compared after it.
  const sent = vi.mocked(saveReceipt).mock.calls.length
  // The stored amount is -30, so 50 has the opposite sign; the question is declined and nothing
  // may be sent.
  await second.submit(50)
  expect(saveReceipt).toHaveBeenCalledTimes(sent)
  await second.submit(-50)
  second.form.unmount()
  // `getReceipt` still answers -30, so -50 can only be the saved input, which closing must not
  // undo, while the payer's name comes from that answer.
  expect(receipt).toMatchObject({ money: -50, payName: 'ACME Ltd' })
})
