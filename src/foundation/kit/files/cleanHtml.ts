import createPurifier from 'dompurify'
import { basicinfo } from '../../app/config'

export interface CleanOptions {
  /**
   * The HTML is shown apart from the page (in a shadow tree, an iframe or the editor) and keeps its styles. Within the page, only
   * colours and font weights stay: other styles could cover the client.
   */
  apart?: boolean
  /** Leaves out pictures from other servers. */
  blockPictures?: boolean
}

const tags =
  'a abbr acronym address area article aside b bdi bdo big blockquote br caption center cite code col colgroup dd del ' +
  'details dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hr i img ins kbd li main map mark ' +
  'nav ol p pre q rp rt ruby s samp section small span strike strong style sub summary sup table tbody td tfoot ' +
  'th thead time tr tt u ul var wbr'
const tagsWithin = 'b em font i mark span strong'
const attributes =
  'align alt background bgcolor border cellpadding cellspacing class color colspan coords dir face height href hspace ' +
  'id lang link name nowrap rowspan shape size span src start style summary text title type usemap valign vspace width'

/** A purifier of our own: its hooks don't affect other users of the library. */
const purifier = createPurifier(globalThis.window)

// Office programs put style sheets into a comment, which the purifier would remove as hidden HTML.
purifier.addHook('beforeSanitizeElements', (node) => {
  if (node instanceof HTMLStyleElement) node.textContent = node.textContent.replace(/<!--|-->/g, '')
})

const hasScheme = (address: string) => /^[a-z][a-z\d+.-]*:/i.test(address)

const looksWithin = /^(color|background-color|font-weight)$/

/** Properties that would move an element out of its place. */
const placing = new RegExp(
  '^(--|position|z-index|inset|transform|translate|rotate|scale|offset|animation|transition|view-|anchor|behavior|' +
    '-moz-binding|-webkit-app)',
)

/** Properties in which an address means a picture; in other properties, addresses are removed. */
const pictured = /^(background-image|list-style-image|border-image-source|content)$/

