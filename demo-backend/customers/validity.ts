import { isAddress } from '../../src/foundation/util/texts'
import { actions, data } from '../actions'
import { textIn } from '../texts'
import { contacts, leads, poolSettings, type StoredContact } from './records'

/** Public mail providers with domains in several countries. */
const mailboxes = {
  gmail: 'com',
  googlemail: 'com',
  outlook: 'com de fr it es pt be at dk ie cz hu com.br com.ar com.au com.tr co.id jp kr',
  hotmail: 'com co.uk de fr it es nl be at dk se no fi gr ca com.br com.ar com.tr co.jp co.th',
  live: 'com co.uk de fr it nl be at dk se no ca cn jp com.au com.mx com.pt',
  yahoo:
    'com co.uk de fr it es nl be at dk se no fi ie gr pl ro ca com.br com.ar com.mx com.au com.cn com.hk com.tw com.sg ' +
    'com.my com.ph com.vn com.tr co.id co.in co.jp co.kr co.th co.za',
  gmx: 'com de at ch net fr es co.uk',
}
const furtherDomains =
  'msn.com icloud.com me.com mac.com aol.com mail.com proton.me protonmail.com zoho.com fastmail.com web.de t-online.de ' +
  'freenet.de arcor.de bluewin.ch btinternet.com sky.com virginmedia.com orange.fr wanadoo.fr free.fr laposte.net sfr.fr ' +
  'libero.it virgilio.it tiscali.it alice.it telefonica.net sapo.pt ziggo.nl kpnmail.nl planet.nl telenet.be skynet.be ' +
  'telia.com wp.pl o2.pl onet.pl interia.pl seznam.cz centrum.cz azet.sk abv.bg mail.ru bk.ru list.ru inbox.ru yandex.ru ' +
  'yandex.com rambler.ru ukr.net comcast.net verizon.net att.net sbcglobal.net cox.net shaw.ca rogers.com uol.com.br ' +
  'bol.com.br terra.com.br bigpond.com optusnet.com.au xtra.co.nz rediffmail.com walla.co.il naver.com daum.net ' +
  'hanmail.net qq.com foxmail.com 163.com 126.com yeah.net 139.com 189.cn sina.com sina.cn sohu.com aliyun.com'

/** Domains of public mail providers. The organisation can add others. */
export const commonSuffixes = [
  ...Object.entries(mailboxes).flatMap(([name, ends]) => ends.split(' ').map((end) => `${name}.${end}`)),
  ...furtherDomains.split(' '),
]

export const publicSuffixes = () => new Set([...commonSuffixes, ...poolSettings.rows[0].email_suffix.split(',')])

/**
 * Returns a test for contacts with this mail address or, unless its domain is a public provider's, with any address of the
 * domain.
 */
export function isAt(email: string): (contact: Pick<StoredContact, 'email'>) => boolean {
  const address = email.trim().toLowerCase()
  if (!isAddress(address)) return () => false
  const suffix = address.slice(address.indexOf('@'))
  const isPublic = publicSuffixes().has(suffix.slice(1))
  return ({ email: other }) => {
    const otherAddress = other?.trim().toLowerCase()
    return isPublic ? otherAddress === address : !!otherAddress?.endsWith(suffix)
  }
}

const commonDomains = new Set(commonSuffixes)
/** What a contact's address shares with those of his colleagues: the domain or, at a public provider, all of it. */
function sharedPart({ email }: Pick<StoredContact, 'email'>) {
  const address = email?.trim().toLowerCase() ?? ''
  const domain = address.slice(address.indexOf('@') + 1)
  return commonDomains.has(domain) ? address : domain
}
export const contactsAt = (email: string) => contacts.by(sharedPart, sharedPart({ email })).filter(isAt(email))

/** The domains of the examples don't exist and can't be asked: the answer follows from the stored records. */
export function validity(email: string): { status: '有效' | '无效' | '高风险'; reason: string } {
  if (!isAddress(email)) return { status: '无效', reason: '邮箱格式不正确' }
  const isSameAddress = (other?: string) => other?.toLowerCase() === email.toLowerCase()
  const bounced =
    contacts.find((contact) => contact.bounce === '是' && isSameAddress(contact.email)) ??
    leads.find((lead) => lead.back_email === '是' && isSameAddress(lead.email))
  if (bounced) return { status: '无效', reason: '邮箱不存在' }
  if (/^(info|sales|contact|office)@/i.test(email)) return { status: '高风险', reason: '公共邮箱，可能无人查看' }
  return { status: '有效', reason: '邮箱可以收信' }
}

actions({
  'emailTemplate/validEmail'({ args, language }) {
    const { status, reason } = validity(String(args.email ?? ''))
    return data({ email: args.email, status, reason: textIn(language, reason) })
  },
})
