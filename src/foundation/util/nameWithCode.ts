interface Named {
  cname?: string | null
  productCode?: string | null
  productCname?: string | null
  materialCode?: string | null
}

/**
 * Names a product, or the product of a line, with its code: "女士针织衫 (ZS-102-L)". All sizes and colours of a garment may have
 * the same name.
 */
export const nameWithCode = ({ productCname, materialCode, cname = productCname, productCode = materialCode }: Named) =>
  [cname, productCode && `(${productCode})`].filter(Boolean).join(' ')
