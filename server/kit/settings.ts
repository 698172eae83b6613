/*
 * Keeps the settings of stores as text and checks them against a registry that fills up at run
 * time. Reading and saving both look a name up there, so its declaration has to run first. Reading
 * puts the initial value in place of a missing or invalid one, while saving refuses what is
 * invalid.
 */
import { isAmount } from '#shared/amount.ts'
import type { Settings } from '#store/commonSettings.ts'
import type { Database } from './database.ts'
import { text } from './input.ts'
import { refuse } from './refuse.ts'

interface Setting {
  /** What it is until a store chooses something else, and again once that is emptied. */
  initial: string
  /** Why it can't be this, if so. */
  wrong: (value: string, db: Database, store: number) => string | false
}

/**
 * Shared by the whole process; declaring a name again replaces its earlier rule.
 */
const known = new Map<string, Setting>()

/** Makes settings known. Each subject declares its own. */
export function declareSettings(settings: Record<string, Setting>) {
  for (const [name, setting] of Object.entries(settings)) known.set(name, setting)
}

export const onOff = (initial: '0' | '1' = '0'): Setting => ({ initial, wrong: (value) => !/^[01]$/.test(value) && '请选择开启或关闭' })

export const figure = (initial: string, { min = 0, max = 1_000_000 } = {}): Setting => ({
  initial,
  // Both ends of the range are allowed: with the defaults, 0 and 1000000 pass and 1000001 does
  // not.
  wrong: (value) => !(isAmount(value) && Number(value) >= min && Number(value) <= max)
    && `请输入 ${min} 到 ${max} 之间的数，最多两位小数`,
})

export const words = (initial: string, longest: number, name = '内容'): Setting =>
  ({ initial, wrong: (value) => value.length > longest && `${name}最多${longest}个字` })

/** What was stored under other rules counts as not chosen. */
function valueOf(name: string, stored: unknown, db: Database, store: number) {
  const { initial, wrong } = known.get(name) ?? unknownSetting(name)
  const value = String(stored ?? '')
  return value === '' || wrong(value, db, store) ? initial : value
}

/**
 * A plain error, not a refusal: on reading, the name comes from the code, whereas saveSettings
 * refuses a name that was sent.
 */
function unknownSetting(name: string): never {
  throw new Error(`nobody has declared the setting ${name}`)
}

export const setting = (db: Database, store: number, name: string) =>
  valueOf(name, db.sql.get`SELECT value FROM settings WHERE store = ${store} AND name = ${name}`?.value, db, store)

/** The settings whose names start alike, by their full names. */
export function settingsOf(db: Database, store: number, group: string): Settings {
  // One query fetches the store's rows; the declared names then decide what is returned, so a
  // stored name that nobody declares is left out.
  const stored = new Map(db.sql.all`SELECT name, value FROM settings WHERE store = ${store}`.map(({ name, value }) => [name, value]))
  // The underscore belongs to the match, so a group does not also take in longer words that begin
  // with it.
  const names = [...known.keys()].filter((name) => name.startsWith(`${group}_`))
  return Object.fromEntries(names.map((name) => [name, valueOf(name, stored.get(name), db, store)]))
}

export function saveSettings(db: Database, store: number, settings: Record<string, unknown>) {
  for (const [name, sent] of Object.entries(settings)) {
    const { wrong } = known.get(name) ?? refuse('没有这项设置')
    const value = text(sent)
    // Empty skips the check, since it stands for going back to the initial value; it is stored as
    // an empty text.
    const reason = value !== '' && wrong(value, db, store)
    if (reason) refuse(reason)
    db.sql.run`INSERT INTO settings (store, name, value) VALUES (${store}, ${name}, ${value}) ON CONFLICT DO UPDATE SET value = excluded.value`
  }
}
