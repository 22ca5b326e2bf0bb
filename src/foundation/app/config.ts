/** The settings in `static/basicinfo.json`, which each company can change in its installation. */
export interface BasicInfo {
  /** Origin of the service, without a slash at the end. Empty: the origin that served the page. */
  baseurl: string
  /** The path under which the page's server passes requests on to `baseurl`. Only `npm run serve` sets it. */
  relay?: string
  servehost: string
  servehost2: string
  uploadhost: string
  aiSearchHost: string
  /** The origin of stored files, and the origin that serves previews of them. */
  osspreview: string[]
  appname: string
  title: string
  companyname: string
  beianhao: string
  /** The maker's website. Empty: the service's own page. */
  officalweb: string
  helpSite: string
  downloadPage: string
  officeViewer: string
  filingRegister: string
  wechatAuthorize: string
  wechatCorpId: string
  /** An address that opens a chat when a phone number is added at its end. */
  whatsappChat: string
  /** The address of WhatsApp Web, which the client controls. The demo service has a page in its place. */
  whatsappWeb: string
  /** Origins of Facebook's data and of its login dialog. */
  graphApi: string
  facebookLogin: string
  /** The version of Facebook's API that the client asks for, as "v16.0". */
  graphVersion: string
  /** The id of the company's app at Facebook. */
  facebookAppId: string
  /** The address of map tiles, with {z}, {x}, {y}, {language} and {key}. Empty: maps have a plain background. */
  mapTiles: string
  /** The service that finds places by name and by position. `mapKey` is its key and that of the map tiles. */
  mapService: string
  mapKey: string
  /** The address of a video about development letters. Empty: there is no link to it. */
  letterVideo: string
  /** Contacts for support. */
  supportEmail: string
  servicePhone: string
  wechatAccount: string
  /** Websites to which the trade toolbox links. */
  toolbox: Record<'economy' | 'customs' | 'customsFigures' | 'currencies' | 'tariffs', string>
}

/** These values hold until a company's file has others. A file that was written for an earlier version may lack them. */
const defaults: Partial<BasicInfo> = {
  whatsappChat: 'https://wa.me/',
  whatsappWeb: 'https://web.whatsapp.com/',
  graphApi: 'https://graph.facebook.com',
  facebookLogin: 'https://www.facebook.com',
  graphVersion: 'v16.0',
  facebookAppId: '',
  supportEmail: 'support@velmora.example',
  servicePhone: '+86 574 5555 0100',
  wechatAccount: '沃岚德外贸系统',
  toolbox: {
    economy: 'https://data.worldbank.org/indicator/NY.GDP.MKTP.CD',
    customs: 'http://online.customs.gov.cn',
    customsFigures: 'http://stats.customs.gov.cn',
    currencies: 'https://data.ecb.europa.eu/currency-converter',
    tariffs: 'http://wmsw.mofcom.gov.cn/wmsw/',
  },
}
export const basicinfo = { ...defaults } as BasicInfo

export function configure(stored: Partial<BasicInfo>) {
  const baseurl = (stored.baseurl || location.origin).replace(/\/$/, '')
  const servehost = baseurl + '/api/'
  const officalweb = stored.officalweb || baseurl
  Object.assign(basicinfo, stored, {
    baseurl,
    servehost,
    servehost2: baseurl + '/email/',
    uploadhost: servehost + 'uploadfile/upload',
    aiSearchHost: stored.aiSearchHost || baseurl + '/help-search/',
    helpSite: stored.helpSite || baseurl,
    officalweb,
    downloadPage: stored.downloadPage || officalweb + '/crmdownload/',
  })
}

/**
 * The address for a request to the service. With `relay`, requests go through the page's own server, because the
 * service may refuse pages of other origins.
 */
export function relayedAddress(address: string) {
  const { relay, baseurl } = basicinfo
  return relay && address.startsWith(baseurl + '/') ? location.origin + relay + address.slice(baseurl.length) : address
}

export async function loadConfiguration() {
  const reply = await fetch('./static/basicinfo.json')
  if (!reply.ok) throw new Error(`static/basicinfo.json: ${reply.status}`)
  configure(await reply.json())
}
