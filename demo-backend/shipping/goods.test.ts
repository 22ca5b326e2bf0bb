import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { companies } from '../customers/records'
import { offerCosts, offers } from '../flow/records'
import { issueToken } from '../login'
import { addOrder } from '../seed/documents'
import { startService } from '../service'

let service: Awaited<ReturnType<typeof startService>>
beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  service = await startService()
})
afterAll(() => service.stop())

const [sales, merchandiser] = [3, 5]

/** What the service gives, or the text with which it refuses. */
async function ask(userId: number, action: string, body?: object) {
  const response = await fetch(`${service.origin}/api/${action}`, {
    method: body ? 'POST' : 'GET',
    headers: { token: issueToken(userId), 'content-type': 'application/json', 'accept-language': 'zh-CN' },
    body: body && JSON.stringify(body),
  })
  const { Data, state_text } = await response.json()
  return Data ?? state_text
}
const customer = () => companies.find(({ user_id }) => user_id === sales)!.id

test('costs are confirmed by a merchandiser alone: as entered, or with amounts of his own, among them 0', async () => {
  const wait = (key: string) =>
    addOrder(
      key,
      { company_id: customer(), gmt_create: '2026-05-04 10:00:00', approve_state: 1 },
      [{ product_id: 1, amount: 10 }],
      [{ salemoney: 300 }, { salemoney: 50 }],
    )
  const amounts = (id: number) => offerCosts.by('offer_id', id).map(({ mermoney }) => mermoney)

  const { id } = wait('kept')
  await ask(sales, `offer/confirmCostAll/${id}`)
  expect(amounts(id)).toEqual([null, null])
  await ask(merchandiser, `offer/confirmCostAll/${id}`)
  expect([amounts(id), offers.get(id)!.approve_state]).toEqual([[300, 50], 2])

  const other = wait('changed')
  const [first, second] = offerCosts.by('offer_id', other.id)
  const confirm = (...costlist: object[]) => ask(merchandiser, 'offer/confirmCost', { offerid: other.id, costlist })
  expect(await confirm({ ...first, mermoney: '320' }, second)).toBe('请输入费用')
  expect(offers.get(other.id)!.approve_state).toBe(1)
  await confirm({ ...first, mermoney: '320' }, { ...second, mermoney: 0 }, { cname: '报关费', mermoney: 0 })
  expect([amounts(other.id), offers.get(other.id)!.approve_state]).toEqual([[320, 0, 0], 2])
})
