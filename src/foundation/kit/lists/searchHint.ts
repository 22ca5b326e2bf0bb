import { isZh, t } from '../../i18n'

/** The hint of a field that searches several things: "单号,公司名". */
export const searchHint = (...names: string[]) => names.map((name) => t(name)).join(isZh ? ',' : ', ')
