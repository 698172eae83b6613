/*
 * Checks when a session is valid, how damaged records are read, where the guard leads and what
 * outlives a session. A map stands behind the local storage. It is emptied before each test, and
 * the tests write to it directly to set up what the code will find.
 */
import { Notify } from 'quasar'
import { beforeEach, expect, test, vi } from 'vitest'
import { guard } from './guard.ts'
import { isSessionValid } from './session.ts'
import { clearSessionKeys, readRecord, writeRecord } from './storage.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn<() => void>() } }))

const now = 1_800_000_000
const records = new Map<string, string>()

beforeEach(() => {
  records.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => records.get(key) ?? null,
    setItem: (key: string, value: string) => void records.set(key, value),
    removeItem: (key: string) => void records.delete(key),
    clear: () => records.clear(),
  })
  // Rounded down, this is exactly `now`. Rounding up would leave the first session below only 300
  // seconds, and it would count as over.
  vi.useFakeTimers({ now: now * 1000 + 999 })
  // What `beforeEach` returns is run after the test.
  return () => vi.useRealTimers()
})

/**
 * An `expires` of undefined is dropped by `JSON.stringify`, so that record has none. It is then
 * read as NaN, which is not above 300.
 */
const session = (change: object) => records.set('app_user_info', JSON.stringify({ access_token: 'token', expires: now + 301, ...change }))

test.each([
  [{}, true],
  [{ expires: now + 300 }, false],
  [{ expires: String(now + 301) }, true],
  [{ expires: undefined }, false],
  [{ access_token: '' }, false],
])('a session with %o is valid: %s', (change, valid) => {
  session(change)
  expect(isSessionValid()).toBe(valid)
})

// The second and third are valid JSON but no objects, so they count as damaged like the torn first
// one.
test.each([
  ['{"access_token":"tok', undefined],
  ['null', undefined],
  ['"text"', undefined],
  ['{"access_token":"token"}', { access_token: 'token' }],
])('a stored %s is read as %o', (stored, record) => {
  records.set('app_user_info', stored)
  expect(readRecord('app_user_info')).toEqual(record)
})

test('only the sign-in page and the agreements open without a session; any other page forgets all but what is the device\'s', () => {
  const to = (name: string | undefined) => guard({ name, query: { id: '5' } })
  const signIn = { name: 'oauth-Login', query: { id: '5' } }
  const ofDevice = ['app_unbooked_payments', 'app_unsent_scans', 'app_typed_rows', 'app_unanswered', 'BluetoothPrinter']
  for (const key of ['app_store_local', ...ofDevice]) records.set(key, '{}')
  expect([to('blogContent'), to('oauth-Login')]).toEqual([true, true])
  expect(records.size).toBe(6)
  // No user is stored, so the first visit clears the storage without a notice.
  expect([to('manageIndex'), to(undefined)]).toEqual([signIn, signIn])
  expect([...records.keys()]).toEqual(ofDevice)
  session({})
  // The token is valid, but the store's header is missing: a sign-in that broke off. Nothing is
  // cleared, so adding the header below is enough.
  expect(to('manageIndex')).toEqual(signIn)
  records.set('app_header_local', '{"store_id":1}')
  expect([to('manageIndex'), to('oauth-Login'), to(undefined)]).toEqual([true, true, true])
  expect(Notify.create).not.toHaveBeenCalled()
  session({ expires: now })
  // The first visit gives the notice and removes the user's record. The second finds none and
  // stays silent, hence a single call.
  expect([to('manageIndex'), to('manageIndex')]).toEqual([signIn, signIn])
  expect(vi.mocked(Notify.create).mock.calls).toEqual([[expect.objectContaining({ message: '登录已过期，请重新登录' })]])
})

test('signing out keeps the printer and the time of the last update check', () => {
  session({})
  writeRecord('BluetoothPrinter', { name: '', uuid: '' })
  writeRecord('app_last_cloud_time', now)
  // This removes named keys only. `clearAllStorage` works the other way round, and the time of the
  // update check would not outlive it.
  clearSessionKeys()
  expect([...records.keys()]).toEqual(['BluetoothPrinter', 'app_last_cloud_time'])
})
