import dayjs, { type ConfigType } from 'dayjs'
import { isZh, t } from '../i18n'
import { may } from '../session/rights'
import { writeClipboard } from './clipboard'
import { parseDate } from './dates'
import { percent, type Numeric } from './decimals'
import { null2str } from './texts'
import { thisYear, today } from './today'
import { $mMessage } from './toast'

// Column formatters get the row, the column and the cell's value; most also serve in templates with a single argument.

const dateTimePattern = 'YYYY-MM-DD HH:mm'
const datePattern = 'YYYY-MM-DD'

function format(date: ConfigType, pattern: string): string {
  // `dayjs(undefined)` is now, `dayjs(null)` is invalid.
  const time = dayjs(date ?? null)
  return time.isValid() ? time.format(pattern) : ''
}

/** Formats a date of the service: a text, seconds, or milliseconds, which are told from seconds by their size. */
const formatAnswered = (date: unknown, pattern: string) =>
  date ? format((typeof date === 'number' && date < 1e11 ? date * 1000 : date) as ConfigType, pattern) : ''

/** "2024-03-05" */
export const formatDate = (date: unknown) => formatAnswered(date, datePattern)
/** "2024-03-05 08:04" */
export const formatDateTime = (date: unknown) => formatAnswered(date, dateTimePattern)

const formatSeconds = (seconds: unknown, pattern: string) =>
  typeof seconds === 'number' && seconds ? format(seconds * 1000, pattern) : ''

export const timestampFormatter = (row: unknown, _column?: unknown, value?: unknown) =>
  formatSeconds(value || row, dateTimePattern)

export const tableTimestampFormatter = (_row: unknown, _column: unknown, value: unknown) =>
  formatSeconds(value, dateTimePattern)

export const timestamp2ShortFormatter = (row: unknown, _column?: unknown, value?: unknown) =>
  formatSeconds(value || row, datePattern)

export function longDate2ShortFormatter(row: unknown, _column?: unknown, value?: unknown): string {
  const date = value ?? row
  return date && (typeof date === 'string' || typeof date === 'number') ? format(date, datePattern) : ''
}

export const string2Date = parseDate

export const getShortTimeStr = (date: Date | string | number) => format(date, datePattern)

export const compareTimeString = (a: Date | string, b: Date | string) => dayjs(a).isAfter(b)

export const appendDayFromNow = (count: number) => dayjs().add(count, 'day').format(datePattern)
export const minusDayFromNow = (count: number) => appendDayFromNow(-count)
export const appendYearFromNow = (years: number) => dayjs().add(years, 'year').format(datePattern)
export const minusYearFromNow = (years: number) => appendYearFromNow(-years)
export const getTodayShortString = today
export const getYearStart = () => dayjs().startOf('year').format(datePattern)

/** The years that filters offer, newest first. */
export function selectedYears(): number[] {
  const year = thisYear()
  return Array.from({ length: year - 2017 }, (_, index) => year - index)
}

/** 13 → "13 %", with a space: for prices, discounts, approvals and the opening rate of letters. */
export const percentFormatter = (row: unknown, _column?: unknown, value: unknown = row) =>
  typeof value === 'object' ? '' : percent(value as Numeric).replace('%', ' %')

/** 30 → "30天". */
export const dayCount = (value: Numeric) => (value === '' || value == null ? '' : t('{}天', value))

export const translateFormatter = (_row: unknown, _column: unknown, value: unknown) => t(String(value ?? ''))

const summaryTypes: Record<string, string> = { 1: '来信', 2: '去信', 3: '手动添加', 4: '系统生成', 5: '邮件代发' }

export const summaryTypeFormatter = (row: unknown, _column?: unknown, value?: unknown) =>
  t(summaryTypes[String(value ?? row)] ?? '')

const companyLogTypes: Record<string, string> = {
  1: '部门被删除移至上级部门公海',
  2: '新增',
  3: '转移',
  4: '共享',
  5: '从公海领取',
  6: '移至公海',
  7: '未联系掉入公海',
  8: '导入',
  9: '部门公海被关闭移至上级部门公海',
  10: '超时未领取移至上级部门公海',
  11: '成单客户未成单',
  12: '成单客户未联系',
  13: '未成单客户未成单',
  14: '未成单客户未联系',
}

