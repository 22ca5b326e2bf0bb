import { expect, test } from 'vitest'
import { companies, contactsOf, leads } from './customers/records'
import { suppliers } from './flow/records'
import { contactsOf as contactsOfSupplier } from './purchasing/suppliers'
import { randomBetween, randomItem, restartRandom } from './random'
import { sheetFile } from './sheets'
import { useDemoService } from './useDemoService'

const { ask } = useDemoService()

interface Person {
  company: string
  name: string
  email: string
  phone: string
}
const fields = ['name', 'email', 'phone'] as const
const chance = (percent: number) => randomBetween(1, 100) <= percent
const newNumber = () => `+49 40 ${randomBetween(100_000, 999_999)}`

/** The people of a company. Some have only the number of its switchboard. */
function peopleOf(company: string) {
  const switchboard = newNumber()
  return ['Ann', 'Ben', 'Carl', 'Dora'].slice(0, randomBetween(2, 4)).map((name) => {
    const phone = randomItem([switchboard, switchboard, newNumber(), ''])
    return { company, name, email: `${name.toLowerCase()}@${company}.example`, phone, switchboard }
  })
}
type Listed = ReturnType<typeof peopleOf>[number]

/** What a sheet says about a person. Only the switchboard's number stands in a row without a name and address. */
function shown({ company, switchboard, ...person }: Listed, gaps: number): Person {
  const [name, email, phone] = fields.map((field) => (chance(gaps) ? '' : person[field]))
  return { company, name, email, phone: name || email || phone === switchboard ? phone : '' }
}

/** Whether a person of a sheet is stored once, with what the sheet says, and with nothing that belongs to a colleague. */
function isRight(person: Listed, sent: Person, records: Partial<Person>[]) {
  const [record, ...others] = records.filter(({ name, email }) => name === person.name || email === person.email)
  if (!record || others.length) return false
  const isKnown = (field: (typeof fields)[number]) =>
    record[field] === person[field] || (field === 'phone' && record.phone === person.switchboard)
  return fields.every((field) => (record[field] ? isKnown(field) : !sent[field]))
}

const kinds: [action: string, phone: string, recordsOf: (company: string) => Partial<Person>[]][] = [
  ['company/importCompany', '手机', (company) => contactsOf(companies.find(({ name }) => name === company)!.id)],
  [
    'supplier/import',
    '手机号',
    (company) => contactsOfSupplier(suppliers.find(({ companyName }) => companyName === company)!.id),
  ],
  [
    'Unfamiliar/importUnfamily2',
    '手机号',
    (company) => leads.by('company_name', company).map((lead) => ({ ...lead, name: lead.contact_person })),
  ],
]

/** `SEEDS=3,4` tries other people. */
test.each(kinds)(
  '%s stores each person of a fair once, also from the mended sheet',
  async (action, phone, recordsOf) => {
    for (const seed of (process.env.SEEDS ?? '1,2').split(',')) {
      restartRandom(`people ${seed}`)
      const people = Array.from({ length: 50 }, (_, at) => peopleOf(`fair${seed}-${at}`)).flat()
      const first = people.map((person) => shown(person, 50))
      const mended = people.map((person, at) => {
        const [former, more] = [first[at], shown(person, 30)]
        // To a name alone, no other number is added: that would be a namesake.
        const number = former.phone || (former.email && more.phone)
        return { ...more, name: former.name || more.name, email: former.email || more.email, phone: number }
      })
      // Some people are only in the mended sheet.
      const early = first.map((row) => (chance(60) ? row : undefined))
      for (const sheet of [early, early, mended, mended]) {
        const titles = ['公司名', '国家地区', '级别', '来源', '联系人', '邮箱', phone].map((title) => ({ title }))
        const rows = sheet.flatMap((row) =>
          row ? [[row.company, '德国', 'B', '展会', row.name, row.email, row.phone]] : [],
        )
        const { content } = (await sheetFile('x.xlsx', ['x', titles, rows])) as { content: Buffer }
        const form = new FormData()
        form.append('file', new File([new Uint8Array(content)], 'x.xlsx'))
        await ask(1, action, form)
        for (const [at, person] of people.entries()) {
          const row = sheet[at]
          if (!row?.name && !row?.email) continue
          const records = recordsOf(person.company)
          expect(isRight(person, row, records), JSON.stringify({ seed, person, row, records })).toBe(true)
        }
      }
    }
  },
)
