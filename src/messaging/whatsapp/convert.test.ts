// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { WhatsappMessage } from '@/host/channels'
import type { WhatsappClient } from './client'
import { cardEntries, handleMessage } from './convert'
import { normalizeWaNumber } from './numbers'
import { messageOf } from './whatsapp.api'
import type { StoredMessage } from './whatsapp.types'

// Plus signs, spaces and all leading zeros go, whether one or three; a number with a hyphen stays
// as written, and a missing one becomes empty.
test.each([
  ['+12 345', '12345'],
  ['0044 12', '4412'],
  ['0123', '123'],
  ['000123', '123'],
  ['12-3', '12-3'],
  [undefined, ''],
])('the number %s is stored as %s', (written, stored) => expect(normalizeWaNumber(written)).toBe(stored))

const card = 'BEGIN:VCARD\nVERSION:3.0\nN:;Ann;;;\nFN:Ann\nitem1.TEL;waid=441:+44 1\nEND:VCARD'

test('contact cards give names and numbers; a card in another format ends the list', () => {
  // The second card differs only in its line ends and counts like the first. The third has neither
  // name nor number, so the valid fourth one is no longer read.
  expect(cardEntries([card, card.replaceAll('\n', '\r\n'), 'BEGIN:VCARD\nEND:VCARD', card])).toBe('Ann441,Ann441')
})

/**
 * The base for the cases below; each overrides only the fields it is about.
 */
const plain: WhatsappMessage = {
  id: 'true_44@c.us_A',
  chatId: '44@c.us',
  type: 'chat',
  timestamp: 5,
  fromMe: true,
  body: 'Hi',
  hasQuotedMsg: false,
  hasMedia: false,
  links: [],
  vCards: [],
}
const links = [{ link: 'https://velmora.example' }]
const pollOptions = [{ name: 'Natural' }]

// Per case: the changes to the plain message, fields the record must have, and the extras. Fields
// may be a subset, but rawData must match exactly, so the plain text proves that empty lists and
// absent values aren't stored.
test.each<[string, Partial<WhatsappMessage>, object, object]>([
  ['a text', {}, { type: 'chat', body: 'Hi', fromMe: 1 }, {}],
  ['an answer', { hasQuotedMsg: true, quotedMsgid: 'q' }, { hasQuotedMsg: 1 }, { quotedMsgid: 'q' }],
  ['a link without a picture', { links, title: 'Shop' }, { type: 'product2' }, { links, title: 'Shop' }],
  ['a poll', { type: 'poll_creation', pollName: 'Finish?', pollOptions }, {}, { pollName: 'Finish?', pollOptions }],
  ['a place', { type: 'location', location: 'Ningbo' }, { body: 'Ningbo' }, {}],
  ['a revoked message', { type: 'revoked' }, { body: '已撤回' }, {}],
  ['an unknown type', { type: 'order' }, { body: '' }, {}],
])('%s is converted', async (_case, changes, fields, extra) => {
  // This client has no call method, so these conversions can't fetch anything through it.
  const record = await handleMessage({} as WhatsappClient, { ...plain, ...changes })
  expect(record).toMatchObject(fields)
  expect(JSON.parse(record!.rawData)).toEqual(extra)
})

test('a picture that can’t be loaded isn’t stored; one of an unknown type is, without its file', async () => {
  // The first answer is undefined, as for a file that can't be loaded; the second has a type
  // without a known extension, and the caption still becomes the body.
  const call = vi.fn<() => Promise<unknown>>(async () => undefined)
  const picture = { ...plain, type: 'image', hasMedia: true, caption: 'Lantern' }
  expect(await handleMessage({ call } as unknown as WhatsappClient, picture)).toBeUndefined()
  call.mockResolvedValue({ mimetype: 'image/unheard-of', data: '' })
  expect(await handleMessage({ call } as unknown as WhatsappClient, picture)).toMatchObject({ body: 'Lantern' })
})

test('a record with broken extras keeps everything else', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const stored = { id: 1, body: 'Hi', rawData: '{' } as StoredMessage
  // A lone brace isn't valid JSON, so rawData becomes undefined while the body stays. The quoted
  // message is parsed separately and keeps its title.
  expect(messageOf({ ...stored, quotedMsg: { ...stored, rawData: '{"title":"Shop"}' } })).toMatchObject({
    body: 'Hi',
    rawData: undefined,
    quotedMsg: { rawData: { title: 'Shop' } },
  })
})
