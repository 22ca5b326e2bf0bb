/*
 * Fills the Facebook demo records with pages, posts, comment threads, chats and logins.
 * `seedFacebook` adds members and pages first, because posts and managers refer to their keys;
 * `addPost` then walks each thread, creates its commenters on demand and hands the stored comments
 * to `receiveComment`. The later steps look up contacts and known comments that nothing here adds
 * directly, so they have to stay behind the posts. Keys come from one shared counter, so a record
 * inserted in the middle changes the keys drawn after it. Times are counted back from the moment
 * of the run.
 */
import {
  byKey,
  chatMessages,
  comments,
  fbContacts,
  fbPages,
  graphTime,
  keptTokens,
  knownComments,
  members,
  people,
  posts,
  profiles,
  tokens,
  type Page,
} from '../messaging/facebook/records'
import { receiveComment } from '../messaging/facebook/service'
import { storeFile } from '../files'
import { daysAgo } from '../time'
import { picture } from './whatsapp'

/** A comment with its answers. The author ">" is the page, "?" a hidden one. */
type Thread = [who: string, text: string, ...answers: Thread[]]

let count = 0
/**
 * Steps up by a fixed amount, so keys are unique within a run and the same in the next one as long
 * as the calls keep their order. The first is 104233726169430.
 */
const newKey = () => String(104_233_718_250_417 + 7_919_013 * ++count)
const hoursAgo = (hours: number) => graphTime(new Date(Date.now() - hours * 3_600_000))

/**
 * A person belongs to one page: the same name on two pages gives two people with different keys.
 * Marta Ruiz, who writes on the garden and the lighting page, exists twice, but her later comments
 * on one page find the person made by the first.
 */
function personOn({ key: pageKey }: Page, name: string) {
  const existing = people.find((person) => person.name === name && person.pageKey === pageKey)
  return (existing ?? people.add({ key: newKey(), name, pageKey })).key
}

/** Adds a post that is `hours` old, and the comments on it. */
function addPost(page: Page, hours: number, message: string, threads: Thread[] = []) {
  const postKey = `${page.key}_${newKey()}`
  posts.add({ key: postKey, pageKey: page.key, message, time: hoursAgo(hours) })
  // Shared by the whole walk, answers included. Each comment gets 86 % of the previous age, so on
  // a post of 100 hours they are 86, 74 and 63.6 hours old: later than the post and the comment
  // they answer, and never in the future.
  let since = hours
  const write = ([who, text, ...answers]: Thread, parentKey = '') => {
    since *= 0.86
    const fromKey = who === '>' ? page.key : who === '?' ? '' : personOn(page, who)
    // Without the marker, `drawn` is undefined. With the marker at the end it is an empty string,
    // which is why the next line tests for undefined and not for a falsy value.
    const [words, drawn] = text.split(' [picture]')
    const photo = drawn === undefined ? '' : storeFile('balcony.svg', picture('#f2a65a', '#3d6f8e', 640, 480))
    // Joins the post's own part and a new one, without the page: a post `1_20` gives a comment
    // such as `20_35`.
    const key = `${postKey.split('_')[1]}_${newKey()}`
    receiveComment(comments.add({ key, postKey, parentKey, fromKey, message: words, time: hoursAgo(since), photo }))
    // Answers follow once their parent is stored, and get its key as `parentKey`; top-level
    // comments keep the empty one.
    for (const answer of answers) write(answer, key)
  }
  for (const thread of threads) write(thread)
}

const talk = [
  'Hello! I saw your lanterns on the page. Do you sell to shops?',
  '> Hello Marta, thank you for writing! Yes, from 200 pieces.',
  'We have three garden centres near Valencia.',
  '> That sounds like a good fit. Which sizes do you need?',
  'Mostly the 30 cm ones, natural and black.',
  '> I can offer both, packed in sixes.',
  'How long is the delivery to Spain?',
  '> About 35 days by sea after your order is confirmed.',
  'And could we get a sample first?',
  '> Of course. Please send me the address and I ship it tomorrow.',
]