/** Whether a picture is in the HTML itself or on our own service. */
function isOwnPicture(address: string): boolean {
  if (/^(data:image\/|cid:|blob:)/i.test(address)) return true
  const own = [basicinfo.baseurl, ...(basicinfo.osspreview ?? [])].filter(Boolean)
  return own.some((origin) => address.startsWith(origin.replace(/\/*$/, '/')))
}

const isPicture = (address: string) => !hasScheme(address) || /^(data:image\/|cid:|blob:|https?:)/i.test(address)

class Cleaner {
  blocked = 0

  constructor(private options: CleanOptions) {}

  private admits(address: string): boolean {
    if (!isPicture(address)) return false
    if (!this.options.blockPictures || isOwnPicture(address)) return true
    this.blocked++
    return false
  }

  /** Addresses can be written in many ways: only values that the browser has brought into its plain form are allowed. */
  private admitsValue(value: string): boolean {
    if (!value || /[\\]|\b(var|env|attr|image|image-set|src|element|expression)\(/i.test(value)) return false
    const count = value.match(/url\(/gi)?.length ?? 0
    // No real letter has so many, and reading them could take minutes.
    if (count > 20) return false
    const addresses = [...value.matchAll(/url\("?([^")]*)"?\)/gi)]
    return addresses.length === count && addresses.every(([, url]) => this.admits(url))
  }

  /** Removes properties that could load something or move the element out of its place. */
  private cleanStyle(style: CSSStyleDeclaration) {
    for (const name of Array.from(style)) {
      const value = style.getPropertyValue(name)
      const stays = this.options.apart
        ? !placing.test(name) && !(name.startsWith('margin') && /-\s*[\d.]|\(/.test(value))
        : looksWithin.test(name)
      const loads = /url\(/i.test(value) && !pictured.test(name)
      if (!stays || loads || !this.admitsValue(value)) style.removeProperty(name)
    }
  }

  /** Gives a removed picture's place the size that the picture had. */
  private holdPlace(picture: HTMLElement) {
    picture.setAttribute('src', 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==')
    picture.setAttribute('data-blocked', '')
    if (!picture.title) picture.title = picture.getAttribute('alt') ?? ''
  }

  private cleanRule(rule: CSSRule): string {
    if (rule instanceof CSSStyleRule) {
      this.cleanStyle(rule.style)
      return `${rule.selectorText.replace(/(^|[\s,>+~(])(html\s+)?(body|html)\b/gi, '$1.sheet')}{${rule.style.cssText}}`
    }
    if (rule instanceof CSSMediaRule) return `@media ${rule.conditionText}{${this.cleanRules(rule.cssRules)}}`
    return ''
  }

  private cleanRules(rules: CSSRuleList): string {
    return Array.from(rules, (rule) => this.cleanRule(rule)).join('\n')
  }

  private cleanSheet(text: string): string {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(text)
    // A text in a rule must not end the `style` element.
    return this.cleanRules(sheet.cssRules).replaceAll('</', '<\\/')
  }

  cleanElement(element: HTMLElement) {
    if (element.localName === 'style') element.textContent = this.cleanSheet(element.textContent ?? '')
    if (element.hasAttribute('style')) {
      this.cleanStyle(element.style)
      if (!element.style.length) element.removeAttribute('style')
    }
    for (const name of ['src', 'background']) {
      const address = element.getAttribute(name)
      if (address === null || this.admits(address.trim())) continue
      element.removeAttribute(name)
      if (name === 'src' && this.options.blockPictures) this.holdPlace(element)
    }
    if (!element.hasAttribute('href')) return
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
}

export interface CleanTree {
  /** Stands in an inert document, in which nothing loads. */
  sheet: HTMLElement
  /** The number of pictures that were left out. */
  blocked: number
}

/** Like `cleanHtml`, but returns elements; the styles of the HTML's `body` are on the outermost one. */
export function cleanTree(markup: string, options: CleanOptions = {}): CleanTree {
  const { apart } = options
  const page = purifier.sanitize(markup, {
    ALLOWED_TAGS: ['html', 'head', 'body', '#text', ...(apart ? tags : tagsWithin).split(' ')],
    ALLOWED_ATTR: apart ? attributes.split(' ') : ['color', 'style'],
    ALLOW_DATA_ATTR: false,
    ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel|cid|blob):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
    WHOLE_DOCUMENT: true,
    RETURN_DOM: true,
  }) as HTMLElement
  const body = page.querySelector('body') ?? page
  const sheet = page.ownerDocument.createElement('div')
  if (page.dir) sheet.dir = page.dir
  for (const name of ['style', 'dir', 'class'])
    if (body.hasAttribute(name)) sheet.setAttribute(name, body.getAttribute(name)!)
  // Older letters have their colours in these attributes, often without the "#".
  const colour = (name: string) => body.getAttribute(name)?.replace(/^(?=[\da-f]{6}$)/i, '#') ?? ''
  sheet.style.backgroundColor ||= colour('bgcolor')
  sheet.style.color ||= colour('text')
  if (!page.querySelector('style'))
    for (const link of body.querySelectorAll<HTMLElement>('a[href]')) link.style.color ||= colour('link')
  sheet.append(...page.querySelectorAll('head > style'), ...body.childNodes)
  const cleaner = new Cleaner(options)
  for (const element of [sheet, ...sheet.querySelectorAll<HTMLElement>('*')]) cleaner.cleanElement(element)
  return { sheet, blocked: cleaner.blocked }
}

/** Makes foreign HTML harmless: nothing in it runs, sends data or leaves its place. */
export function cleanHtml(markup: string | null | undefined, options: CleanOptions = {}): string {
  if (!markup) return ''
  const { sheet } = cleanTree(markup, options)
  return options.apart && sheet.attributes.length ? sheet.outerHTML : sheet.innerHTML
}
