// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { bracketed, knownContacts, linkedMail, mailAddress, openedMail, splitAddresses } from './address'
import type { ContactRow, MailDetail } from './mail.types'

// Invisible signs are taken out only from the last opening bracket on, or from the whole text
// where there is none. So the joiner inside the name of the fourth row survives, while the mark
// before its closing bracket goes. Without a closing bracket the whole label is taken for the
// address and fails the check.
test.each([
  ['Emma Walker <emma@pine.example>,', 'Emma Walker <emma@pine.example>', 'emma@pine.example', 'Emma Walker', true],
  ['emma@pine.example', 'emma@pine.example', 'emma@pine.example', '', true],
  ['\u2060emma@pine.example \u200b', 'emma@pine.example', 'emma@pine.example', '', true],
  ['E\u200dW <emma@pine.example\ufeff>', 'E\u200dW <emma@pine.example>', 'emma@pine.example', 'E\u200dW', true],
  ['<emma@pine.example>', '<emma@pine.example>', 'emma@pine.example', '', true],
  ['"Smith, John"<john@pine.example>', '"Smith, John"<john@pine.example>', 'john@pine.example', 'Smith, John', true],
  [
    '"Emma<emma@pine.example>" <x@y.example>',
    '"Emma<emma@pine.example>" <x@y.example>',
    'x@y.example',
    'Emma<emma@pine.example>',
    true,
  ],
  ["o'brien@pine.example", "o'brien@pine.example", "o'brien@pine.example", '', true],
  ['r&d@pine.example', 'r&d@pine.example', 'r&d@pine.example', '', true],
  ['emma@r&d.example', 'emma@r&d.example', 'emma@r&d.example', '', false],
  ['name+shop@pine.example', 'name+shop@pine.example', 'name+shop@pine.example', '', true],
  ['Emma <emma@pine.example', 'Emma <emma@pine.example', 'Emma <emma@pine.example', '', false],
  ['abc；', 'abc', 'abc', '', false],
])('%s is read', (text, label, email, name, isValid) =>
  expect(mailAddress(text)).toMatchObject({ label, email, name, isValid, isContact: 0 }),
)

test('a list is cut only between addresses, and what is composed can be cut again', () => {
  const smith = bracketed('Smith, John', 'john@pine.example')
  // Between the comma and the semicolon after Emma's address stands a single blank. It is matched
  // as a piece, trimmed to nothing and filtered out, so stray separators add no empty address.
  expect(splitAddresses(`${smith}；emma@pine.example, ;${bracketed('李雷', 'li@lei.example')}，`)).toEqual([
    '"Smith, John"<john@pine.example>',
    'emma@pine.example',
    '李雷<li@lei.example>',
  ])
})

test('a link in a letter brings its people, subject and text', () => {
  // URLSearchParams would read a plus as a blank, so linkedMail encodes the pluses first, and c+d
  // and sure+ come through. The percent sign before a blank starts no valid code and is left as it
  // is.
  expect(linkedMail('a%20b@pine.example,c+d@pine.example?Subject=100% sure+&body=One%0D%0ATwo%20%26')).toEqual({
    to: 'a b@pine.example,c+d@pine.example',
    subject: '100% sure+',
    text: 'One\r\nTwo &',
  })
})

test('known addresses show whose they are: a customer goes before a supplier', () => {
  const emma = { id: 7, email: 'Emma@pine.example', name: 'Emma', companyName: 'Pine', company_id: 3 }
  const pooled = { ...emma, email: 'pool@pine.example', name: '', is_open: 1, userName: '' }
  const supplier = { id: 9, name: '', companyName: 'Factory', supplierCompanyid: 5 }
  // Two customer rows and one supplier row share Emma's address. The first customer row counts,
  // which is why id 7 is expected and not 8 or 9.
  const known = knownContacts(
    [{ ...emma, is_open: 0, userName: '林晓彤' }, { ...emma, id: 8 } as ContactRow, pooled],
    [
      { ...supplier, email: 'emma@pine.example' },
      { ...supplier, email: 'sales@factory.example' },
    ],
  )
  // The lookup ignores case. The label takes the contact's own name in place of the sender's "E.
  // W.", but keeps the address as the sender spelled it.
  expect(mailAddress('E. W. <EMMA@pine.example>', known)).toMatchObject({
    isContact: 1,
    contactid: 7,
    label: 'Emma<EMMA@pine.example>',
    userName: '林晓彤',
  })
  // A contact without a name gives a bare address as label, even though the source brought the
  // name X. With is_open at 1, userName is the pool's title and not a person.
  expect(mailAddress({ email: 'pool@pine.example', name: 'X' }, known)).toMatchObject({
    label: 'pool@pine.example',
    is_open: 1,
    userName: '公海',
  })
  expect(mailAddress('sales@factory.example', known)).toMatchObject({ isContact: 2, company_id: 5, userName: '' })
  // The contacts are kept in a Map, so a word that plain objects inherit as a property finds
  // nobody.
  expect(mailAddress('constructor', known).isContact).toBe(0)
})

test.each([
  ['a@pine.example, Bob <b@pine.example>', ['a@pine.example', 'b@pine.example']],
  ['Smith, John <john@pine.example>', ['john@pine.example']],
  ['josé@pine.example', ['josé@pine.example']],
])('an answer to %s reaches everybody', (replyto, emails) =>
  expect(openedMail({ replyto } as MailDetail).answerlist).toMatchObject(
    emails.map((email) => ({ email, isValid: true })),
  ),
)
