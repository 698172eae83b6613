// The records that outlive a page. Sign-in writes them, every page may read them.
import { ref } from 'vue'
import type { Account, AccountContent, AppLocal, ApplyLocal, AuthData, HeaderLocal, RoleMenu, StoreLocal, SystemLocal, UserInfo } from '#store/jwt.ts'
import type { Id } from '#store/operation.ts'
import { authData, menuEntries } from './records.ts'
import type { Payment } from './unbooked.ts'

/** What was scanned or counted for a document, until the server has answered. */
export interface Scan {
  /** Whose document, and which. */
  draft: string
  code: string
  /** How many more there are than was said before; by default one was read. */
  more?: number
  /** It puts right a number that the server has already. */
  corrects?: boolean
  /** Where the goods lie that were read. */
  depot?: number | string
  /** How many there are beside those, where the server takes that only for a line. */
  typed?: number
  /** Unix seconds by the server's clock. */
  at: number
  /** Of the request. */
  number: string
}

/** What was asked for with a number and got no answer that its user has seen. */
export interface Asked {
  number: string
  /** What it was asked for as, each time; nothing of what was typed into a form. */
  tries: { as: string; at: number }[]
}

interface StoredRecords {
  app_user_info: UserInfo
  app_store_local: StoreLocal
  app_system_local: SystemLocal
  app_header_local: HeaderLocal
  app_apply_local: ApplyLocal
  app_plugins_local: { openPlugins?: string[] }
  app_account_content: AccountContent
  app_role_info: RoleMenu[]
  app_auth_data: AuthData
  app_account_info: Account
  app_last_cloud_time: number
  app_member_local: { id?: Id; wx_openid?: string }
  app_unbooked_payments: Payment[]
  app_typed_rows: [Id, object][]
  app_unsent_scans: Scan[]
  app_unanswered: [string, Asked][]
  BluetoothPrinter: { name: string; uuid: string }
}

/** Grows when the records were read anew: the pages on the screen are then made anew, too. */
export const refreshes = ref(0)

/** A record that was never written, or is damaged, is undefined. */
export function readRecord<Key extends keyof StoredRecords>(key: Key): StoredRecords[Key] | undefined {
  try {
    const record = JSON.parse(localStorage.getItem(key) ?? 'null')
    const kind = key === 'app_last_cloud_time' ? 'number' : 'object'
    return record && typeof record === kind ? record : undefined
  } catch {
    return undefined
  }
}

/** Who works in which store: what one of them has begun is not for another. */
export const desk = () => `${readRecord('app_user_info')?.user_id} ${readRecord('app_header_local')?.store_id}`

export function writeRecord<Key extends keyof StoredRecords>(key: Key, value: StoredRecords[Key]) {
  localStorage.setItem(key, JSON.stringify(value))
}

/** Nothing else, so that the record changes with the store only. */
const ids = ({ store_id, apply_id, lib_id }: HeaderLocal): HeaderLocal => ({ store_id, apply_id, lib_id })

/** Keeps what the server says of the store and the account. What the reply leaves out stays as it was. */
export function writeAppLocal(reply: AppLocal) {
  const records = {
    app_store_local: reply.store_local,
    app_system_local: reply.system_local,
    app_header_local: reply.header_local && ids(reply.header_local),
    app_apply_local: reply.apply_local,
    app_plugins_local: reply.plugins_local,
    app_account_content: reply.account_content,
    app_role_info: reply.role_info && menuEntries(reply.role_info),
    app_account_info: reply.account_info,
    app_auth_data: reply.auth_data && authData(reply.auth_data),
  }
  for (const [key, value] of Object.entries(records)) {
    if (value) writeRecord(key as keyof typeof records, value as never)
  }
}

/** Ends the session; the chosen printer and the time of the last update check stay. */
export function clearSessionKeys() {
  const keys: (keyof StoredRecords)[] = [
    'app_store_local', 'app_system_local', 'app_header_local', 'app_apply_local', 'app_plugins_local',
    'app_account_content', 'app_role_info', 'app_auth_data', 'app_user_info', 'app_account_info',
  ]
  for (const key of keys) localStorage.removeItem(key)
}

/**
 * What belongs to the device stays: its printer, and what was paid and not yet booked. The next cashier books it. So does
 * what somebody has scanned or typed for a document of hers: she goes on with it once she has signed in again.
 */
export function clearAllStorage() {
  const kept = (['app_unbooked_payments', 'app_unsent_scans', 'app_typed_rows', 'app_unanswered', 'BluetoothPrinter'] as const).map((key) => [key, localStorage.getItem(key)] as const)
  localStorage.clear()
  for (const [key, record] of kept) if (record) localStorage.setItem(key, record)
}
