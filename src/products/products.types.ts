/**
 * Each record has two types: its stored fields (`Product`), and the figures that the service works out whenever it is
 * read (`ProductFigures`). A listed row has both.
 */

export interface Product {
  id?: number
  cname: string
  ename: string
  /** Left empty, the service gives the code. */
  productCode: string
  /** 0: no group. */
  product_group_id: number
  model_number: string
  /** The standard unit. */
  unitCname: string
  unitEname: string
  /** Quotations and orders take only products of their own market, and those of both markets. */
  market: '出口' | '内销' | '出口内销' | ''
  price_term: string
  /** Days. */
  delivery: number | null
  supplierName: string
  attribute: string
  stockalert: number | null
  url: string
  /** 1: off the shelf. */
  is_del: 0 | 1
  standard: string
  defined_standard: string
  supplierDigest: string
  technical_description: string
  /** 1 fixed, 2 variable. */
  price_type: 1 | 2
  currency: string
  price: number | null
  purchaseCurrency: string
  purchase: number | null
  purchaseValidDate: string
  /** Percent. */
  basic_profit: number | null
  lastEditPurchaseUserid: number
  lastEditPurchaseTime: string
  production_cost: number | null
  /** Percent that may be missing from a dispatch that counts as complete. */
  allowShippingDeviation: number | null
  hs_code: string
  VAT_rate: number | null
  export_rebate_rate: number | null
  export_tax_rate: number | null
  minCount: number | null
  discount_low: number
  discount_medium: number
  discount_high: number
  clearanceName: string
  clearanceType: string
  clearanceUnit: string
  /** Standard units in one declared unit. */
  cuConversion: number | null
  originPlace: string
  originPlace2: string
  sourcePlace: string
  originCountry: string
  clearanceOther: string
  clearanceInfo: string
  pack_name: string
  guarante_day: number | null
  /** Standard units in a carton. */
  packNum: number | null
  /** The size of a carton, in cm. */
  length: number | null
  width: number | null
  height: number | null
  /** The weight of a carton, in kg. */
  netweight: number | null
  weight: number | null
  packinst: string
  gmt_create: string
}

export interface ProductUnit {
  id?: number
  productid: number
  cname: string
  ename: string
  /** Standard units in one of this unit, with all decimals: a piece is 0.08333333333333333 dozen. */
  beishu: number
  remark: string
  createTime: string
}

/** A discount for larger quantities. */
export interface ProductDiscount {
  id?: number
  productid: number
  /** From this quantity on. */
  amount: number
  /** Percent. */
  discount: number
  remark: string
  gmt_create: string
}

/** An additional field for the products of a group and of its subgroups. */
export interface CustomField {
  id?: number
  name: string
  type: '文本框' | '下拉菜单'
  /** The default value. */
  value: string
  /** The choices, joined by "&". */
  alterValue: string | null
  available: 0 | 1
  onlyread: 0 | 1
  required: 0 | 1
  /** The group. */
  targetid: number
  targetType: '产品'
  createTime: string
}

/**
 * A product's value of a custom field. The service adds an id of its own, under varying names: it is sent back
 * unchanged.
 */
export interface CustomFieldValue extends Pick<CustomField, 'name' | 'type' | 'alterValue' | 'onlyread' | 'required'> {
  productid?: number
  value: string
}

export interface ProductFile {
  id?: number
  source_id: number
  type: '图片' | '附件'
  name: string
  url: string
  size: number
}

export interface ProductFigures {
  groupName: string
  lastEditPurchaseUserName: string
  /** In standard units. */
  stockCount: number
  firstimg: string
  /** 1: a kit, made of other products. */
  is_combo: 0 | 1
  /** Whether the user may see the purchase price. */
  purchaseVisible: boolean
  /** Whether the user may see the profit rate. */
  basicProfitVisible: boolean
  /** Whether the user may see the processing cost. */
  finishedCostVisible: boolean
  /** Only if the query has `withunit` or `withimglist`; the standard unit comes first. */
  unitlist?: Pick<ProductUnit, 'id' | 'cname' | 'ename' | 'beishu'>[]
  imglist?: ProductFile[]
}

export interface ProductRow extends Product, ProductFigures {
  id: number
}

/** A part of a kit. */
export interface BomLine {
  id?: number
  product_id: number
  child_product_id: number
  /** Standard units in one kit. */
  quantity: number
  sort: number
}

/** A part as its kit lists it. */
export interface BomRow
  extends
    BomLine,
    Pick<
      ProductRow,
      | 'cname'
      | 'ename'
      | 'productCode'
      | 'model_number'
      | 'standard'
      | 'groupName'
      | 'unitCname'
      | 'unitEname'
      | 'purchase'
      | 'purchaseCurrency'
      | 'purchaseVisible'
    > {}

/** A kit's figures, worked out from its parts; those that can't be worked out are missing. */
export interface KitFigures extends Partial<
  Pick<
    Product,
    | 'purchase'
    | 'price'
    | 'currency'
    | 'basic_profit'
    | 'production_cost'
    | 'weight'
    | 'netweight'
    | 'length'
    | 'width'
    | 'height'
  >
> {
  purchase_currency?: string
}

/** The sections of a product's detail; an answer has those that were requested. */
export interface ProductDetail {
  product: ProductRow
  discountlist: ProductDiscount[]
  unitlist: ProductUnit[]
  customfields: CustomFieldValue[]
  bomlist: BomRow[]
}

export interface ProductGroup {
  id?: number
  name: string
  key_words: string
  /** 0 at the top. */
  parentid: number
  /** The departments that may use the group. */
  depidlist: number[]
}

