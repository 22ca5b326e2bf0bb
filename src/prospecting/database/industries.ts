import { isZh } from '@/foundation'
import { industryGroups } from './industryGroups'

/** The industry groups in the user's language. */
export const industries: readonly { code: string; name: string }[] = industryGroups.map(
  ({ code, english, chinese }) => ({ code, name: isZh ? chinese : english }),
)

const names = new Map(industries.map(({ code, name }) => [code, name]))

/** undefined for a code that isn't in the list of groups. */
export const industryName = (code: string) => names.get(code)
