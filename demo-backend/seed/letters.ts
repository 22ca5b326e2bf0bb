/*
 * Builds the letters that the mailboxes are filled with. A letter passes through `write`, which
 * stores its files and then its body in `letters` and hands back only the subject, the people and
 * the body's id, so one stored body can serve many mails. The constants hold nothing but text and
 * markup; rows are added when one of the exported functions is called, and a second call adds them
 * again. Everyday letters leave the writer open, while odd and hostile ones bring their own
 * `from`.
 */
import { storeFile } from '../files'
import { letters } from '../mail/records'

/** A letter. Without `from`, a customer has written it. */
export interface SeedLetter {
  /**
   * Belongs to the mail and isn't stored with the body.
   */
  subject: string
  /**
   * Id of the stored body in `letters`, not the text itself.
   */
  letter: number
  /**
   * Either `name<address>` or a bare address.
   */
  from?: string
  /**
   * Set where answers should go to another address than `from`.
   */
  replyto?: string
  /**
   * Set where another address than `from` has sent the mail, as with the fair's invitation.
   */
  sender?: string
}

interface Content {
  /**
   * Markup that goes into the stored letter as it stands.
   */
  html: string
  /**
   * Markup as well, not plain text. It stays undefined for odd and hostile letters.
   */
  translated?: string
  /**
   * The content is text; `write` turns it into a stored file with a URL and a size.
   */
  files?: [name: string, content: string][]
}

/**
 * 'Hello,\nThank you' becomes '<p>Hello,</p><p>Thank you</p>'. An empty line gives an empty
 * paragraph. Nothing is escaped, so a `<` in the text would be read as markup.
 */
const paragraphs = (text: string) =>
  text
    .split('\n')
    .map((line) => `<p>${line}</p>`)
    .join('')

/**
 * The files come first because the stored letter holds their URLs. Without `people` the result has
 * no `from` key at all, and the code that fills a mailbox has to choose the writer.
 */
function write(subject: string, content: Content, people: Omit<SeedLetter, 'subject' | 'letter'> = {}): SeedLetter {
  // The size counts UTF-8 bytes, not characters: a Chinese character in these texts takes three. A
  // letter without files gets an empty list.
  const files = (content.files ?? []).map(([name, text]) => ({
    name,
    url: storeFile(name, text),
    size: Buffer.byteLength(text),
  }))
  return { subject, ...people, letter: letters.add({ html: content.html, translated: content.translated, files }).id }
}

/**
 * The second text is the letter and the third its translation, whatever the tuple's labels say:
 * the enquiry about bamboo baskets is written in Chinese and translated into English. The fourth
 * entry names an attachment, if there is one.
 */
const everyday: [subject: string, english: string, chinese: string, file?: string][] = [
  [
    'Price list',
    'Dear team,\nPlease send us your current price list for garden lanterns and parasols, FOB Ningbo. We plan 800 lanterns and 300 parasols for March.\nBest regards',
    '您好：\n请发给我们花园灯和遮阳伞的最新价目表，FOB宁波。我们计划三月采购800盏灯和300把伞。\n此致',
  ],
  [
    'Re: Inspection on Thursday',
    'Hello,\nour inspector arrives on Thursday at 9:30. Please have ten cartons of each item ready.\nThank you',
    '您好：\n我们的验货员周四9:30到。请每种产品准备十箱。\n谢谢',
  ],
  [
    'Deposit paid, order of 40HQ',
    'Good morning,\nthe deposit of 30% left our bank today, the slip is attached. Please confirm the delivery date.\nKind regards',
    '早上好：\n30%定金今天已从我行汇出，水单见附件。请确认交货期。\n此致',
    'Bank slip.txt',
  ],
  [
    'Carton marks and barcodes',
    'Hi,\nfind the new carton marks attached. The barcode goes on two sides, at least 4 cm high.\nMany thanks',
    '您好：\n新的外箱唛头见附件。条码贴在两侧，至少4厘米高。\n多谢',
    'Carton marks.txt',
  ],
  [
    'Question about IP44',
    'Hello,\nour customer asks whether the string lights may stay outdoors all winter. Do you have the test report for IP44?\nRegards',
    '您好：\n我们的客户问灯串能否整个冬天放在室外。您有IP44测试报告吗？\n此致',
  ],
  [
    'Three broken pots in the last shipment',
    'Dear team,\nthree ceramic pots arrived broken. Could you add them to the next order? Photos can follow if you need them.\nBest wishes',
    '您好：\n有三个陶瓷花盆到货时已破损。能否在下个订单中补发？如需照片我们可以提供。\n祝好',
  ],
  [
    'Vessel delayed by four days',
    'Hello,\nthe carrier has moved the departure to next Friday. Does that change the date of the documents?\nRegards',
    '您好：\n船公司把开船日推迟到下周五。单据日期会变吗？\n此致',
  ],
  [
    '询价：竹编收纳篮',
    '您好：\n请报竹编收纳篮三件套2000套的价格，并告知能否定制尺寸。\n谢谢',
    'Hello,\nplease quote 2,000 sets of the bamboo baskets and tell us whether other sizes are possible.\nThank you',
  ],
  [
    'Visit in spring',
    'Dear all,\nwe come to Ningbo in the second week of April and would like to see the factory. Which day suits you?\nSee you soon',
    '各位好：\n我们四月第二周到宁波，想参观工厂。哪天方便？\n期待见面',
  ],
]