export function seedFacebook() {
  const member = (name: string) => members.add({ key: newKey(), name }).key
  const [marketing, sales] = [member('Velmora Marketing'), member('Lily Lin')]
  member('Jason Zhao')
  const page = (
    name: string,
    category: string,
    about: string,
    followers: number,
    managers: string[],
    subscribed = true,
  ) => fbPages.add({ key: newKey(), name, category, about, followers, managers, subscribed })
  const garden = page(
    'Velmora Garden',
    'Home & garden',
    'Lanterns, planters and furniture for outdoors, made in Ningbo.',
    18_420,
    [marketing, sales],
  )
  const lighting = page('Velmora Lighting', 'Lighting shop', 'Light for terraces, shops and fairs.', 6_310, [
    marketing,
    sales,
  ])
  // Not subscribed: its comments are only found when the client reads the page's older ones.
  const kitchen = page(
    'Velmora Kitchen',
    'Kitchen supplies',
    'Bamboo and steel for the kitchen.',
    2_975,
    [marketing],
    false,
  )

  addPost(garden, 900, 'We are at the spring fair in Guangzhou, hall 12.1, booth B07. Come and see the new range!', [
    ['Marta Ruiz', 'Will you show the bamboo lanterns too?', ['>', 'Yes, all sizes!']],
    ['Jonas Weber', 'See you on Tuesday.'],
    ['Marta Ruiz', 'We are coming with two colleagues.'],
    ['Aisha Karim', 'Do you also take part in the autumn fair?'],
  ])
  addPost(garden, 520, 'Which colour would you like on your terrace?', [
    ['Marta Ruiz', 'Natural, always natural.'],
    ['Marta Ruiz', 'Well, black for the big ones.'],
    ['Liam O’Connor', 'Black, it goes with everything.'],
    ['?', 'Green'],
    [
      'Camille Renard',
      'White for us, please. We would take 300.',
      ['>', 'Thank you Camille, we have sent you a message.'],
    ],
    [
      'Marta Ruiz',
      'This is our balcony, it needs something warm. [picture]',
      ['>', 'What a view! The 30 cm lantern would be lovely there.'],
    ],
  ])
  addPost(garden, 190, 'A container full of planters is on its way to Rotterdam.')
  addPost(garden, 150, 'New: solar lanterns that shine for twelve hours.', [
    ['Marta Ruiz', 'Do they survive frost?', ['>', 'Down to −15 °C.', ['Marta Ruiz', 'Perfect, thanks!']]],
    ['Pieter de Vries', 'What is the price for 500 pieces?'],
    ['Sofia Lindgren', 'Can the battery be changed?\nOur customers ask for that.'],
    ['Marta Ruiz', 'And is there a version with a hook?'],
    ['Hanna Berg', 'Love them!', ['>', 'Thank you, Hanna!']],
    ['Diego Alvarez', '¿Hay catálogo en español?'],
  ])
  addPost(garden, 30, 'Our planters now come in recycled cartons.', [
    ['Marta Ruiz', 'Good move! Please send me the carton sizes.'],
    ['Tiago Nunes', 'How many fit on a pallet?'],
    ['Emre Aydin', 'Do you ship to Izmir?'],
  ])
  addPost(lighting, 260, 'String lights for shop windows: 10 m, warm white, with a UK or EU plug.', [
    ['Noah Smith', 'Are they certified for outdoor use?', ['>', 'Yes, IP65.']],
    ['Marta Ruiz', 'Also with a Spanish plug?'],
    ['Yuki Tanaka', 'We need a 100 V version for Japan.'],
  ])
  addPost(lighting, 9, 'Tonight we test the new torches on the roof.', [['Olav Lie', 'Please post a film of that.']])
  addPost(kitchen, 400, 'Cutting boards from one piece of bamboo.', [
    [
      'Grace Miller',
      'Dishwasher safe?',
      ['>', 'Better by hand.'],
      ['Ben Clark', 'I wash mine in the machine, no problem so far.'],
    ],
    ['Elena Rossi', 'Vorrei un preventivo per 1000 pezzi.'],
  ])

  const marta = personOn(garden, 'Marta Ruiz')
  // Lines run from oldest to newest, 0.7 hours apart. With 64 lines and 4 `hours`, the first is
  // 48.8 hours old and the last 4.7.
  const converse = (personKey: string, lines: string[], hours: number) =>
    lines.forEach((line, index) => {
      const own = line.startsWith('> ')
      const time = hoursAgo(hours + (lines.length - index) * 0.7)
      chatMessages.add({ key: 'm_' + newKey(), personKey, own, message: own ? line.slice(2) : line, time })
    })
  // Repeats the ten lines of `talk` for a long history: six full rounds and the first four lines
  // again, so the page has the last word.
  converse(
    marta,
    Array.from({ length: 64 }, (_, index) => talk[index % talk.length]),
    4,
  )
  converse(
    personOn(garden, 'Camille Renard'),
    ['Bonjour, 300 white ones for Lyon please.', '> With pleasure! The quotation is on its way.'],
    300,
  )
  converse(personOn(lighting, 'Noah Smith'), ['Hi, could you send me the certificate?'], 200)

  profiles.add({
    facebookUserId: marta,
    facebookUserName: 'Marta Ruiz',
    email: 'marta@jardinesruiz.example',
    location: 'Valencia, España',
    education: 'Universitat de València',
    website: 'www.jardinesruiz.example',
    updateTime: daysAgo(12, '10:24'),
    needSync: false,
  })
  // Throws if no contact has this name, so it only works for people whose comments were received
  // above.
  const take = (name: string, ownerUserId: number) => {
    const contact = fbContacts.by('fbContactName', name)[0]
    fbContacts.save({ id: contact.id, ownerUserId })
  }
  take('Camille Renard', 3)
  take('Jonas Weber', 4)
  const praised = knownComments.find(({ content }) => content === 'Love them!')
  if (praised) knownComments.save({ id: praised.id, thumbUp: true })

  // The administrator's login at Facebook is valid, that of the sales manager has expired.
  tokens.add({ text: 'EAAdemo', memberKey: byKey(members, marketing)!.key })
  keptTokens.add({ userid: 1, token: 'EAAdemo' })
  // Unlike the text kept for user 1, this one has no row in `tokens`.
  keptTokens.add({ userid: 2, token: 'EAAended' })
}
