/*
 * Builds WhatsApp accounts, their stored conversations and the phones that hold the chats. `chat`
 * makes a phone chat from lines of text, `synchronised` copies such chats into partners and
 * messages, and seedWhatsapp then gives the same chat objects to a phone, so that both sides have
 * the same message keys. Some chats exist on one side only. Contacts and leads must be stored
 * before, because their numbers and names are used here, and some of them get a WhatsApp number in
 * return.
 */
import { readFileSync } from 'node:fs'
import dayjs from 'dayjs'
import type { MessageExtra } from '../../src/messaging/whatsapp/whatsapp.types'
import { companies, contacts, leads } from '../customers/records'
import { storeFile } from '../files'
import { phones, type PhoneChat, type PhoneMessage } from '../messaging/phones'
import { accounts, partners, waMessages, type Account, type Message } from '../messaging/records'
import { randomBelow, randomItem } from '../random'
import { daysAgo } from '../time'

/** A conversation. Lines with ">" are written by the user of the account. */
const talk = [
  'Good morning! Do you still have the bamboo lanterns from the spring catalogue?',
  '> Good morning! Yes, 1,200 pieces are in stock, the rest takes 30 days.',
  'And the price for 800?',
  '> USD 4.85 FOB Ningbo, packed in sets of four.',
  'Our limit is 4.60. Can you meet us?',
  '> At 1,000 pieces I can do 4.70.',
  'Let me check with our stores.',
  '> Of course. The offer is valid until the end of the month.',
  'One more thing: do they come with a UK plug?',
  '> The string lights do, the lanterns run on solar power.',
  'Perfect. Please send the carton sizes.',
  '> 62 × 42 × 38 cm, 16 pieces, 11.5 kg.',
  'Thanks, that fits our shelves.',
  '> Shall I prepare the PI?',
  'Yes please, same delivery address as last time.',
  '> It is in your mailbox now.',
  'Received, I will come back to you tomorrow.',
  '> Thank you!',
]

/**
 * Shared by phone chats and directly stored messages, so that no key occurs twice.
 */
let count = 0
/**
 * The counter rises before it is used: the first key is 3EB05A36AF, from 0x5A17C0 + 7919.
 */
const newKey = () => `3EB0${(0x5a17c0 + 7919 * ++count).toString(16).toUpperCase()}`

/** A chat on the phone, whose last message is `hours` old. */
function chat(number: string, name: string, lines: string[], hours: number, more: Partial<PhoneChat> = {}): PhoneChat {
  const end = dayjs().subtract(hours, 'hour').unix()
  const messages = lines.map((line, index): PhoneMessage => {
    // The mark is two characters long, with its space, which is why slice(2) below removes it
    // completely.
    const fromMe = line.startsWith('> ')
    // A few lines take minutes, a long conversation some days.
    const t = end - (lines.length - 1 - index) * (lines.length > 40 ? 700 : 240)
    return { id: newKey(), text: fromMe ? line.slice(2) : line, fromMe, t }
  })
  return { number, name, messages, ...more }
}

const idOf = ({ number, lid }: PhoneChat, { id, fromMe }: PhoneMessage) =>
  `${fromMe}_${lid ? `${lid}@lid` : `${number}@c.us`}_${id}`

/**
 * File fields of a message without a file. They are spread first, so that a message with a file
 * can replace them.
 */
const plain = { filename: '', fileurl: '', filesize: '', mimetype: '' }

/** Stores chats in the service, as if they had been synchronised earlier. */
function synchronised(account: Account, chats: PhoneChat[], isDel = false) {
  for (const phoneChat of chats) {
    // A chat without messages gets 0.
    const laststamp = phoneChat.messages.at(-1)?.t ?? 0
    const { number, name } = phoneChat
    // The partner has to be added first: its new id is the contactid that ties the messages to it.
    // `isDel` marks just the partner, and the messages are stored in either case.
    const { id: contactid } = partners.add({ waid: account.id, number, name, isDel, laststamp, headimg: '' })
    for (const message of phoneChat.messages) {
      waMessages.add({
        ...plain,
        contactid,
        type: 'chat',
        timestamp: message.t,
        fromMe: message.fromMe ? 1 : 0,
        body: message.text,
        hasQuotedMsg: 0,
        messageid: idOf(phoneChat, message),
        rawData: '{}',
      })
    }
  }
}

