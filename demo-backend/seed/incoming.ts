/*
 * Fills the demo with incoming sales contacts: form messages, marketplace inquiries and fair
 * buyers, added in that order. Inquiries depend on earlier data: they look up existing contacts,
 * companies, mail accounts and product pictures, and each one also puts a letter in a mailbox and
 * keeps the id of its title. Most variety comes from the loop index through remainders, so special
 * cases sit at fixed positions, while names, phone numbers and quantities are drawn at random. The
 * random source is restarted before each of the three steps.
 */
import dayjs from 'dayjs'
import { countries, countryByCode } from '../countries'
import { plainName } from '../customers/companyMatch'
import { companies, contacts } from '../customers/records'
import { productFiles } from '../flow/records'
import { addTitle } from '../mail/delivery'
import { accounts, boxNamed, letters } from '../mail/records'
import { fairBuyers, marketInquiries, websiteMessages } from '../prospecting/incoming'
import { randomBetween, randomItem, restartRandom } from '../random'
import { daysAgo, thisYear } from '../time'
import { places } from './customerNames'
import { goods } from './products'

/**
 * User ids. The two sales users each need a mail account, because every inquiry is delivered to
 * its owner's mailbox.
 */
const [manager, sales, sales2] = [2, 3, 4]

/** Messages of the website's visitors, with the fields of different forms. One is broken. */
function addMessages() {
  // An owner of 0 means that nobody has the message yet. A string is stored unchanged, which is
  // how the first entry gets content that can't be parsed as JSON.
  const forms: [fields: object | string, owner: number, state?: 1][] = [
    ['{"your-name": "broken', 0],
    [{ name: 'SEO Expert', email: 'rank@first-page.example', message: 'We bring you to page one!' }, 0, 1],
    [{ 'your-name': 'Ruth Alder', mail: 'ruth@alderfield.example', Help: 'Do you ship to Malta?' }, sales2],
    [{ Company: 'Fjordhus AS', name: 'Nils Berge', email: 'nils@fjordhus.example', Message: 'Price list, please.' }, 0],
    [
      {
        company: 'Alderfield Garden Centres',
        'your-name': 'Tom Alder',
        mail: 'tom@alderfield.example',
        phone: '+44 117 555 0142',
        Help: 'We run six garden centres and look for solar lanterns.\nPlease quote 1,200 pieces, FOB Ningbo.',
      },
      sales,
    ],
    [
      {
        company: 'Casa Brisa S.L.',
        name: 'Marta Soler',
        mail: 'marta@casabrisa.example',
        phone: '+34 96 555 0188',
        Help: 'Can the hanging chairs be delivered with grey cushions? We need 80 for April.',
      },
      0,
    ],
  ]
  // Country codes matched to the forms by position. A new form needs a code here that also occurs
  // in `places`, or the lookup below finds nothing and reading its code throws.
  const from = ['FR', 'US', 'GB', 'NO', 'GB', 'ES']
  // Later forms are newer: the first of the six is from 6 days ago at 10:20, the last from 1 day
  // ago at 15:25. The minutes are a 2 followed by the index, so the time is valid only up to index
  // 9.
  forms.forEach(([fields, reveiveUserid, state], index) => {
    const place = places.find(({ code }) => code === from[index])!
    websiteMessages.add({
      content: typeof fields === 'string' ? fields : JSON.stringify(fields),
      createTime: daysAgo(forms.length - index, `${10 + index}:2${index}`),
      ip: `203.0.113.${20 + index * 7}`,
      country: place.code,
      city: place.city,
      state: state ?? 0,
      reveiveUserid,
      ...(reveiveUserid && { allotUserid: manager }),
    })
  })
}

const markets = ['阿里巴巴', '中国制造网', '环球资源']

