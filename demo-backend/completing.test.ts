/*
 * Checks which stored person, if any, `peopleIndex` picks for a person of a sheet. The cases go
 * through `find`, which indexes a plain array with positions as keys.
 */
import { expect, test } from 'vitest'
import { peopleIndex } from './completing'

function find(stored: object[], sent: object) {
  const index = peopleIndex((at) => stored[at])
  for (const at of stored.keys()) index.add(at)
  // Nobody found becomes position -1, which reads as undefined. With `||`, a match at position 0
  // would be lost too.
  return stored[index.find(sent) ?? -1]
}

const [ann, ben, carl] = [
  { name: 'Ann', phone: '+49 40 123456' },
  { name: 'Ben', email: 'ben@x.example' },
  { name: 'Carl' },
]

test.each<[what: string, sent: object, found: object | undefined]>([
  ['by name', { name: 'carl ', email: 'carl@x.example' }, carl],
  ['by name and a phone number in other digits', { name: 'Ann', phone: '004940123456', email: 'a@x.example' }, ann],
  ['by address, under another name', { name: 'Benjamin', email: 'Ben@x.example' }, ben],
  ['by phone number, without a name and address', { phone: '+49 40 123456' }, ann],
  ['not as a colleague who shares his phone', { email: 'dora@x.example', phone: '+49 40 123456' }, undefined],
  ['not somebody of the same name with another number', { name: 'Ann', phone: '+49 89 654321' }, undefined],
  ['not somebody of the same name with another address', { name: 'Ben', email: 'ben@y.example' }, undefined],
])('a person of a sheet is found %s', (_what, sent, found) => {
  expect(find([ann, ben, carl], sent)).toBe(found)
})

// No phone is stored, so the full comparison fails for both. The address is tried before the name,
// which would give people[0].
test('of several people with one name, the one who is exactly in the sheet is found first', () => {
  const people = [{ name: 'Ann' }, { name: 'Ann', email: 'ann@x.example' }]
  expect(find(people, { name: 'Ann', email: 'ann@x.example', phone: '5' })).toBe(people[1])
})
