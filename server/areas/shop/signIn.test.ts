/*
 * Checks sessions, the slowing of password guesses and the change of a password, all on one
 * server. The tests depend on their order: the guesses leave traces that the last test escapes by
 * moving the clock on, and that test changes the password the others sign in with.
 */
import { expect, test, vi } from 'vitest'
import * as commonHome from '#store/commonHome.ts'
import * as jwt from '#store/jwt.ts'
import { rules } from '../../http/serve.ts'
import { caller, credentials, password, signIn } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

const { server, call } = await openTestShop()

test('signing out ends that session only', async () => {
  const other = await signIn(server)
  expect((await other(jwt.logout, undefined)).code).toBe(200)
  expect((await other(commonHome.getIndexCount, undefined)).code).toBe(401)
  expect((await call(commonHome.getIndexCount, undefined)).code).toBe(200)
})

test('whoever tries many names at once has to wait; the tills go on', async () => {
  // Only `Date` is faked, so timers and the network run on as usual.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date'] })
  // Not awaited yet, so the till's call below competes with the guesses.
  const guesses = Array.from({ length: 40 }, (_, name) => caller(server.url)(jwt.login, credentials(`guess${name}`, 'x')))
  expect((await call(commonHome.getIndexCount, undefined)).code).toBe(200)
  const messages = (await Promise.all(guesses)).map(({ message }) => message)
  expect(messages.filter((message) => message === '账号或密码错误').length).toBeLessThan(25)
  expect((await caller(server.url)(jwt.login, credentials('demo', password))).message).toMatch(/秒后再试/)
})

test('wrong passwords from elsewhere keep nobody waiting', async () => {
  // Calling the handler directly lets the test choose the address that each attempt comes from.
  const { handle } = rules.find(({ operation }) => operation === jwt.login)!
  const from = (address: string) => ({ db: server.db, now: 0, address })
  let tried = 0
  const guesses = Array.from({ length: 15 }, (_, name) => handle(credentials(`guess${name}`, 'x'), from('elsewhere')) as Promise<unknown>)
    .map((guess) => guess.catch(() => tried++))
  await handle(credentials('demo', password), from('a till'))
  // `tried` counts guesses already refused. Fewer than 10 of 15 at this point means that the right
  // password didn't wait behind them all.
  expect(tried).toBeLessThan(10)
  // Lets the remaining guesses finish before the next test.
  await Promise.all(guesses)
})

test('a new password takes the place of the old one, also for those who have signed in with it', async () => {
  // Long after the guesses.
  vi.useFakeTimers({ now: Date.now() + 600_000, toFake: ['Date'] })
  const other = await signIn(server)
  const { id } = call.user
  const change = (form: object) => call(commonHome.setUserInfo, { id, password: '新密码 8', confirmPassword: '新密码 8', ...form })
  expect(await change({ confirmPassword: '新密码 9' })).toMatchObject({ message: '两次输入密码不一致' })
  expect(await change({ password: ' ', confirmPassword: ' ' })).toMatchObject({ message: '请输入新密码' })
  expect(await change({ id: 2 })).toMatchObject({ code: 403 })
  expect(await change({})).toMatchObject({ code: 200 })
  // The other session has ended, while the one that changed the password goes on.
  expect((await other(commonHome.getIndexCount, undefined)).code).toBe(401)
  expect((await call(commonHome.getIndexCount, undefined)).code).toBe(200)
  expect((await caller(server.url)(jwt.login, credentials('demo', password))).message).toBe('账号或密码错误')
  expect((await caller(server.url)(jwt.login, credentials('demo', '新密码 8'))).code).toBe(200)
})
