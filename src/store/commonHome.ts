/*
 * Requests for the home and account pages: the store's key figures, the signed-in user's own data
 * and extended settings, and the stores open to the user's role.
 */
import type { Store } from './commonSettings.ts'
import type { AccountContent, MenuEntry } from './jwt.ts'
import { ask, change, get, getAll, save, type Id } from './operation.ts'

export interface Summary {
  totalMemberCount: number | string
  todayMemberCount: number | string
  todayIncome: number | string
  yesterdayIncome: number | string
  totalMemberBalance: number | string
  totalMemberIntegral: number | string
}

export const getManageToken = get('v3/user/manage-token')
export const getIndexCount = ask<void, { summaryCommon: Summary }>('v3/settings/mobile-count')
export const getUserExtend = get<{ relation_user_id: Id }, AccountContent | undefined>('v3/user/get-user-extend')
/**
 * Omit comes first because intersecting alone would demand both types of wechat_fast_menu at once.
 * For saving, the menu must be a real list of entries, whatever form it is read in.
 */
export const setUserExtend = change<Omit<AccountContent, 'wechat_fast_menu'> & { relation_user_id: Id; wechat_fast_menu: MenuEntry[] }>('v3/user/set-user-extend')
export const setUserInfo = save<{ id?: Id; password?: string; confirmPassword?: string }>('v3/user/')
export const getUserItem = get('v3/user/get-user-item')
export const setBindClient = change('v3/user/set-user-client')
export const getRoleStoreList = getAll<void, Store>('v3/merchant/role')
