import type { Settings } from '#store/commonSettings.ts'
import type { Database } from './database.ts'

/** Scenes of the checkout that have payment settings of their own. */
const scenes = ['consume', 'quickConsume', 'rechargeMoney', 'addCount', 'addGroupCount', 'addDuration', 'addGroupDuration', 'collectQrcode']

const scene = {
  moneyCashSwitch: '0',
  moneyCashRatio: '',
  moneyGivePointSwitch: '0',
  moneyGivePointRatio: '',
  pointCashSwitch: '0',
  pointCashRatio: '',
  pointUseCashSwitch: '0',
  pointUseCashSRatio: '',
  pointSwitch: '0',
  pointRatio: '',
  levelSwitch: '0',
}

const initial: Settings = {
  ...Object.fromEntries(scenes.flatMap((name) => Object.entries(scene).map(([key, value]) => [`consume_${name}_${key}`, value]))),
  consume_consume_priceSwitch: '0',
  consume_base_integralPayVerify: '0',
  consume_base_balancePayVerify: '0',
  consume_base_integralConvert: '1',
  consume_base_balanceNoSecret: '0',
  consume_base_integralUnit: '积分',
  consume_base_balanceUnit: '储值',
  consume_base_moneyUnit: '元',
  consume_base_moneySymbol: '¥',
  consume_base_countUnit: '次',
  consume_base_memberCardPassword: '305172',
  member_level_upgradeStatus: '0',
  member_level_growRate: '1',
  member_level_defaultPassword: '305172',
  member_level_defaultMobile: '0',
  member_level_cardNumberLength: '11',
  member_level_cardNumberPrefix: '',
  member_level_cardNumberSuffix: '',
  erp_erp_depotStatus: '0',
  erp_erp_defaultDepot: '',
}

export function setting({ sql }: Database, store: number, name: string) {
  return String(sql.get`SELECT value FROM settings WHERE store = ${store} AND name = ${name}`?.value ?? initial[name] ?? '')
}

/** The settings whose names start alike, by their full names. */
export function settingsOf({ sql }: Database, store: number, group: string): Settings {
  const isOf = ([name]: [string, unknown]) => name.startsWith(`${group}_`)
  const stored = sql.all`SELECT name, value FROM settings WHERE store = ${store}`.map(({ name, value }) => [name, value] as [string, string])
  return Object.fromEntries([...Object.entries(initial), ...stored].filter(isOf))
}

export function saveSettings({ sql }: Database, store: number, settings: Record<string, unknown>) {
  for (const [name, value] of Object.entries(settings)) {
    sql.run`INSERT INTO settings (store, name, value) VALUES (${store}, ${name}, ${String(value ?? '')})
      ON CONFLICT DO UPDATE SET value = excluded.value`
  }
}
