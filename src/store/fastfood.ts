/*
 * Binds the operations for ordering at a desk: desks and their types, the link to a desk, its
 * cart, placing the order and settling it. The types come from the order, checkout and invoice
 * modules, so a change there reaches callers through here. Cart lines are read by deskId, and the
 * settlement detail by currentDeskId.
 */
import type { PaymentResult } from './components.ts'
import type { CartChange, CartLine, Desk, DeskLink, DeskType, SettleDetail } from './consumeOrder.ts'
import type { Printable } from './invoice.ts'
import { ask, askAll, change, editing, get, post, removeAll, save, view, type Id } from './operation.ts'

export const getListData = get('v3/desk-position')
export const getDeskItemData = view<Desk>('v3/desk-position/view')
export const getDeskLinkData = get('v3/fast-food/get-desk-link-data')
export const getFoodItemData = view('v3/food-lists/view')
/**
 * Names its own create and update actions because setDeskCarData saves to the same path; without
 * them the two could not be told apart.
 */
export const setDeskLinkData = save<DeskLink>('v3/fast-food/', { create: 'create-link', update: 'update-link' })
export const setDeskCarData = save<CartChange>('v3/fast-food/', editing)
export const setDeskCarMember = change('v3/fast-food/update-car')
export const placeAnOrder = post('v3/fast-food/place-an-order')
/** Books what the checkout took. */
export const orderSetData = post<PaymentResult, Printable>('v3/fast-food/settle')
export const getItemData = view('v3/fast-food/view')
export const delAll = change('v3/desk-position/alldel')
export const setAll = change('v3/desk-position/setall')
export const getTypeData = get('v3/desk-type')
export const setTypeData = save<Partial<DeskType>>('v3/desk-type/')
export const getTypeItem = view<DeskType>('v3/desk-type/view')
export const delAllDeskCar = removeAll('v3/fast-food/alldel')
export const getDeskList = ask('v3/desk-position/lists')
/**
 * The key is deskId here but currentDeskId in getDeskSettleDetail, so one input object does not
 * fit both.
 */
export const getDeskCarList = askAll<{ deskId: Id }, CartLine>('v3/fast-food/lists')
export const getUserList = ask('v3/fast-food/user-lists')
export const setPrinterCheck = post('v3/fast-food/printer')
export const getCarItem = view<CartLine>('v3/fast-food/view-car')
export const clearCart = post<{ deskId: Id }>('v3/fast-food/clear-cart')
export const clearDesk = post('v3/fast-food/clear-desk')
export const getFoodTypeData = askAll<void, { id: Id; gt_name: string }>('v3/food-type/lists')
/**
 * Without memberId the detail is asked for the desk alone.
 */
export const getDeskSettleDetail = ask<{ currentDeskId: Id; memberId?: Id }, SettleDetail>('v3/fast-food/get-desk-settle-detail')