/**
 * A complete document as a word processor writes it, with its rules inside an HTML comment in the
 * head. The red deadline and the cell borders come from that style block alone, so they vanish if
 * only the body is shown.
 */
const office = `<html xmlns:o="urn:schemas-microsoft-com:office:office"><head><style><!--
  @page WordSection1 { size: 595pt 842pt; margin: 72pt }
  p.MsoNormal { margin: 0cm 0cm 6pt; font-size: 11pt; font-family: Calibri, sans-serif; color: #1f3864 }
  span.Important { color: #c00000; font-weight: bold } table.MsoTableGrid td { border: solid 1pt; padding: 0 5.4pt }
--></style></head><body lang="EN-GB"><div class="WordSection1"><p class="MsoNormal">Dear Ms Lin,</p>
<p class="MsoNormal">the samples are fine. <span class="Important">Please ship before 12 March.</span><o:p></o:p></p>
<table class="MsoTableGrid" style="border-collapse:collapse"><tr><td><p class="MsoNormal">SL-120</p></td><td><p class="MsoNormal">800 pcs</p></td></tr>
<tr><td><p class="MsoNormal">PU-300</p></td><td><p class="MsoNormal">300 pcs</p></td></tr></table></div></body></html>`

/**
 * Returns the picture as a data URL, so no file has to be stored. Base64 is needed because the SVG
 * contains double quotes, which would end the `src` attribute around it, and a `#`, which would
 * begin a URL fragment.
 */
