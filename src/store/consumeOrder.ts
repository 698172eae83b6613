/*
 * Binds the requests of desk ordering to their server routes and types what they carry. A desk id
 * leads through the flow: it finds the open order, lists the cart, and places, prints, settles or
 * clears it. Dishes come from the food-list routes with their option groups, and the choices made
 * there go back as a `CartChange`. The helpers of operation.ts build the requests; this module
 * holds no state of its own.
 */
import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { ask, askAll, change, editing, get, post, removeAll, save, view, type Id, type Recount } from './operation.ts'
import type { Staff } from './reward.ts'

export interface Desk {
  id: Id
  dp_name: string
  /** 1 free, 2 opened, 3 ordered. */
  dp_status: number | string
  /**
   * May arrive as text, like other counts and amounts typed this way; convert before adding, since
   * "2" + 1 gives "21".
   */
  dp_dine_people_number: number | string
  orderLink?: DeskLink
}

export interface DeskType {
  id: Id
  dt_name: string
}

/** The open order of a desk. */
export interface DeskLink {
  id?: Id
  /**
   * Required although the link's own `id` is optional, so a link can name its desk before it has
   * an id.
   */
  dol_desk_id: Id
  dol_principal_id?: Id
  dol_people_number: number | string
  dol_status: number | string
}

export interface CartLine {
  id: Id
  doc_desk_id?: Id
  doc_food_id: Id
  doc_food_name: string
  doc_food_code: string
  doc_goods_service: number | string
  /** -1 until the order is placed. */
  doc_status: number | string
  doc_list_price: number | string
  doc_selling_price: number | string
  doc_member_level_price?: number | string
  doc_quantity: number | string
  doc_subtotal_amount: number | string
  doc_remarks?: string
  /**
   * The limited-time offer, whose fields are called `fl_is_limit_time` and `tld_...` on `Dish`.
   * Each is optional, so test for absence before comparing times or quantities.
   */
  doc_is_limit_time?: number | string
  doc_time_limit_discount_price?: number | string
  doc_limit_quantity?: number | string
  doc_limit_time_start?: number
  doc_limit_time_end?: number
  spec?: ChosenOption[]
  foodAttribute?: ChosenOption[]
}

/**
 * Holds a name and prices but no option id, so it cannot be matched by id to an entry of
 * `sonItem`; `Choices` carries the ids.
 */
export interface ChosenOption {
  ocs_son_spec_name: string
  ocs_price: number | string
  ocs_member_level_price?: number | string
}

export interface Dish {
  id: Id
  goo_name: string
  goo_code: string
  goo_listPrice: number | string
  /** 1 when options are chosen. */
  goo_size: number | string
  /** 3 for a package. */
  goo_goodsOrService: number | string
  coverImage?: { id: Id; path: string }
  foodAttributes?: OptionGroups
  fl_is_limit_time?: number | string
  tld_discount_price?: number | string
  tld_limit_quantity?: number | string
  tld_time_start?: number
  tld_time_end?: number
  last_buy_quantity?: number | string
  /** What the code that was searched for says of its options. */
  selectedSpec?: Choices
}

export interface OptionGroup {
  id: Id
  fsm_name: string
  fsm_required: number | string
  fsm_multiple: number | string
  /** What is kept in stock says how much is left. */
  sonItem: Record<Id, { id: Id; fss_name: string; fss_price: number | string; gn_number?: number }>
}

/**
 * The keys of `Choices` point into this: { 7: [2, 3] } takes options 2 and 3 of group 7.
 * JavaScript lists whole-number keys in ascending order, so groups 9 and 4 come out as 4, 9
 * whatever order was sent.
 */
export type OptionGroups = Record<Id, OptionGroup>
/** By group: one option, or a list where several may be chosen. */
export type Choices = Record<Id, Id | Id[]>

/** A new line, or the changes of the one that `carFoodId` names. */
export type CartChange = Partial<CartLine> & { carFoodId?: Id; recount?: Recount; selectedSpec?: Choices; selectedAttributes?: Choices }

export interface SettleDetail {
  carDetailData: CartLine[]
  shouldPayMoney: number
  discountMoney: number
  realPayMoney: number
  foodsQuantity: number
}

export const getListData = get('v3/desk-position')
export const getDeskItemData = view<Desk>('v3/desk-position/view')
/**
 * Looks the link up by desk id, not by link id, and adds the desk's name to it.
 */
export const getDeskLinkData = get<{ deskId: Id }, DeskLink & { dp_name: string }>('v3/consume-order/get-desk-link-data')
export const getFoodItemData = view('v3/food-lists/view')
export const setDeskLinkData = save<DeskLink>('v3/consume-order/', { create: 'create-link', update: 'update-link' })
/**
 * Shares its base path with `setDeskLinkData`. An existing line is named by `carFoodId`, not by
 * `id`.
 */
export const setDeskCarData = save<CartChange>('v3/consume-order/', editing)
export const setDeskCarMember = change('v3/consume-order/update-car')
export const placeAnOrder = post<{ doc_desk_id: Id; doc_principal_id: Id }>('v3/consume-order/place-an-order')
/** Books what the checkout took. */
export const orderSetData = post<PaymentResult, Printable>('v3/consume-order/settle')
export const getItemData = view('v3/consume-order/view')
/**
 * Acts on desks; cart lines are deleted through `delAllDeskCar`.
 */
export const delAll = change('v3/desk-position/alldel')
export const setAll = change('v3/desk-position/setall')
export const getTypeData = get('v3/desk-type')
export const setTypeData = save<Partial<DeskType>>('v3/desk-type/')
export const getTypeItem = view<DeskType>('v3/desk-type/view')
export const delAllDeskCar = removeAll('v3/consume-order/alldel')
export const getDeskList = askAll<{ deskType?: Id }, Desk>('v3/desk-position/lists')
export const getDeskCarList = askAll<{ deskId: Id }, CartLine>('v3/consume-order/lists')
export const getUserList = askAll<void, Pick<Staff, 'id' | 'pru_name'>>('v3/consume-order/user-lists')
export const setPrinterCheck = post<{ deskId: Id }>('v3/consume-order/printer')
export const getCarItem = view<CartLine>('v3/consume-order/view-car')
export const clearCart = post<{ deskId: Id }>('v3/consume-order/clear-cart')
/** Clears it only if `unpaid` is what its guests have not paid. */
export const clearDesk = post<{ deskId: Id; unpaid?: number }>('v3/consume-order/clear-desk', { extras: ['unpaid'] })
export const getFoodTypeData = askAll<void, { id: Id; gt_name: string }>('v3/food-type/lists')
/**
 * Expects the desk as `currentDeskId`, where the cart requests say `deskId`, so their query
 * objects are not interchangeable.
 */
export const getDeskSettleDetail = ask<{ currentDeskId: Id; memberId?: Id }, SettleDetail>('v3/consume-order/get-desk-settle-detail')
export const getOrderFoodList = askAll<{ queryText?: string; type?: Id }, Dish>('v3/food-lists/order-food-list')
/**
 * The two `selected...` parts have the same names and type as in `CartChange`, so they can be
 * passed on to `setDeskCarData` unchanged.
 */
export const getOrderFoodData = view<{ foodData: Dish; foodSpec: OptionGroups; selectedSpec: Choices; selectedAttributes: Choices }>('v3/food-lists/order-food-data')
export const getTypeList = askAll<void, DeskType>('v3/desk-type/lists')
