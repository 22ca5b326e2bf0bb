// @vitest-environment happy-dom
import { choose, fill, openScreen, press, see, settled, useOwnService } from '@build/openScreen'
import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { addLeads, fromSender, getLeads, type UnfamiliarContact } from '@/customers'
import { saveCompany } from '@/customers/customers.api'
import { mailAddress } from '../address'
import PersonCard, { type ShownPerson } from './PersonCard.vue'

vi.mock('@/customers/customers.api', async (original) => {
  const actual = await original<typeof import('@/customers/customers.api')>()
  return { ...actual, getLeads: vi.fn(actual.getLeads), saveCompany: vi.fn(actual.saveCompany) }
})

useOwnService({ DEMO_ANSWERS: 'whole' })

const host = reactive({ modelValue: undefined as ShownPerson | undefined })
const update = { 'onUpdate:modelValue': (shown?: ShownPerson) => (host.modelValue = shown) }
const openCard = (as: string) => openScreen({ setup: () => () => h(PersonCard, { ...host, ...update }) }, { as })
/** Presses "客户建档" on the card of a mail's sender. */
async function addCustomer(sender: string) {
  host.modelValue = { person: mailAddress(sender), x: 0, y: 0 }
  await settled()
  await press('客户建档')
}

test('a sender who is a lead becomes a customer with all that is known of his company', async () => {
  const falkhaven: UnfamiliarContact = { company_name: 'Falkhaven AB', country: '瑞典', engine: '展会' }
  await openCard('sales')
  await addLeads([{ ...falkhaven, email: 'nina@falkhaven.example', contact_person: "A colleague's Nina" }])
  await openCard('manager')
  await addLeads([
    { ...falkhaven, email: 'Nina@falkhaven.example', phone: '+46 8 123', remark: 'Wants samples' },
    { ...falkhaven, email: 'nina@falkhaven.example', contact_person: 'N. Falk', position: 'Buyer' },
    { ...falkhaven, email: 'otto@falkhaven.example', contact_person: 'Otto' },
    { company_name: 'Annina Ltd', email: 'annina@falkhaven.example' },
  ])
  await addCustomer('Nina Falk<nina@falkhaven.example>')
  await choose('级别', 'D 意向客户')
  await press('保存客户资料')
  await see('成功添加2个联系人')
  const [{ company, contacts }] = vi.mocked(saveCompany).mock.lastCall!
  expect(company).toMatchObject({ name: 'Falkhaven AB', remark: 'Wants samples' })
  const nina = { email: 'nina@falkhaven.example', name: 'N. Falk', phone: '+46 8 123', position: 'Buyer' }
  expect(contacts).toMatchObject([nina, { name: 'Otto' }])
  const { data } = await getLeads({ keyword: 'falkhaven' })
  expect(data!.list.map((lead) => lead.contact_person || lead.company_name).sort()).toEqual([
    "A colleague's Nina",
    'Annina Ltd',
  ])
})

test('what is known of a lead is left out if it fails to come, or comes after the user has gone on', async () => {
  await openCard('sales')
  /** Opens the form for a sender, and returns a function that lets the service answer what it knows of him. */
  async function addSlowly(email: string) {
    let answer!: (reply: Awaited<ReturnType<typeof getLeads>>) => void
    vi.mocked(getLeads).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    await addCustomer(email)
    return async (remark = 'A lead') => {
      answer({ kind: 'data', ok: true, data: { list: [{ id: 1, email, remark }], total: 1 } })
      await settled()
    }
  }
  const remark = () => [...document.querySelectorAll('textarea')].map(({ value }) => value).join('')
  const asks = () => document.body.textContent.includes('有内容尚未保存')

  for (const note of ['A lead', 'Corrected meanwhile']) {
    const answerAnn = await addSlowly('ann@late.example')
    expect(remark()).not.toBe(note)
    await answerAnn(note)
    expect(remark()).toBe(note)
    await press('关闭')
  }

  const answerBea = await addSlowly('bea@late.example')
  await press('关闭')
  const answerCleo = await addSlowly('cleo@late.example')
  await answerBea()
  expect([remark(), asks()]).toEqual(['', false])

  await fill('公司名', 'Typed')
  await answerCleo()
  expect([remark(), asks()]).toEqual(['', false])
  await fill('公司名', '')
  await press('关闭')

  vi.mocked(getLeads).mockRejectedValueOnce(new Error('lost'))
  await addCustomer('dora@late.example')
  await see('1个联系人')
  expect([remark(), asks()]).toEqual(['', false])
})

test('a sender who was added to a stored customer begins a new one', () => {
  const contacts = [{ email: 'ann@stored.example' }]
  const last = { stored: { company: {}, customerList: [] } as never, contacts }
  expect(fromSender(contacts[0], last)).not.toHaveProperty('stored')
})

test('if the user keeps the text typed for another sender, the next click asks again', async () => {
  await openCard('sales')
  const asks = () => document.body.textContent.includes('有内容尚未保存')
  await addCustomer('ann@kept.example')
  await fill('公司名', 'Typed for Ann')
  await press('关闭')
  for (const answer of ['Cancel', 'OK']) {
    await addCustomer('bea@kept.example')
    expect(asks()).toBe(true)
    await press(answer)
    if (answer === 'Cancel') await press('关闭')
  }
})
