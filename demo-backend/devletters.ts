/*
 * Serves fixed mail templates with their subjects. A letter is found by the call's id and gets the
 * first subject that its template lists, or the template's name if it lists none.
 */
import { actions, data, refuse, type Call } from './actions'

const subjects = [
  { id: 1, subject: 'Garden lanterns for the new season' },
  { id: 2, subject: 'Direct from the factory in Ningbo' },
]
const templates = [
  {
    id: 1,
    name: '开发信：户外灯具',
    subjectids: '1,2',
    content:
      '<p>Dear {客户名},</p><p>We make solar lanterns and string lights for garden centres in twelve countries. May I send you our new catalogue?</p>',
  },
  {
    id: 2,
    name: '节日问候',
    subjectids: '',
    content: '<p>Dear {客户名},</p><p>We wish you and your team happy holidays and look forward to the new year.</p>',
  },
]

function letter({ id }: Call) {
  const { content, subjectids, name } = templates.find((one) => one.id === id) ?? refuse('记录不存在或已被删除')
  // Ids are compared as text because subjectids is one string: '1,2' finds subject 1 first, while
  // an empty string splits into one empty part that equals no id.
  const subject = subjects.find((one) => subjectids.split(',').includes(String(one.id)))?.subject ?? name
  return data({ subject, content })
}

actions({
  'emailTemplate/beforeTemplateInit': () => data({ templatelist: templates, subjectlist: subjects, varnamelist: [] }),
  'email/getPreviewEmail': letter,
  'emailTemplate/getDevletterDetail': letter,
})
