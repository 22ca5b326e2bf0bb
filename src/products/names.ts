import type { ProductRow } from './products.types'

/** A product's Chinese and English names, or only one if they are the same. */
export const bothNames = ({ cname, ename }: Pick<ProductRow, 'cname' | 'ename'>) =>
  cname === ename ? cname : `${cname}, ${ename || '~'}`
