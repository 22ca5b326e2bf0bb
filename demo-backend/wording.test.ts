import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import './areas'
import { openFiles } from './files'
import { changeRows, emptyRecords, type Row } from './records'
import { seed } from './seed'
import { departments, users } from './seed/organisation'
import { products, suppliers } from './flow/records'
import { wordRecords } from './wording'

test('example records are translated to English and back; texts that users have changed meanwhile stay', () => {
  openFiles(mkdtempSync(join(tmpdir(), 'velmora-words-')))
  emptyRecords()
  seed()
  const all = () => {
    const rows: Row[] = []
    changeRows((row) => {
      rows.push(row)
      return row
    })
    return rows
  }
  const before = all()
  const seller = users.get(3)!
  // Twice, because the requests of several English users each translate the records.
  wordRecords('en')
  wordRecords('en')
  const names = [...users.rows.map(({ cname }) => cname), ...departments.rows.map(({ name }) => name)]
  names.push(...products.rows.map(({ cname }) => cname), ...suppliers.rows.map(({ companyName }) => companyName))
  expect(names.filter((name) => /\p{Script=Han}/u.test(name))).toEqual([])
  expect(products.find(({ ename }) => ename === 'Hammock')!.cname).toBe('Hammock')
  users.save({ id: 3, focus: 'Two samples' })
  wordRecords('zh')
  expect(users.get(3)).toEqual({ ...seller, focus: 'Two samples' })
  users.save({ id: 3, focus: seller.focus })
  expect(all()).toEqual(before)
})
