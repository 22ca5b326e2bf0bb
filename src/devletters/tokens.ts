import { t } from '@/foundation'

/** What stands for a variable in a text. */
export const tokenOf = (name: string) => `{${t(name)}}`
