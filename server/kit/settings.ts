import type { Settings } from '#store/commonSettings.ts'
import type { Database } from './database.ts'

const initial: Settings = {}

/** Makes settings known, with the values that they have until a store chooses others. */
export function declareSettings(settings: Settings) {
  Object.assign(initial, settings)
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
