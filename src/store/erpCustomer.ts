/*
 * Types customers and their groups, and binds the requests that list, view, save and delete both.
 * A customer refers to its group by `group_id`, which is why the groups can also be fetched whole.
 */
import { get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'

export interface Customer {
  id: Id
  ecp_name: string
  group_id: Id
  ecp_number: string
  /** 0 when no member is bound. */
  member_id?: Id
  member?: { mem_memberName: string }
  ecp_preparatory_fee: number | string
  ecp_should_fee: number | string
  /** Province, city, district and detail joined by "-". */
  ecp_address: string
  ecp_remarks: string
}

export interface CustomerGroup {
  id: Id
  ecg_name: string
}

export const getClientList = get<{ text?: string; page?: number; pSize?: number }, Paged<Customer>>('v3/erp-customer')
export const getGroupList = get<{ text?: string; page?: number; pSize?: number }, Paged<CustomerGroup>>('v3/erp-customer-group')
/**
 * `Partial` lets an incomplete customer through, so the compiler does not notice a forgotten
 * `group_id`.
 */
export const setClientData = save<Partial<Customer>>('v3/erp-customer/')
export const setGroupData = save<Partial<CustomerGroup>>('v3/erp-customer-group/')
export const delClientData = remove('v3/erp-customer/delete')
export const delGroupData = remove('v3/erp-customer-group/delete')
export const getItemData = view<Customer>('v3/erp-customer/view')
export const getItemGroupData = view<CustomerGroup>('v3/erp-customer-group/view')
/**
 * Takes no page or search text, unlike `getGroupList`.
 */
export const getListGroupData = getAll<void, CustomerGroup>('v3/erp-customer-group/data')