/** Inquiries from marketplaces, each with its mail. The newest one is from a customer. */
function addInquiries() {
  // The first contact with an email address whose company belongs to `sales`. It must exist, since
  // its email is compared in every round below.
  const customer = contacts.find(({ company_id, email }) => !!email && companies.get(company_id)?.user_id === sales)!
  for (let index = 0; index < 38; index++) {
    // Indexes 1, 6, 11 and so on go to the second sales user. The last one, 37, leaves a remainder
    // of 2 and so stays with the user who owns the customer's company.
    const user_id = index % 5 === 1 ? sales2 : sales
    const place = randomItem(places)
    const stranger = {
      name: `${randomItem(place.firstNames)} ${randomItem(place.lastNames)}`,
      email: `buyer${index + 1}@market-post.example`,
    }
    // The stranger is drawn even for the last index, where the customer's contact takes its place.
    // The defaults turn a missing name or email into an empty string.
    const { name: contactName = '', email: contactEmail = '' } = index === 37 ? customer : stranger
    const source = markets[index % 3]
    const [, product, model, details] = goods[index % goods.length]
    // Runs from 40 days ago down to 3, so a higher index is a newer inquiry.
    const days = 40 - index
    const message = `Hello, we are interested in your ${product.toLowerCase()} (${model}). Please send your best price for ${randomBetween(2, 40) * 50} pieces and the delivery time.`
    const mailbox = accounts.find((one) => one.user_id === user_id)!
    // The letter is stored first because the title needs its id, and the title's id in turn links
    // the inquiry to its mail.
    const { id: titleid } = addTitle(mailbox.id, boxNamed(mailbox.id, '收件箱')!.id, {
      subject: `Inquiry about ${product}`,
      letter: letters.add({ html: `<p>${message}</p><p>${contactName}</p>`, files: [] }).id,
      from: `${contactName}<${contactEmail}>`,
      tolist: [{ name: mailbox.name, email: mailbox.account }],
      mail_date: dayjs().subtract(days, 'day').unix(),
      tag: 'Seen',
    })
    // False for strangers, so spreading it below adds nothing. For the customer it is the company,
    // whose values replace the invented ones because they are spread last.
    const buyer = contactEmail === customer.email && companies.get(customer.company_id)
    // Country names alternate between English at odd indexes and Chinese at even ones, and every
    // third inquiry has no website. The customer's country is found by position, which relies on
    // country ids counting from 1 in list order.
    const other = {
      companyName: `${randomItem(['Brightfield', 'Oakline', 'Mirador', 'Stellan'])} ${place.city} Trading`,
      country: index % 2 ? countryByCode(place.code).countryEname : countryByCode(place.code).countryCname,
      ...(index % 3 && { website: `www.buyer${index + 1}.example` }),
      phone: `${place.dial} ${randomBetween(200, 899)} ${randomBetween(1000, 9999)}`,
      ...(buyer && {
        companyName: buyer.name,
        country: countries[buyer.country_id! - 1].countryEname,
        website: buyer.url,
        phone: buyer.phone,
      }),
    }
    // Inquiries after index 30 all have status 0, while older ones vary: 4 gives 0, 5 gives 1, 6
    // and 7 give 2. Index 34 is the one whose `other` isn't JSON. The picture lookup expects
    // product ids to follow the order of `goods`, starting at 1, and falls back to an empty
    // string.
    marketInquiries.add({
      user_id,
      source,
      message,
      contactName,
      contactEmail,
      titleid,
      status: index > 30 || index % 4 === 0 ? 0 : index % 4 === 1 ? 1 : 2,
      productDesc: `${product}, ${details}`,
      productImg: productFiles.by('source_id', (index % goods.length) + 1)[0]?.url ?? '',
      other: index === 34 ? 'companyName=Brightfield' : JSON.stringify(other),
      replyUrl: index % 3 === 2 ? '' : `https://reply.market-post.example/${index + 1}`,
      createTime: daysAgo(days, '08:30'),
    })
  }
}

/** Industry, products and fair of buyers. */
const stands = [
  ['家居装饰', 'storage baskets, home textiles', '春季广交会'],
  ['园艺用品', 'solar lanterns, planters, parasols', '秋季广交会'],
  ['灯具照明', 'LED string lights, garden lights', '法兰克福照明展'],
  ['户外休闲', 'camping tables, hanging chairs', '科隆户外展'],
  ['批发', 'hand tools, garden tools', '科隆五金展'],
]

/** Buyers at fairs of several years. Some are customers by now, and one is from a country that isn't in our list. */
function addBuyers() {
  const year = thisYear()
  const names = ['Ardenne', 'Bellmore', 'Corvina', 'Dunholm', 'Estrela', 'Falkland', 'Grenoire', 'Hollin']
  for (let index = 0; index < 180; index++) {
    const place = places[index % places.length]
    const name = `${names[index % names.length]} ${randomItem(['Import', 'Home', 'Garden', 'Retail'])} ${place.city}`
    // Indexes 4, 34, 64 and so on up to 154 take the first company listed for their place instead
    // of an invented name.
    const company = index % 30 === 4 ? place.companies[0] : name
    // The index at the end keeps domains apart when the same company name comes up again.
    const domain = `${plainName(company).replaceAll(' ', '-')}-${index}.example`
    const [industry, product, source] = stands[index % stands.length]
    // A function, so that `telephone` and `fox` each get their own draw.
    const phone = () => `${place.dial} ${randomBetween(200, 899)} ${randomBetween(1000, 9999)}`
    fairBuyers.add({
      company,
      industry,
      product,
      source,
      country: index === 92 ? 'Northern Cyprus' : countryByCode(place.code).countryCname,
      contactName: `${randomItem(place.firstNames)} ${randomItem(place.lastNames)}`,
      contactEmail: `purchasing@${domain}`,
      telephone: phone(),
      fox: index % 3 ? phone() : '',
      address: `${randomBetween(1, 200)} Market Street, ${place.city}`,
      website: `www.${domain}`,
      collectYear: year - (index % 7),
    })
  }
}

export function seedIncoming() {
  // The function's own name is the argument for the restart, so renaming one of these functions
  // changes what `restartRandom` receives.
  for (const add of [addMessages, addInquiries, addBuyers]) {
    restartRandom(add.name)
    add()
  }
}