/** Two seconds of a tone that fades. */
function tone() {
  // Builds a WAV file by hand: a header of 44 bytes, then one byte per sample, mono. Two seconds
  // at 8,000 samples are 16,000 bytes.
  const rate = 8000
  const head = Buffer.alloc(44)
  const size = rate * 2
  head.write('RIFF')
  // RIFF counts what follows this field, so the length is that of the file less 8 bytes: 36 +
  // 16,000.
  head.writeUInt32LE(36 + size, 4)
  // The space after "fmt" belongs to the chunk's name, which must have four characters.
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  // Format 1 is uncompressed PCM; the next field is the number of channels.
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(rate, 24)
  // Bytes per second. They equal the sample rate only because a sample is one byte; more channels
  // or bits would change this field and the block size after it.
  head.writeUInt32LE(rate, 28)
  head.writeUInt16LE(1, 32)
  head.writeUInt16LE(8, 34)
  head.write('data', 36)
  head.writeUInt32LE(size, 40)
  // Samples of 8 bits are unsigned, with silence at 128. The swing of 60 keeps them between 68 and
  // 188, inside a byte, and shrinks evenly: it is 30 after one second and almost 0 at the end.
  const wave = (at: number) => 128 + 60 * Math.sin((at * 440 * 2 * Math.PI) / rate) * (1 - at / size)
  return Buffer.concat([head, Buffer.from(Array.from({ length: size }, (_, at) => wave(at)))])
}

