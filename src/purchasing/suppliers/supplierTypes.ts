/**
 * The kinds of suppliers. `as const` keeps the literal names, so the type follows the list.
 */
export const supplierTypes = ['供货商', '物流商', '其他'] as const
export type SupplierType = (typeof supplierTypes)[number]
