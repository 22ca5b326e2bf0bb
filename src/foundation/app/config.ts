/** The endpoint configuration: one file beside the page, `static/basicinfo.json`, which an installation may edit. */
export interface BasicInfo {
  /** Origin of the service, without a slash at the end. Empty: the origin that served the page. */
  baseurl: string
  /** The path under which the page's own server passes requests on to `baseurl`; only `npm run serve` sets it. */
  relay?: string
  servehost: string
  servehost2: string
  uploadhost: string
  aiSearchHost: string
  /** Object storage's origin, then the origin that serves previews of the same files. */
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
  /** Opens a chat with the number that is appended. */
  whatsappChat: string
  /** The page that WhatsApp logins drive. Another address than the real one plays it. */
  whatsappWeb: string
  /** Origins of Facebook's data and of its login dialog. */
  graphApi: string
  facebookLogin: string
  /** The application by which the installation is known to Facebook. */
  facebookAppId: string
  /** Pattern of the addresses of map tiles, with {z}, {x}, {y}, {language} and {key}. Empty: the ground stays plain. */
  mapTiles: string
  /** Finds places by name and by position; `mapKey` opens both services. */
  mapService: string
  mapKey: string
  /** A film about development letters; without it nothing leads there. */
  letterVideo: string
  /** Where users find the maker. */
  supportEmail: string
  servicePhone: string
  wechatAccount: string
  /** Outside sites of the trade toolbox. */
  toolbox: Record<'economy' | 'customs' | 'customsFigures' | 'currencies' | 'tariffs', string>
}

export const basicinfo = {} as BasicInfo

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

/** Where the page reaches an address of the service, which may lie on an origin that answers no page but its own. */
export function reachable(address: string) {
  const { relay, baseurl } = basicinfo
  return relay && address.startsWith(baseurl + '/') ? location.origin + relay + address.slice(baseurl.length) : address
}

export async function loadConfiguration() {
  const reply = await fetch('./static/basicinfo.json')
  if (!reply.ok) throw new Error(`static/basicinfo.json: ${reply.status}`)
  configure(await reply.json())
}
