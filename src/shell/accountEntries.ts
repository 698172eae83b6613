/*
 * Holds the fixed list of what an account can open or start, and narrows it on each call to what
 * applies now. An entry either names a route in page or starts work through run. Rights and routes
 * are looked up when accountEntries is called, so a list taken earlier does not follow later
 * changes.
 */
import {
  matAccountBalanceWallet, matBluetooth, matBugReport, matCampaign, matKey, matPayments, matStars, matStorefront, matSync, matSystemUpdate,
} from '@quasar/extras/material-icons'
import { router } from '#base/router.ts'
import { can } from '#blocks/can.ts'
import { refreshCache } from './account.ts'
import { checkForUpdate } from './update.ts'

interface Entry {
  label: string
  icon: string
  /** The right that it needs. */
  mark?: string
  /**
   * Name of a route, not a path; the entry is dropped while the router has no such route.
   */
  page?: string
  run?: () => void
  /** Also offered beside the home page. */
  atHome?: boolean
}

const entries: Entry[] = [
  { label: '修改密码', icon: matKey, mark: 'password', page: 'updatePassword', atHome: true },
  { label: '更新缓存', icon: matSync, mark: 'cache', run: refreshCache, atHome: true },
  { label: '基础设置', icon: matStorefront, mark: 'baseSetting', page: 'baseSetting' },
  { label: '积分折扣设置', icon: matStars, mark: 'integralSetting', page: 'integralset' },
  { label: '固定金额', icon: matPayments, mark: 'fixedAmount', page: 'fixed' },
  { label: '商家公告', icon: matCampaign, mark: 'storeNews', page: 'manageStoreNews' },
  { label: '充值套餐', icon: matAccountBalanceWallet, mark: 'rechargePackage', page: 'rechargepackages' },
  { label: '蓝牙打印机设置', icon: matBluetooth, page: 'bluetoothSet' },
  { label: 'debug', icon: matBugReport, run: () => location.reload(), atHome: true },
  { label: 'APP更新检查', icon: matSystemUpdate, run: () => checkForUpdate({ asked: true }), atHome: true },
]

/** What the account may do for itself and its store. */
export function accountEntries() {
  // An entry without a mark needs no right: bluetoothSet depends on its route alone, and debug
  // passes both checks.
  return entries.filter(({ mark, page }) => (!mark || can('moblieMyCate', mark, { strict: true })) && (!page || router.hasRoute(page)))
}
