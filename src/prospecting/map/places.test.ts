/*
 * Checks the two helpers that tidy up a place's data, without a screen or service: the calling
 * code put before a phone number, and the reading of the further JSON.
 */
import { expect, test } from 'vitest'
import { withCallingCode } from './callingCodes'
import { readExtras } from './extras'

// A number that already has a "+" stays as it is, as does one whose country is empty or yields no
// code; lower-case country codes count too.
test.each([
  ['(212) 555-0147', 'US', '+1 (212) 555-0147'],
  ['40 1234', 'de', '+49 40 1234'],
  ['+44 20 1234', 'US', '+44 20 1234'],
  ['18 1234', 'AX', '18 1234'],
  ['18 1234', '', '18 1234'],
  ['', 'US', ''],
])('the number %s in %s is %s', (phone, country, full) => expect(withCallingCode(phone, country)).toBe(full))

test('the further data of a place are read; missing and broken JSON counts as empty', () => {
  const hours = { operating_hours: { weekday_text: ['Mon: 9–18', 'Tue: 9–18'] } }
  expect(readExtras({ rawJson: JSON.stringify({ ...hours, photos: [{ image: 'a' }, {}] }) })).toMatchObject({
    hours: 'Mon: 9–18; Tue: 9–18',
    photos: ['a'],
  })
  // The last text is JSON that breaks off in the middle of a number.
  for (const rawJson of [undefined, '', '{"rating": 4.'])
    expect(readExtras({ rawJson })).toMatchObject({ rating: undefined, hours: '', openState: '', photos: [] })
})
