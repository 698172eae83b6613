import type { GoodsType } from './goodsType.ts'
import type { GoodsUnit } from './goodsUnit.ts'
import { ask, askAll, change, get, getAll, post, removeAll, save, view, type Fields, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

export interface Goods {
  id: Id
  goo_name: string
  /** The bar code. */
  goo_code: string
  goo_nick?: string
  goo_pinYin?: string
  goo_sort?: number | string
  goodsTypeId?: Id
  goodsType?: GoodsType
  /** 1 goods, 2 a service, 3 a package. */
  goo_goodsOrService: Id
  goodsUnit_id?: Id
  goodsUnit?: GoodsUnit
  /** 1 on sale, 2 off sale. */
  goo_status?: Id
  goo_is_weigh?: Id
  /** 1 when prices, bar codes and stock belong to the specifications. */
  goo_size?: Id
  goo_ifGoodsPackage?: Id
  goo_purchasePrice?: number | string
  goo_listPrice?: number | string
  goo_price: number | string
  /** Prices by member level: 0 none, 1 for the goods, 2 for each specification. */
  goo_discountType?: Id
  goo_description?: string
  /** HTML. */
  goo_content?: string
  goo_cover_image?: Id
  /** Ids; as read, one text joined by commas. */
  goo_loop_image?: Id[] | string
  coverImage?: Picture
  loopImage?: Picture[]
  /** The stock. */
  gn_number?: number | string
  children?: Specification[]
}

/** One combination of values, such as a colour and a size, in which goods are sold. */
export interface Specification {
  id: Id
  goods_id: Id
  sl_title: string
  /** The ids of its values, joined by commas. */
  sl_link_id?: string
  sl_barCode?: string
  sl_markedPrice?: number | string
  sl_warehousingPrice?: number | string
  sl_sellingPrice: number | string
  sl_unit?: Id
  sl_inventory?: number | string
  gn_number?: number | string
}

/** A dimension of the specifications, such as the colour. */
export interface SpecificationGroup {
  mainValue: string
  layoutItem: { id?: Id; itemValue: string }[]
}

/** A combination while it is edited, with up to three values. */
export interface SpecificationRow {
  id_1?: Id
  name_1?: string
  id_2?: Id
  name_2?: string
  id_3?: Id
  name_3?: string
  standardStock?: number | string
  standardBarCode?: string
  standardStoragePrice?: number | string
  standardMarkedPrice?: number | string
  standardSellingPrice?: number | string
  unitId?: Id
}

export interface LevelPrice extends Fields {
  level_name: string
  mlp_discount: number | string
  mlp_price: number | string
}

/** A specification with its prices and discounts, each under the field of its column. */
export interface LevelSpecPrice extends Fields {
  spe_id: Id
  spe: string
}

export interface LevelSpecPrices {
  list: LevelSpecPrice[]
  columns: { headerName: string; field: string; type: 'price' | 'discount'; value?: number | string }[]
  columnDefData: { spe_id: Id; field: string; headerName: string; value: number | string }[]
}

/** What goods are saved with beside their own fields. */
export interface GoodsChange extends Partial<Goods> {
  goodsUnitData?: GoodsUnit
  product_cover_image?: string
  product_loop_image?: string[]
  selectRecordsArr?: SpecificationRow[]
  oldSpecificationLayoutData?: SpecificationGroup[]
  goodsDiscount?: LevelPrice[] | LevelSpecPrice[]
}

export interface GoodsFilter {
  /** 1 on sale, 2 off sale. */
  type?: Id
  text?: string
  goodsTypeId?: Id
  goodsOrService?: Id
  page: number
  pSize: number
}

export const getListData = get<GoodsFilter, Paged<Goods>>('v3/goods')
export const getItemData = view<{ goodsItem: Goods; defuld?: SpecificationGroup[]; newSpeListArray?: Specification[] }>('v3/goods/view')
export const addData = save<GoodsChange>('v3/goods/')
export const delData = removeAll('v3/goods/alldel')
export const allupdate = change<{ id: Id; goo_status: Id }[], number>('v3/goods/allput')
export const getUnit = getAll<{ goodsType?: Id } | void, GoodsUnit>('v3/goods-unit/lists')
export const uploadGoods = post('v3/goods/uploadgoods')
export const getLevelPrice = askAll<{ goods_id: Id }, LevelPrice>('v3/goods/levelprice')
export const getLevelSpecPrice = ask<{ goods_id: Id }, LevelSpecPrices>('v3/goods/levelspec')
