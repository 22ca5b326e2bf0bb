import { isAddress } from '../../src/foundation/util/texts'
import { actions, data } from '../actions'
import { textIn } from '../texts'
import { contacts, leads, poolSettings } from './records'

/** Suffixes of mailboxes that anybody can have; the organisation adds its own. */
export const commonSuffixes = (
  'gmail.com googlemail.com outlook.com hotmail.com hotmail.co.uk live.com msn.com yahoo.com yahoo.co.uk yahoo.fr ' +
  'yahoo.co.jp icloud.com me.com aol.com protonmail.com gmx.com gmx.de web.de t-online.de mail.ru yandex.ru qq.com ' +
  'foxmail.com 163.com 126.com 139.com sina.com naver.com orange.fr wanadoo.fr libero.it'
).split(' ')

export const publicSuffixes = () => new Set([...commonSuffixes, ...poolSettings.rows[0].email_suffix.split(',')])

/** Invented domains can't be asked, so the answer follows from what is known of the address. */
export function validity(email: string): { status: '有效' | '无效' | '高风险'; reason: string } {
  if (!isAddress(email)) return { status: '无效', reason: '邮箱格式不正确' }
  const isHis = (other?: string) => other?.toLowerCase() === email.toLowerCase()
  const cameBack =
    contacts.find((contact) => contact.bounce === '是' && isHis(contact.email)) ??
    leads.find((lead) => lead.back_email === '是' && isHis(lead.email))
  if (cameBack) return { status: '无效', reason: '邮箱不存在' }
  if (/^(info|sales|contact|office)@/i.test(email)) return { status: '高风险', reason: '公共邮箱，可能无人查看' }
  return { status: '有效', reason: '邮箱可以收信' }
}

actions({
  'emailTemplate/validEmail'({ args, language }) {
    const { status, reason } = validity(String(args.email ?? ''))
    return data({ email: args.email, status, reason: textIn(language, reason) })
  },
})
