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

/** The search form: lists instead of joined texts, and a span or days instead of `date`. */
export interface SearchForm extends Omit<CustomsSearch, Lists> {
  span: keyof typeof spans
  /** The first and last day that the user has entered; undefined: the span counts. */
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

/** A search needs at least one of these fields. */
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

/**
 * Fills in a tag's conditions; without a tag they are emptied. Exclusions that the tag leaves empty stay as they are.
 */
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