export const companyLogTypeFormatter = (row: { type2?: number | null }) =>
  t((companyLogTypes[String(row.type2)] ?? '') + '##state')

export interface DispatchSource {
  type?: string
  inoutCode?: string
  batch?: string
  purchaseCode?: string
  supplierCompanyName?: string
}

/** Stands between a label and its value in a line of text. */
export const colon = isZh ? ':' : ': '

/** Names the stock movement or the purchase from which a line of a dispatch note takes its goods. */
export function dispatchSourceFormatter(line: DispatchSource): string {
  const field = (label: string, value?: string) => t(label) + colon + null2str(value)
  if (line.type === '库存') return [t('库存发货'), field('单号', line.inoutCode), field('批次号', line.batch)].join(' ')
  if (line.type === '采购')
    return [t('采购发货'), field('单号', line.purchaseCode), field('供应商', line.supplierCompanyName)].join(' ')
  return ''
}

export interface PricedProduct {
  price_type?: number
  purchaseCurrency?: string
  purchase?: number | string | null
  currency?: string
  price?: number | string | null
  basic_profit?: number | string | null
}

/** The prices of a product that the user may see, in one line. */
export function productSalePriceFormatter(product: PricedProduct): string {
  const amount = (currency?: string, value?: number | string | null) => `${null2str(currency)} ${null2str(value)}`
  const fixedPrice = product.price_type === 1
  return [
    !fixedPrice &&
      may('seePurchaseGuide') &&
      `${t('采购指导价')}:${amount(product.purchaseCurrency, product.purchase)}`,
    may('seeSalesGuide') && `${t('销售指导价')}:${amount(product.currency, product.price)}`,
    may('seeProfits') && `${t('利润率')}:${percent(product.basic_profit)}`,
  ]
    .filter(Boolean)
    .join(',')
}

const uploadLimit = 200

/** Returns false for a file that is too large, which cancels the upload. */
export function fileBeforeUpload(file: { size: number }): boolean {
  const fits = file.size / 1024 / 1024 < uploadLimit
  if (!fits) $mMessage(`${t('上传文件大小不能超过')}${uploadLimit}MB!`, 'error')
  return fits
}

const suffixIcons: Record<string, string> = {
  image: 'png jpg jpeg tif gif webp',
  excel: 'xlsx xls',
  rar: 'zip rar 7z',
  txt: 'txt log sql',
  word: 'word docx doc',
  ppt: 'pptx ppt',
  video: 'avi mp4 rmvb',
  pdf: 'pdf',
  audio: 'mp3 aac',
}

/** The name of a file's icon. "image" has no icon: the picture itself is shown. */
export function getFileSuffixIcon(name: unknown): string {
  const suffix = typeof name === 'string' ? name.split('.').pop()!.toLowerCase() : ''
  return Object.keys(suffixIcons).find((icon) => suffixIcons[icon].split(' ').includes(suffix)) ?? 'files'
}

let tooltipTimer: ReturnType<typeof setTimeout>

/** Copies a text. With the event of the click, "copied" shows beside the pointer. */
export async function copyText(text = '', event?: { clientX?: number; clientY?: number }): Promise<void> {
  await writeClipboard(text)
  if (!event) return
  const tooltip = document.getElementById('el-tooltip') ?? document.body.appendChild(newTooltip())
  const { clientX, clientY } = event
  tooltip.textContent = t('已复制')
  tooltip.style.left = clientX && clientY ? `${clientX}px` : '50%'
  tooltip.style.top = clientX && clientY ? `${clientY - 50}px` : '150px'
  tooltip.style.display = 'block'
  clearTimeout(tooltipTimer)
  tooltipTimer = setTimeout(() => (tooltip.style.display = 'none'), 1000)
}

function newTooltip(): HTMLElement {
  const tooltip = document.createElement('div')
  tooltip.id = 'el-tooltip'
  tooltip.setAttribute('role', 'status')
  tooltip.style.cssText =
    'position: fixed; z-index: 2039; padding: 6px 10px; border-radius: 4px; font-size: 13px; line-height: 20px; ' +
    'color: #fff; background: #303133; pointer-events: none; white-space: nowrap; transform: translateX(-50%)'
  return tooltip
}