/** A node of the group tree. */
export interface ProductGroupNode extends Omit<ProductGroup, 'parentid'> {
  id: number
  /** The group and those above it, joined by ",". */
  pids: string
  /** Products of the group and of those below it. */
  productCount: number
  children: ProductGroupNode[] | null
}

/** Conditions of the product lists; an absent or empty one doesn't filter. */
export interface ProductQuery {
  index?: number
  size?: number
  /** Joined by ",". */
  ids?: string
  /** Terms joined by ",", which must all match. */
  keyword?: string
  /** With the groups below it. */
  product_group_id?: number | null
  productCode?: string
  price_type?: '1' | '2' | ''
  low_price?: number | string
  high_price?: number | string
  market?: string
  hasPic?: boolean
  hasFile?: boolean
  /** Finds products with a similar picture. */
  imageFile?: File | null
  /** "low": below `stockalert`; "high": the others. */
  stock?: 'low' | 'high' | ''
  is_del?: '0' | '1' | ''
  is_combo?: 1
  /**
   * What is sorted by: "添加日期" (date of creation), "客户关注" (number of customers who follow the product), "最后使用" (last use
   * in an offer) or "型号" (model). Empty: the newest come first.
   */
  order_col?: string
  /** The direction: "asc" or "ascending", "desc" or "descending". */
  order_type?: string
  /** Only the products that this customer follows. */
  company_id?: number
  /** 1 asks for `unitlist` in each row. */
  withunit?: 1
  /** 1 asks for `imglist` in each row. */
  withimglist?: 1
}

/** Goods of one product in stock that have one price and one VAT rate. */
export interface StockBatch {
  id?: number
  productid: number
  batch: string
  batchdesc: string
  /** Per standard unit, in the base currency. */
  price: number
  rebatePrice: number
  vatrate: number
}

/** Quantities are in standard units. */
export interface StockBatchFigures {
  cname: string
  productCode: string
  model_number: string
  standard: string
  groupName: string
  unitCname: string
  unitEname: string
  allNum: number
  lockCount: number
  /** Stock less locks. */
  usableNum: number
  updateTime: string
}

export interface StockBatchRow extends StockBatch, StockBatchFigures {
  id: number
}

/** Goods that went into a batch (above 0) or out of it. */
export interface StockMove {
  id?: number
  warebatchid: number
  code: string
  /** "入库", "出库" or a more exact word. */
  type: string
  num: number
  shelfNum: string
  remark: string
  /** The purchase line that the goods came from or went back to; 0 for none. */
  purchaseproductid: number
  supplierCompanyName: string
  /** The related document's number. */
  purchaseCode: string
  /** Unix seconds. */
  createTime: number
  user_id: number
}

export interface StockMoveFigures {
  productid: number
  cname: string
  productCode: string
  model_number: string
  standard: string
  unitCname: string
  unitEname: string
  batch: string
  batchdesc: string
  price: number
  vatrate: number
  /** The batch's quantity. */
  beforeCount: number
  afterCount: number
  createName: string
}

export interface StockMoveRow extends StockMove, StockMoveFigures {
  id: number
}

/** Conditions of the stock movement log; an absent or empty one doesn't filter. */
export interface StockMoveQuery {
  index?: number
  size?: number
  keyword?: string
  code?: string
  /** The batch's number. */
  code2?: string
  supplierCompanyName?: string
  datestart?: string
  dateend?: string
  type?: '全部' | '入库' | '出库'
  warebatchid?: number | string
  purchaseid?: number
}

/** A kit, and how many of it the usable stock allows. */
export interface PossibleKit extends Pick<ProductRow, 'cname' | 'ename' | 'model_number' | 'standard'> {
  product_id: number
  product_code: string
  unit_cname: string
  unit_ename: string
  max_num: number
}

/** A kit's parts, with their stock. */
export interface AssemblyPreview {
  parent_product: Pick<ProductRow, 'id' | 'cname' | 'ename' | 'productCode'>
  /** How many kits the stock allows. */
  max_num: number
  children: AssemblyPart[]
}

export interface AssemblyPart extends Pick<
  ProductRow,
  'cname' | 'ename' | 'productCode' | 'model_number' | 'standard' | 'unitCname' | 'unitEname'
> {
  /** For one kit. */
  bom_quantity: number
  usable_num: number
  batches: { id: number; batch: string; usable_num: number }[]
}

/** Kits to be made, and what is taken for them from which batch. */
export interface AssemblyRequest {
  product_id: number
  num: number
  sources: { warebatch_id: number; num: number }[]
}

/** The kits of a batch, and the parts that they were made of. */
export interface AssemblyOrder {
  conversion_code: string
  user_name: string
  /** Unix seconds. */
  create_time: number
  output: AssembledBatch & { model_number: string }
  sources: AssembledBatch[]
}

export interface AssembledBatch {
  cname: string
  product_code: string
  batch: string
  num: number
  /** Cost of one standard unit; null for users who may not see it. */
  price: number | null
  /** The stock movement's number. */
  inout_code: string
}

/** The product's data as a line of an offer, purchase or shipment copies it. */
export interface LineProduct {
  product_id: number
  productCname: string
  productEname: string
  productType: string
  specification: string
  attribute: string
  materialCode: string
  /** The line's unit. */
  unitCname: string
  unitEname: string
  /** Standard units in one unit of the line. */
  beishu: number
  pack_name: string
  /** Standard units in a carton. */
  packNum: number
  /** The size of a carton, in cm. */
  length: number
  width: number
  height: number
  /** The weight of a carton, in kg. */
  netweight: number
  weight: number
}
