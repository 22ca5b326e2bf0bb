/** A stored search for a company's website. */
export interface CompanyNameSearch {
  id: number
  /** "q=…&gl=…" */
  keyword: string
  /** JSON of `companyName` and the candidates (`items`). */
  filterdata: string
  /** JSON of the confirmed candidate. */
  digest?: string
}
