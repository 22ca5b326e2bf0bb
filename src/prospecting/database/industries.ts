import { isZh } from '@/foundation'
import { industryGroups } from './industryGroups'

/** The industry groups in the user's language. */
export const industries: readonly { code: string; name: string }[] = industryGroups.map(
  ({ code, english, chinese }) => ({ code, name: isZh ? chinese : english }),
)

const names = new Map(industries.map(({ code, name }) => [code, name]))

/** Nothing for a code that isn't a group's. */
export const industryName = (code: string) => names.get(code)
