import { addSubject } from '../devletters/content'
import { addVariable, analyses, templates } from '../devletters/records'
import { daysAgo } from '../time'
import { users, type User } from './organisation'

const sales = () => users.get(3)!
const sales2 = () => users.get(4)!

const swatch = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="240" height="120"><rect width="240" height="120" rx="8" fill="${color}"/></svg>`)}`

function addTemplate({ id }: User, name: string, lines: string[], paragraphs: string[], shared_state: 0 | 1 = 0) {
  const subjectids = lines.map((line) => addSubject(users.get(id)!, line).id).join()
  const content = paragraphs.map((text) => `<p>${text}</p>`).join('')
  return templates.add({ name, subjectids, content, shared_state, user_id: id })
}

function addContent() {
  const wordings: Record<string, string[]> = {
    公司产品: ['solar lanterns', 'string lights for gardens', 'outdoor lamps'],
    产品卖点1: ['Every lamp is tested for 48 hours.', 'Our lanterns shine for twelve hours & survive the winter.'],
    认证: ['CE', 'GS', 'ISO 9001'],
    网址: [],
    联系方式: ['<p><b>Lin Xiaotong</b><br>Velmora Trade Co., Ltd.<br>Ningbo, China</p>'],
    主推产品: [`<p>This season's colour:</p><p><img src="${swatch('#6b8f71')}" width="240" height="120"></p>`],
  }
  for (const [name, list] of Object.entries(wordings)) addVariable(sales().id, name, list)

  addTemplate(
    sales(),
    '开发信：户外灯具',
    ['Garden lanterns for the new season', 'Direct from the factory in Ningbo', '{公司产品} for {公司名}'],
    [
      'Dear {客户名},',
      'we make {公司产品} for garden centres in twelve countries. {产品卖点1} May I send you our new catalogue?',
      '{联系方式}',
    ],
    1,
  )
  const greeting = addTemplate(
    sales(),
    '节日问候',
    [],
    ['Dear {客户名},', 'we wish you and your team happy holidays and look forward to the new year.'],
  )
  // Its subject has since been deleted.
  templates.save({ id: greeting.id, subjectids: '9999' })
  addTemplate(
    sales(),
    '新品, 春季',
    ['New for spring: {公司产品}'],
    ['Dear {客户名},', 'our spring range is ready, all of it with {认证}.', '{主推产品}'],
  )

  addVariable(sales2().id, '展会', ['the spring fair in Cologne', 'our stand in hall 7'])
  addTemplate(
    sales2(),
    '展会邀请',
    ['Will we meet at {展会}?'],
    ['Dear {客户名},', 'we would be glad to welcome {公司名} at {展会}.'],
    1,
  )
}

/** Mails that were pasted to become templates. */
function addAnalyses() {
  const message = [
    { topic: '开场白', content: 'I found your company at the garden fair.', common: 0 },
    { topic: '产品介绍', content: 'We make solar lanterns that shine for twelve hours.', common: 0 },
    { topic: '邀请', content: 'May I send you our catalogue?', common: 1 },
  ]
  const analysisRaw = ['Dear Emma,', ...message.map(({ content }) => content), 'Best regards'].join('\n')
  const result = JSON.stringify({ message, template: 'Dear {客户名},\n{开场白}\n{产品介绍}\n{邀请}\nBest regards' })
  const common = JSON.stringify({ message: [{ company: ['Velmora'], product: 'solar lanterns' }] })
  const told = [
    ['success', result, common],
    ['analysisSuccess', result, common],
    ['elementSuccess', null, common],
    ['failed', null, null],
    ['success', '{"message":[', common],
  ] as const
  told.forEach(([status, analysisResult, analysisCommon], index) =>
    analyses.add({
      user_id: sales().id,
      analysisRaw,
      analysisRawTheme: ['Solar lanterns', 'Our new range', 'Garden fair'][index % 3],
      analysisStart: daysAgo(9 - index, '15:20'),
      status,
      analysisResult,
      analysisCommon,
      product: 'solar lanterns',
    }),
  )
}

export function seedDevletters() {
  addContent()
  addAnalyses()
}
