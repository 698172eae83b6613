/*
 * Holds the cart of a sale and the orders put on hold from it. Goods enter through
 * addShoppingCart, and getShoppingCartList reads the cart that a CartKey names. addhang makes a
 * held order, getHangUpList finds it again, and its id then serves as consumehangup_id. In the end
 * addinvoice exchanges the checkout's PaymentResult for a Printable.
 */
import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { change, editing, get, getAll, post, save, type Id, type Paged, type Recount } from './operation.ts'

export interface CartRow {
  id: Id
  goods_id: Id
  chud_goo_name: string
  /** 0 for goods without specifications. */
  chud_specificationId: Id
  chud_specificationName?: string
  /** 1 goods, 2 a service, 3 a package. */
  chud_goodsOrService: Id
  chud_goo_price: number | string
  chud_selling_price: number | string
  /**
   * May be text: with '2', adding 1 by + gives '21', so convert it before calculating.
   */
  chud_consumeNumber: number | string
  chud_totalPrice: number | string
}

export interface HeldOrder {
  id: Id
  member_id: Id
  chu_hangUpCode: string
  chu_memberName: string
  chu_hangUpNote?: string
  created_at: number | string
  /**
   * Has the same shape as the rows of the open cart, so code that shows a cart can show a held
   * order too.
   */
  detail: CartRow[]
}

export interface PackagePart {
  gpd_goodsName: string
  gpd_goodsBarcode: string
  specificationName?: string
  gpd_goodsNumber: number | string
}

/** The cart of a held order, or with 0 the open one. */
export interface CartKey {
  consumehangup_id: Id
  member_id: Id
}

/** Goods with their prices, a bar code, or the row that buffer_id names, as it was edited. */
export interface CartChange extends Partial<CartRow>, Partial<CartKey> {
  bar_code?: string
  number_type?: 'update'
  edited?: string[]
  recount?: Recount
  /**
   * Belongs to changes of a row already in the cart; delData calls its field buff_id instead.
   */
  buffer_id?: Id
  chud_memberPrice?: number | string
  chud_goo_code?: string
  chud_cost_price?: number | string
}

export const getTypeData = get('v3/consume/lists')
export const getSpecification = get('v3/consume/home')
export const getGoodsList = get('v3/consume')
export const getShoppingCartList = getAll<CartKey, CartRow>('v3/consume/cart')
/** buffer_data: rows that come along from another cart. */
export const setShoppingCartList = get<CartKey & { buffer_data?: Id[] }>('v3/consume/setcart')
export const getHangUpList = get<{ remarks?: string; member_id: Id; page: number; pSize: number }, Paged<HeldOrder>>('v3/consume/hang')
export const getPackage = getAll<{ goods_id: Id }, PackagePart>('v3/consume/package')
export const addShoppingCart = save<CartChange>('v3/consume/', editing)
export const addNumber = post('v3/consume/number')
export const addCodeCart = post('v3/consume/code')
export const addhang = post<{ member_id: Id; chu_memberCardNum: string; chu_memberName: string; chu_hangUpNote: string; buffer_data: Id[] }, number>('v3/consume/addhang')
/**
 * Takes one of two forms: a CartKey stands for a whole cart, buff_id for a single row. Sending the
 * key where a row was meant concerns the entire cart.
 */
export const delData = post<CartKey | { buff_id: Id }>('v3/consume/alldel')
export const delhang = change<{ id: Id }>('v3/consume/delhang')
export const addinvoice = post<PaymentResult, Printable>('v3/consume/addinvoice')
