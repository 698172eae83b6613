import { settings } from './settings.ts'
import { readRecord } from './storage.ts'

/** The store's name, with the site's name behind it unless the merchant's edition goes without. */
export function windowTitle() {
  const edition = readRecord('app_apply_local')
  const store = readRecord('app_store_local')?.storeInfo?.name
  const site = edition && String(edition.copyright?.sy_code) !== '1' && settings.siteName
  return [store, site].filter(Boolean).join(' - ') || '商家管理'
}
