/*
 * Defines the calls that keep recharge packages and list the instalments credited from them. A
 * package is edited through getItem and setData; getData pages through packages by status and
 * name, getAllData takes no filter or page, and getList reads the instalments instead.
 */
import type { MemberCard } from './memberList.ts'
import { get, getAll, post, remove, save, view, type Id, type Paged } from './operation.ts'

export type Cycle = 'day' | 'week' | 'moth' | 'season' | 'year'

/** Gives stored value and points on top of what a member recharges, in instalments if wished. */
export interface RechargePackage {
  id: Id
  rp_name: string
  rp_sort?: number | string
  /** 1 open, 0 closed. */
  rp_status?: Id
  rp_money: number | string
  rp_give_money: number | string
  /**
   * Stored value and points each have a phase, a number and a cycle of their own, so one can be
   * spread differently from the other.
   */
  rp_return_give_money_phase?: number | string
  rp_give_money_rule_number?: number | string
  rp_give_money_rule_cycle?: Cycle
  rp_give_points: number | string
  rp_return_give_points_phase?: number | string
  rp_give_points_rule_number?: number | string
  rp_give_points_rule_cycle?: Cycle
  rp_return_phase?: number | string
  rp_start_time?: number | string
  rp_end_time?: number | string
}

/** An instalment that was credited. */
export interface Instalment {
  invoice_code: string
  member?: MemberCard
  /**
   * The same four amounts and periods follow under the `rpr_` prefix; keep the two sets apart when
   * showing a row.
   */
  rpd_give_money: number | string
  rpd_give_money_period: number | string
  rpd_give_points: number | string
  rpd_give_points_period: number | string
  rpr_invoice_code: string
  rpr_give_money: number | string
  rpr_give_money_period: number | string
  rpr_give_points: number | string
  rpr_give_points_period: number | string
  addTime?: number | string
}

/**
 * Both paging fields are required, and the page is `pageIndex` here but `page` in getList.
 */
export const getData = get<{ packageStatus?: Id; packageName?: string; pageIndex: number; pSize: number }, Paged<RechargePackage>>('v3/recharge-packages')
export const getList = get<{ receiptNum?: string; cardNum?: string; page: number; pSize: number }, Paged<Instalment>>('v3/recharge-packages/lists')
export const getItem = view<RechargePackage>('v3/recharge-packages/view')
export const setData = save<Partial<RechargePackage>>('v3/recharge-packages/')
export const delData = remove('v3/recharge-packages/delete')
export const getAllData = getAll<void, RechargePackage>('v3/recharge-packages/all-data')
/**
 * The argument type admits only an empty object, so no settings can be passed along.
 */
export const testRecharge = post<Record<string, never>>('v3/recharge-packages/test-recharge')
