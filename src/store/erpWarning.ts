/*
 * Types a stock warning rule and binds the operations that list, read, save and delete such rules.
 */
import { get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'

export interface WarningRule {
  id: Id
  wr_title: string
  /** 1 either limit, 2 both. */
  wr_type: number | string
  wr_count: number | string
  /** 0 when not set. */
  wr_time: number | string
  store?: { name: string }
}

/**
 * The values are strings, but wr_type may be a number: 1 === '1' is false, so convert before
 * matching.
 */
export const ruleTypes = [{ value: '1', label: '单个满足' }, { value: '2', label: '同时满足' }]

export const getList = get<{ text?: string; page?: number; pSize?: number }, Paged<WarningRule>>('v3/erp-warning')
export const getData = getAll<void, WarningRule>('v3/erp-warning/data')
export const setData = save<Partial<WarningRule>>('v3/erp-warning/')
export const getItem = view<WarningRule>('v3/erp-warning/view')
export const delData = remove('v3/erp-warning/delete')
