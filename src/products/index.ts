/** What other areas use of the products. */

/** A product as pickers hand it over. */
export interface PickedProduct {
  id: number
  cname: string
  ename: string
  productCode: string
  model_number: string
  standard: string
  unitEname: string
  price_term: string
  delivery: string
  attribute: string
  defined_standard: string
  url: string
  firstimg: string
}

/** The dialog "选择产品", once it is built: it stays open, so that several products can be chosen; chosen lines turn grey. */
export interface ProductPickerProps {
  modelValue: boolean
  /** Conditions that the list starts with. */
  query?: Record<string, unknown>
}
export interface ProductPickerEvents {
  'update:modelValue': [open: boolean]
  pick: [product: PickedProduct]
}