/** A landscape in these colours. */
export const picture = (sky: string, sea: string, width: number, height: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 64 48" preserveAspectRatio="xMidYMid slice">` +
  `<rect width="64" height="48" fill="${sky}"/><circle cx="46" cy="15" r="6" fill="#fff3c4"/>` +
  `<path d="M0 34q16-9 32 0t32 0v14H0z" fill="${sea}"/><path d="M22 33l6-12 6 12z" fill="#fff"/></svg>`

type File = [name: string, content: Buffer | string, mimetype: string]

/** Adds a message of every type, each with an answer that quotes it. */
function addEveryType(contactid: number, number: string) {
  const film = readFileSync(new URL('../assets/lanterns.mp4', import.meta.url))
  const list = 'Item,Pieces,Remark\nBamboo lantern,800,natural\nString lights,1200,UK plug\n'
  const links = [{ link: 'https://www.velmora-trade.example/catalogue' }]
  const preview = { title: 'Outdoor lighting, spring collection', description: 'Lanterns, string lights and torches' }
  // The optional third and fourth items are stored as rawData and as a file. An entry that has a
  // file but no extra data needs {} in between.
  const types: [type: string, body: string, extra?: MessageExtra, file?: File][] = [
    ['chat', 'Hello, we met at the fair in Guangzhou.\nCan you quote the outdoor range?'],
    [
      'image',
      'This corner needs new lights',
      {},
      ['terrace.svg', picture('#f2a65a', '#3d6f8e', 640, 480), 'image/svg+xml'],
    ],
    ['image', '', {}, ['entrance.svg', picture('#9cc4e4', '#2f5d50', 360, 640), 'image/svg+xml']],
    ['sticker', '', {}, ['sticker.svg', picture('#ffd9ec', '#a05195', 200, 200), 'image/svg+xml']],
    ['document', 'Our list for the season', {}, ['Order list spring.csv', list, 'text/csv']],
    ['ptt', '', {}, ['voice.aac', tone(), 'audio/ogg; codecs=opus']],
    ['audio', '', {}, ['jingle.wav', tone(), 'audio/wav']],
    ['video', 'The lights in the evening', {}, ['lanterns.mp4', film, 'video/mp4']],
    ['vcard', 'Hanna Berg4791234567'],
    ['multi_vcard', 'Hanna Berg4791234567,Olav Lie4798765432'],
    ['location', 'Gartenring Hollerau\nMarktstraße 8'],
    [
      'poll_creation',
      '',
      { pollName: 'Which finish shall we order?', pollOptions: [{ name: 'Natural' }, { name: 'Walnut' }] },
    ],
    [
      'product2',
      `Look at ${links[0].link}`,
      { ...preview, links },
      ['preview.svg', picture('#24344d', '#e8964a', 480, 240), 'image/svg+xml'],
    ],
    ['product2', 'The same without a link', preview],
    ['revoked', '已撤回'],
  ]
  // Shared by all calls of `add`, which moves it on by 95 s before each use. The 15 entries with
  // their answers make 30 messages, so the last one is 2,850 s after this start.
  let timestamp = dayjs().subtract(2, 'day').unix()
  // Direction, time and id come after `fields` and can't be overridden by them, while type, body
  // and file details can.
  const add = (fromMe: 0 | 1, fields: Partial<Message>) =>
    waMessages.add({
      ...plain,
      contactid,
      type: 'chat',
      body: '',
      hasQuotedMsg: 0,
      rawData: '{}',
      ...fields,
      fromMe,
      timestamp: (timestamp += 95),
      messageid: `${!!fromMe}_${number}@c.us_${newKey()}`,
    })
  for (const [type, body, extra = {}, file] of types) {
    // Stays undefined without a file. Spreading undefined adds nothing, so the empty values from
    // `plain` remain.
    const stored = file && {
      filename: file[0],
      fileurl: storeFile(file[0], file[1]),
      filesize: String(Buffer.byteLength(file[1])),
      mimetype: file[2],
    }
    // The id of this message is what the answer below quotes, so the two have to be added in this
    // order.
    const { messageid } = add(0, { type, body, rawData: JSON.stringify(extra), ...stored })
    const answer = randomItem(['Thank you, noted.', 'I will come back to you on this.', '好的，收到。'])
    add(1, { body: answer, hasQuotedMsg: 1, rawData: JSON.stringify({ quotedMsgid: messageid }) })
  }
  // Brings the partner up to the time of the last answer; seedWhatsapp had added it with 0.
  partners.save({ id: contactid, laststamp: timestamp })
}

const digits = (number = '') => number.replace(/\D/g, '')

export function seedWhatsapp() {
  const account = (meid: string, name: string, userid: number, status: 0 | 1 = 0) =>
    accounts.add({ meid, name, userid, status, headimg: '', createTime: daysAgo(160, '09:20') })
  const sales = account('8613857400101', 'Lily Lin', 3)
  const oldAccount = account('8613857400102', 'Lily Lin (old phone)', 3, 1)
  const colleague = account('8613857400201', 'Jason Zhao', 4)

  // Digits only: the client's lists link a chat only to a contact whose number is written in the same way.
  const reached = companies
    .by('user_id', 3)
    .flatMap(({ id }) => contacts.by('company_id', id).slice(0, 1))
    .slice(0, 4)
    .map((contact) => contacts.save({ id: contact.id, whatsapp: digits(contact.phone) }))
  // Four pairs are needed: `chat` gets each of them by spreading, which throws if one is
  // undefined. So user 3 must have at least four companies' contacts to draw on.
  const [first, second, third, fourth] = reached.map(({ whatsapp = '', name = '' }) => [whatsapp, name] as const)
  const fairs = leads.by('user_id', 3).slice(0, 3)
  // The index is added to 10 before the text is joined, so the numbers end in 10, 11 and 12. The
  // first is used again for a chat below and the second for the partner with every message type;
  // they have to stay equal for the leads to match.
  fairs.forEach(({ id }, index) => leads.save({ id, whatsapp: `4366412300${10 + index}` }))
  const [lead] = fairs

  // Repeats the 18 lines of `talk` seven times and adds the first eight. With more than 40 lines,
  // `chat` also spaces them wider.
  const long = Array.from({ length: 134 }, (_, index) => talk[index % talk.length])
  const chats = [
    chat(...first, long, 3),
    chat(...second, talk.slice(0, 6), 20),
    chat('4366412300' + 10, lead.contact_person ?? '', talk.slice(8, 12), 50),
    chat(
      '34600112233',
      'Diego Alvarez',
      ['Hola, got your card from the fair.', '> Welcome! What are you looking for?'],
      70,
    ),
    chat('33612345678', 'Camille Renard', ['Do you deliver to Lyon?', '> Yes, every two weeks.'], 90, {
      lid: '88120045110034',
    }),
  ]
  // Kept apart from `chats` because it is stored with isDel set, yet it is still on the phone.
  const deletedChat = chat(
    '905321112233',
    'Emre Aydin',
    ['Please remove me from your list.', '> Done, sorry for the trouble.'],
    700,
  )
  // This group and the chat with the own number below are put on the phone only and not stored.
  const group = chat('120363041234567890', 'Garden buyers', ['Who is at the fair this week?'], 5, { group: true })
  const ownChat = chat(sales.meid, 'Lily Lin', ['> Call the forwarder on Monday'], 30)
  synchronised(sales, chats)
  synchronised(sales, [deletedChat], true)
  synchronised(colleague, [chat(...third, talk.slice(0, 4), 26)])
  synchronised(oldAccount, [chat(...fourth, talk.slice(2, 8), 4000)])
  // This partner has no chat on a phone: its messages are written straight to the store.
  const speaker = partners.add({
    waid: sales.id,
    number: '436641230011',
    name: fairs[1].contact_person ?? '',
    isDel: false,
    laststamp: 0,
    headimg: '',
  })
  addEveryType(speaker.id, speaker.number)

  const phone = (number: string, name: string, phoneChats: PhoneChat[]) =>
    phones.add({ number, name, linked: false, chats: phoneChats })
  // The objects are the ones stored above. Building them anew would give their messages other
  // keys, and the same message would have two ids.
  phone(sales.meid, sales.name, [...chats, deletedChat, group, ownChat])
  phone(colleague.meid, colleague.name, [])
  // No account is added for this number. One of its chats is with a contact who also has a chat on
  // the first phone.
  phone('8613857400301', 'Velmora Sales', [
    chat('46701234567', 'Sofia Lindgren', ['Hi, is this the sales team of Velmora?'], 1 + randomBelow(3)),
    chat(...second, ['New number? Saved it.'], 6),
    chat('351912345678', 'Tiago Nunes', ['Boa tarde! Please send the catalogue.'], 9, { lid: '99120045110077' }),
    chat('120363041234567891', 'Fair team', ['Booth 12.1 B07'], 11, { group: true }),
    chat('8613857400301', 'Velmora Sales', ['> Note to myself'], 12),
  ])
}
