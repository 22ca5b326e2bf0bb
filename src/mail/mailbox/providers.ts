/**
 * Pairs the incoming and outgoing server names of mail services with a display name, and chooses
 * an account's icon from its incoming server alone. The two tables are independent: a service
 * without an icon pattern gets the default icon. The first matching pattern wins, so the narrower
 * one must stand first: "imap.exmail.qq.com" fits both the exmail and the general qq.com pattern.
 */
interface Provider {
  /** A Chinese source text. */
  name: string
  imap_host: string
  smtp_host: string
}

const at = (name: string, imap_host: string, smtp_host: string): Provider => ({ name, imap_host, smtp_host })
/**
 * `as const` makes this a tuple of two, without which it couldn't be spread into the fixed
 * parameters of `at`.
 */
const microsoft = ['outlook.office365.com', 'smtp-mail.outlook.com'] as const

/**
 * Hosts aren't unique: the entries built from `microsoft` differ only in name, so a search by host
 * would stop at the first.
 */
export const providers: Provider[] = [
  at('腾讯企业邮箱', 'imap.exmail.qq.com', 'smtp.exmail.qq.com'),
  at('网易企业邮箱', 'imap.qiye.163.com', 'smtp.qiye.163.com'),
  at('网易企业邮箱(海外)', 'hwimap.qiye.163.com', 'hwsmtp.qiye.163.com'),
  at('网易163邮箱', 'imap.163.com', 'smtp.163.com'),
  at('QQ邮箱', 'imap.qq.com', 'smtp.qq.com'),
  at('263邮箱', 'imap.263.net', 'smtp.263.net'),
  at('263邮箱(海外)', 'imapw.263.net', 'smtpw.263.net'),
  at('126邮箱', 'imap.126.com', 'smtp.126.com'),
  at('橙邮', 'imap.chengmail.cn', 'smtp.chengmail.cn'),
  at('阿里云企业邮箱', 'imap.qiye.aliyun.com', 'smtp.qiye.aliyun.com'),
  at('新网全球邮', 'imap.global-mail.cn', 'smtp.global-mail.cn'),
  at('GoDaddy邮箱', 'imap.secureserver.net', 'smtpout.secureserver.net'),
  at('新浪com邮箱', 'imap.sina.com', 'smtp.sina.com'),
  at('新浪cn邮箱', 'imap.sina.cn', 'smtp.sina.cn'),
  at('新浪企业邮箱', 'imap.sina.net', 'smtp.sina.net'),
  at('谷歌Gmail', 'imap.gmail.com', 'smtp.gmail.com'),
  at('Outlook邮箱', ...microsoft),
  at('微软Hotmail', ...microsoft),
  at('微软Live', ...microsoft),
  at('微软Msn', ...microsoft),
  at('雅虎邮箱', 'imap.mail.yahoo.com', 'smtp.mail.yahoo.com'),
  at('189邮箱', 'imap.189.cn', 'smtp.189.cn'),
  at('139邮箱', 'imap.139.com', 'smtp.139.com'),
  at('其他邮箱', '', ''),
]

/** The client's icons, by the end of the incoming server's name, as providers have several servers; untranslated. */
const icons: [domain: RegExp, icon: string][] = [
  [/\b(163\.com|126\.com|yeah\.net)$/, '163邮箱'],
  [/\bexmail\.qq\.com$/, '腾讯企业邮箱'],
  [/\bqq\.com$/, 'QQ邮箱'],
  [/\b263\.net$/, '263邮箱'],
  [/\b(qiye\.aliyun|mxhichina)\.com$/, '阿里云邮箱'],
]

// untranslated
export const accountIcon = (imapHost = '') => icons.find(([domain]) => domain.test(imapHost))?.[1] ?? '默认邮箱'
