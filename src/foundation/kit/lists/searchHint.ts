import { isZh, t } from '../../i18n'

/** The placeholder of a search field: the names of the fields that it searches, "单号,公司名". */
export const searchHint = (...names: string[]) => names.map((name) => t(name)).join(isZh ? ',' : ', ')
