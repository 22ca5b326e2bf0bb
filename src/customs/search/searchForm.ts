import { getYearStart, minusYearFromNow, today } from '@/foundation/util'
import type { CustomsSearch, ProductTag } from '../customs.types'

export const continents = ['北美洲', '南美洲', '欧洲', '亚洲', '非洲', '大洋洲']

/** Periods that end today. */
export const spans = {
  thisYear: { label: '本年', start: getYearStart },
  oneYear: { label: '一年', start: () => minusYearFromNow(1) },
  twoYear: { label: '二年', start: () => minusYearFromNow(2) },
  threeYear: { label: '三年', start: () => minusYearFromNow(3) },
}

type Lists = 'date' | 'destState' | 'isInputPreciseList'

/** A search as it is being filled in. */
export interface SearchForm extends Omit<CustomsSearch, Lists> {
  span: keyof typeof spans
  /** Days of the user's own; without them the span counts. */
  days?: string[] | null | ''
  destState: string[]
  isInputPreciseList: string[]
}

export const freshForm = (): SearchForm => ({
  dataSource: '全球',
  datatype: 2,
  HS_CODE: '',
  GOODS_DESC: '',
  ORIGIN_COUNTRY_TC: '',
  DEST_COUNTRY_TC: '',
  CONSIGNEE: '',
  SHIPPER: '',
  span: 'oneYear',
  destState: [...continents],
  relationFlag: 0,
  csRelationFlag: 0,
  isInputPreciseList: [],
  preciseMatching: true,
  exclude: { checkExclude: false, goodDesc: '', purchase: '', hsCode: '', provider: '', dest: '', original: '' },
})

export const periodOf = ({ span, days }: SearchForm): string[] =>
  days === undefined ? [spans[span].start(), today()] : days || []

/** What must be known before anything is searched for. */
export const isFilled = ({ GOODS_DESC, HS_CODE, CONSIGNEE, SHIPPER }: SearchForm) =>
  !!(GOODS_DESC || HS_CODE || CONSIGNEE || SHIPPER)

export function requestOf(form: SearchForm): CustomsSearch {
  const { span: _, days: __, ...fields } = form
  return {
    ...fields,
    date: periodOf(form).join(),
    destState: form.destState.length === continents.length ? '全部' : form.destState.join(),
    isInputPreciseList: form.isInputPreciseList.toSorted().join(),
    exclude: { ...form.exclude },
  }
}

/** Without a tag, its fields are emptied; of the exclusions only those that the tag names change. */
export function applyTag(form: SearchForm, tag?: ProductTag) {
  form.GOODS_DESC = tag?.description ?? ''
  form.HS_CODE = tag?.hscode ?? ''
  form.ORIGIN_COUNTRY_TC = tag?.original ?? ''
  form.DEST_COUNTRY_TC = tag?.dest ?? ''
  form.exclude.checkExclude = !!tag?.exclude
  if (!tag?.exclude) return
  const { excludeHS, excludeGoods, excludeProvider, excludePurchase } = tag
  if (excludeHS) form.exclude.hsCode = excludeHS
  if (excludeGoods) form.exclude.goodDesc = excludeGoods
  if (excludeProvider) form.exclude.provider = excludeProvider
  if (excludePurchase) form.exclude.purchase = excludePurchase
}
