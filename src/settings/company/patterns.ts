import { t } from '@/foundation'

/** The variables of document numbers, in the order of their buttons; patterns are stored with these names. */
export const documentVariables = ['公司简称', '年', '月', '日', '目的国简称', '人员简称', '序号']
export const purchaseVariables = ['公司简称', '年', '月', '日', '供应商简称', '人员简称', '序号']

const renamed = (pattern: string, names: [from: string, to: string][]) =>
  pattern.replace(/\{([^{}]+)\}/g, (variable, name) => {
    const pair = names.find(([from]) => from === name)
    return pair ? `{${pair[1]}}` : variable
  })

/** A stored pattern as users read it in their language, and back. */
export const shownPattern = (pattern: string, variables: string[]) =>
  renamed(
    pattern,
    variables.map((name) => [name, t(name)]),
  )
export const storedPattern = (pattern: string, variables: string[]) =>
  renamed(
    pattern,
    variables.map((name) => [t(name), name]),
  )
