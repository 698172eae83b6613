import type { PaymentResult } from './components.ts'
import type { Goods, Specification } from './goodsManage.ts'
import type { Printable } from './invoice.ts'
import type { MallGoods } from './mall.ts'
import { editing, get, getAll, post, save, type Id, type Paged, type Recount } from './operation.ts'

/** What the member pays for one: money, points and stored value together. */
export interface ExchangePrice {
  price: number | string
  point: number | string
  saving: number | string
}

export interface ExchangeGoods extends Pick<MallGoods, 'id' | 'goods_id' | 'jg_name' | 'jg_price' | 'coverImage'>, Omit<ExchangePrice, 'price'> {
  /** Unless that is jg_price. */
  price?: number | string
  goods: Pick<Goods, 'goo_code' | 'goo_pinYin' | 'goo_nick' | 'goo_goodsOrService'>
  /** With prices of their own, if the server tells them. */
  children?: (Specification & Partial<ExchangePrice>)[]
  gn_number: number | string
}

/** A row of a member's cart at the counter. */
export interface ExchangeRow {
  id: Id
  /** The article's; goods_id is that of the mall's goods. */
  main_goods_id: Id
  goods_id: Id
  spe_id: Id
  jc_unit_price: number | string
  jc_unit_point: number | string
  jc_unit_saving: number | string
  jc_number: number | string
  goods?: Pick<MallGoods, 'jg_name'>
  goodsSpecification?: Pick<Specification, 'sl_title'> | null
}

/** Goods chosen for the cart, a bar code, or the row that the id names with its new number. */
export interface ExchangeChange extends Partial<ExchangeRow> {
  member_id: Id
  levelId?: Id
  jc_type?: 2
  bar_code?: string
  number_type?: 'update'
  recount?: Recount
}

export const getGoodsList = get<{ search?: string; type?: Id; level_id?: Id; page?: number; pSize?: number }, Paged<ExchangeGoods>>('jfmall/v1/exchange/goods-list')
export const getShoppingCartList = getAll<{ member_id: Id }, ExchangeRow>('jfmall/v1/exchange/cart')
export const setData = save<ExchangeChange>('jfmall/v1/exchange/', editing)
/** Says how many rows were removed. */
export const delData = post<{ buff_id: Id }>('jfmall/v1/exchange/alldel')
export const addinvoice = post<PaymentResult, Printable>('jfmall/v1/exchange/addinvoice')
