import type { Store } from './commonSettings.ts'
import { ask, form, get, post, type Fields, type Id } from './operation.ts'
import type { Picture } from './upload.ts'

/** What signing in gives. */
export interface UserInfo {
  access_token: string
  /** Unix seconds. */
  expires: number
  /** The account, as the requests name it. */
  user_id: Id
  /** The user's own record. */
  id: Id
  /** The server does once what it is asked for with a number, however often that comes. */
  keeps_numbers?: boolean
}

export interface MenuEntry {
  /** The name of the route that the entry opens. */
  mark: string
  icon: string
  name: string
}

export interface MenuGroup {
  name: string
  children?: MenuEntry[]
}

/** An entry of the bottom menu with the pages behind it, in groups or not. */
export interface RoleMenu extends MenuEntry {
  children?: MenuGroup[] | MenuEntry[]
}

export interface StoreBaseConfig {
  consume_base_moneySymbol?: string
  consume_base_moneyUnit?: string
  consume_base_balanceUnit?: string
  consume_base_integralUnit?: string
  consume_base_integralConvert?: number | string
}

export interface StoreMemberConfig {
  member_level_defaultMobile?: Id
  member_level_cardNumberLength?: number | string
  member_level_cardNumberPrefix?: string
  member_level_cardNumberSuffix?: string
}

/** A way to pay that the store has opened. A bill holds its amount in a field of its own, or by key in a list. */
export interface PaymentChannel {
  name: string
  channel: 'local' | 'extend' | 'qvpay'
  field?: string
  key?: string
}

export interface StoreLocal {
  storeInfo?: Store
  storeBaseConfig?: StoreBaseConfig
  storeMemberConfig?: StoreMemberConfig
  storeErpConfig?: { erp_depotStatus?: Id }
  openPayment?: PaymentChannel[]
}

export interface SystemLocal {
  /** Stands before the path of every picture. */
  attach_url?: string
  systemInfo?: { site_url?: string; lbs_qq_key?: string }
}

export interface HeaderLocal {
  store_id: Id
  apply_id: Id
  lib_id: Id
}

export interface ApplyLocal {
  copyright?: { sy_code?: string }
  env?: { frontend?: { wechat?: string }; frontendLog?: Id }
}

export interface AccountContent extends Fields {
  /** The quick menu, a list of menu entries as JSON text. */
  wechat_fast_menu?: string
}

export interface Account {
  name: string
  avatarImage?: Picture
}

/** The functions granted under a page's name, as a list or a joined text. */
export type AuthData = Record<string, string[] | string>

export interface AppLocal {
  store_local?: StoreLocal
  system_local?: SystemLocal
  header_local?: HeaderLocal
  apply_local?: ApplyLocal
  plugins_local?: { openPlugins?: string[] }
  account_content?: AccountContent
  role_info?: RoleMenu[]
  account_info?: Account
  auth_data?: AuthData
  manageStoreCount?: number
}

export interface Branding {
  title?: string
  loginBgData?: { base_url?: string }
  loginLogoData?: { base_url?: string }
  /** The agreements, as HTML. */
  service?: string
  user?: string
  privacy?: string
}

export const login = form<{ username: string; password: string; sign: string }, UserInfo>('/oauth/authorize/android-app-login')
/** Ends the session that the request names. */
export const logout = post<void, void>('/oauth/authorize/android-app-logout')
export const getAppLocal = get<{ user_id: Id }, AppLocal>('/oauth/authorize/android-app-local')
export const signup = form<{ username: string; password: string; mobile: string }>('/oauth/authorize/sign-up')
export const sendSms = post<{ regPhone: string }>('/oauth/sms/sms/send')
export const phoneNumberLogin = form<{ phoneNumber: string }>('/oauth/authorize/mobile-login')
export const checkMobile = ask('/oauth/authorize/check-mobile')
export const checkUserName = ask('/oauth/authorize/check-user-name')
export const getCopyright = get('/oauth/authorize/copyright')
export const getCloudUrl = get<{ AppId: string }, { xml_url: string }>('oauth/v1/app-update')
export const getSystemInfo = get('/oauth/authorize/get-system')
export const getAppOrElectronOem = get<{ key: 'oemApp' }, { site_code?: string; copyright?: Branding }>('/oauth/authorize/get-app-or-electron-oem')
