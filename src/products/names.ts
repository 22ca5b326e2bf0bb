import type { ProductRow } from './products.types'

/** Both names of a product; one that has the same in both languages is named once. */
export const bothNames = ({ cname, ename }: Pick<ProductRow, 'cname' | 'ename'>) =>
  cname === ename ? cname : `${cname}, ${ename || '~'}`