const square = (colour: string, width: number, height: number) =>
  `data:image/svg+xml;base64,${Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${colour}"/></svg>`).toString('base64')}`

/**
 * Layout by table and old attributes such as `bgcolor`. The pictures of 1 by 1 are stretched to
 * 600 by 1 by their attributes: the white one is an unseen spacer, the grey one draws a line above
 * the footer.
 */
const newsletter = `<body bgcolor="#eef2f5"><table width="600" align="center" cellpadding="0" cellspacing="0" bgcolor="#ffffff" style="font-family:Georgia,serif">
<tr><td><img src="${square('#2f8f83', 600, 120)}" width="600" height="120" alt="Outdoor Living Weekly"></td></tr>
<tr><td><img src="${square('#ffffff', 1, 1)}" width="600" height="1" alt=""></td></tr>
<tr><td style="padding:24px"><h2 style="color:#2f8f83;margin:0 0 12px">What gardens want next spring</h2><p>Warm light, natural fibres and furniture that folds: what 214 garden centres have ordered.</p>
<a href="https://weekly.example/spring" style="display:inline-block;padding:10px 18px;background:#2f8f83;color:#fff;text-decoration:none">Read on</a></td></tr>
<tr><td><img src="${square('#d5dbe5', 1, 1)}" width="600" height="1" alt=""></td></tr>
<tr><td style="padding:12px 24px;font-size:12px;color:#888">You receive this because you subscribed at the fair.</td></tr></table></body>`

/**
 * Two fixed columns and 22 weeks, 24 in all. `week` counts from 0, hence the `+ 1` in the label.
 */
const columns = ['SKU', 'Name', ...Array.from({ length: 22 }, (_, week) => `Week ${week + 1}`)]
/**
 * `nowrap` keeps the 24 columns from being squeezed, so the table is far wider than a usual
 * letter. `slice(2)` leaves the week columns, for which the cells are calculated: SL-120 has 2 * 5
 * = 10 in week 1, and RC-08 has 4 * 26 = 104 in week 22.
 */
const wide = `<p>The plan by week:</p><table border="1" cellpadding="6" style="border-collapse:collapse;white-space:nowrap"><tr>${columns.map((name) => `<th>${name}</th>`).join('')}</tr>
${['SL-120', 'PU-300', 'RC-08']
  .map(
    (sku, row) =>
      `<tr><td>${sku}</td><td>Garden range ${row + 1}</td>${columns
        .slice(2)
        .map((_, week) => `<td>${(row + 2) * (week + 5)}</td>`)
        .join('')}</tr>`,
  )
  .join('')}</table>`

/** Ordinary letters for all inboxes. The first one is "Price list". */
export const everydayLetters = () =>
  everyday.map(([subject, text, translated, file]) =>
    write(subject, {
      html: paragraphs(text),
      translated: paragraphs(translated),
      files: file ? [[file, `${subject}\n${text}\n`]] : [],
    }),
  )

/** Letters with the peculiarities of other mail programs. */
export const oddLetters = () => [
  write('Samples approved', { html: office }, { from: '"Smith, John"<john.smith@hawthorn-supplies.example>' }),
  write('Outdoor Living Weekly', { html: newsletter }, { from: 'Outdoor Living Weekly<news@weekly.example>' }),
  write(
    'Plain text from a small program',
    {
      html: '<pre>Hello,\n\n  800 lanterns   FOB Ningbo\n  300 parasols   FOB Ningbo\n\nPrice by Friday?\n-- \nJo</pre>',
    },
    { from: 'jo@allotment.example' },
  ),
  write(
    'طلب عرض أسعار',
    {
      html: '<div dir="rtl"><p>السلام عليكم،</p><p>نرجو إرسال عرض أسعار لـ 500 فانوس حديقة.</p><p>مع التحية</p></div>',
    },
    { from: 'مؤسسة الواحة<orders@alwaha.example>' },
  ),
  write('Delivery plan', { html: wide }, { from: 'Planning<planning@greenfield-stores.example>' }),
  write(
    'Photos from the shelf',
    {
      html: `<p>This is how your lanterns stand in our shop:</p><p><img src="${storeFile('shelf.svg', `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="240"><rect width="480" height="240" fill="#f4e3c8"/><circle cx="120" cy="120" r="60" fill="#c2703d"/><circle cx="280" cy="120" r="60" fill="#3b6fb5"/></svg>`)}" alt="Lanterns"></p><p>They sell well.</p>`,
    },
    { from: 'Marit Olsen<marit@hagehuset.example>', replyto: 'Shop team<shop@hagehuset.example>' },
  ),
  write(
    'Invitation to the spring fair',
    { html: paragraphs('Dear exhibitor,\nyour booth for the spring fair is confirmed: hall 4.1, booth C22.') },
    { from: 'Spring Fair<service@springfair.example>', sender: 'mailer@sendwell.example' },
  ),
  write(
    'name+shop',
    { html: paragraphs('Hello,\ncan you answer to this address?') },
    { from: 'name+shop@corner.example' },
  ),
]

/**
 * Makes one letter of each entry. The key goes into the subject, so that a mail in the list can be
 * matched with its sample, and the markup follows the greeting unchanged. An empty record gives no
 * letters.
 */
export const hostileLetters = (hostile: Record<string, string>) =>
  Object.entries(hostile).map(([name, html]) =>
    write(`Stranger's letter: ${name}`, { html: `<p>Hello,</p>${html}` }, { from: 'Unknown<prize@evil.test>' }),
  )
