/*
 * Runs the server as a child process and judges it from outside, by its exit status, its printed
 * text, its answers over HTTP and the files it leaves. One start at load time creates a shop file
 * in a temporary folder, which the tests then copy or open. Most tests start a server on a
 * database, compare what it printed, and stop it before they look at the result.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterAll, expect, test } from 'vitest'
import * as memberTag from '#store/memberTag.ts'
import { openDatabase } from './kit/database.ts'
import { caller, signIn } from './testing.ts'

const folder = mkdtempSync(join(tmpdir(), 'shops-'))
afterAll(() => rmSync(folder, { recursive: true }))

/** Starts the server as its user does, until it has an address or gives up. */
async function start(settings: Record<string, string>, program = 'main.ts', cwd = folder) {
  // Port 0 lets the system pick a free port, so servers can run side by side. The test's own
  // settings come last and override these defaults.
  const child = spawn(process.execPath, [join(import.meta.dirname, program)], { cwd, env: { ...process.env, PORT: '0', MEMBERS: '5', ...settings } })
  let printed = ''
  const ended = once(child, 'close')
  // Waits for whichever comes first, the sign-in line or the end of the process, so a refused
  // start resolves too instead of hanging. The pattern is tried on the text gathered so far,
  // because a chunk may break off in the middle of a phrase.
  await Promise.race([ended, new Promise<void>((ready) => {
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => /Sign in as/.test(printed += text) && ready())
  })])
  return {
    status: child.exitCode,
    // A function, since the server goes on printing after the start; the status above is fixed at
    // this moment and is null while the process runs.
    printed: () => printed,
    url: /http:\S+/.exec(printed)?.[0] ?? '',
    // Resolves once the process has ended and its streams are closed, so the printed text is
    // complete and the database file is released.
    stop: () => (child.kill(), ended),
  }
}

const shop = join(folder, 'data/shop.sqlite')
// Awaited at the top level, so the file is there before any test copies it.
await (await start({ DATABASE: '' })).stop()

const run = (statement: string) => (file: string) => {
  const database = new DatabaseSync(file)
  database.exec(statement)
  database.close()
}

// The number is how many files remain: 1 when the shop is kept, 2 when the old file lies beside a
// new one. The damage overwrites bytes 40,000 to 89,999 and leaves the start of the file intact.
test.each([
  ['stays as it is after SQLite has studied it', run('ANALYZE'), 1],
  ['is set aside when its tables are others', run('PRAGMA user_version = 7'), 2],
  ['is set aside when it is damaged', (file: string) => writeFileSync(file, readFileSync(file).fill(7, 40_000, 90_000)), 2],
])('a shop\'s file %s', async (_, change, files) => {
  // A folder for each case, so that the count below sees no files of the others.
  const database = join(mkdtempSync(join(folder, 'case-')), 'shop.sqlite')
  copyFileSync(shop, database)
  change(database)
  const server = await start({ DATABASE: database })
  await server.stop()
  // SQLite may leave its -wal and -shm companions beside a database; they don't count.
  expect(readdirSync(join(database, '..')).filter((name) => !/-(wal|shm)$/.test(name))).toHaveLength(files)
  openDatabase(database).close()
})

test.each(['main.ts', '../scripts/start.ts'])('a shop that another version is selling from stays where it is, with its app: %s', async (program) => {
  const database = join(mkdtempSync(join(folder, 'selling-')), 'shop.sqlite')
  const selling = await start({ DATABASE: database })
  // Changed while the first server has the file open, so the second start meets a foreign version
  // that is also in use.
  run('PRAGMA user_version = 7')(database)
  const server = await start({ DATABASE: database }, program)
  expect([server.status, server.printed()]).toEqual([1, `DATABASE=${database} can't be opened: it was made by another version, and another server is using it.\n`])
  // The first server must still answer after the refused start.
  expect((await (await signIn(selling))(memberTag.getAllTag, undefined)).code).toBe(200)
  await selling.stop()
})

test.each(['main.ts', '../scripts/start.ts'])('a start that gets no port leaves shop and app of the running server alone: %s', async (program) => {
  const database = join(mkdtempSync(join(folder, 'running-')), 'shop.sqlite')
  // Plain text, not a database: a start that touched the file before finding its port taken would
  // show in the last check.
  writeFileSync(database, 'of another version')
  const running = createServer().listen(0, '127.0.0.1')
  await once(running, 'listening')
  const PORT = String((running.address() as AddressInfo).port)
  const server = await start({ DATABASE: database, PORT }, program)
  running.close()
  expect([server.status, server.printed()]).toEqual([1, `Port ${PORT} is taken; choose another one with PORT=8081.\n`])
  expect(readFileSync(database, 'utf8')).toBe('of another version')
})

test.each([
  [{ TZ: 'Asia/Shangai' }, 'TZ=Asia/Shangai is no time zone; choose one such as Asia/Shanghai.'],
  [{ MEMBERS: 'many' }, 'MEMBERS=many is no number.'],
  [{ DATABASE: `file:${shop}?mode=ro` }, `DATABASE=file:${shop}?mode=ro can't be opened: attempt to write a readonly database.`],
])('a setting that can\'t be is refused: %o', async (settings, reason) => {
  // The case's settings come after the shared shop, so the last case replaces DATABASE itself.
  // Comparing the whole output also proves that nothing but the reason was printed.
  const server = await start({ DATABASE: shop, ...settings })
  expect([server.status, server.printed()]).toEqual([1, `${reason}\n`])
})

test('a password that is chosen later takes the place of the known one, and stays unsaid', async () => {
  const database = join(mkdtempSync(join(folder, 'password-')), 'shop.sqlite')
  copyFileSync(shop, database)
  const settings = { DATABASE: database, DEMO_PASSWORD: '新的 secret' }
  const open = await start({ DATABASE: database })
  // These headers belong to a session made under the known password; they are tried again after
  // the change.
  const { headers } = await signIn(open)
  await open.stop()
  const isSignedIn = async ({ url }: { url: string }, headers: Record<string, string>) => (await caller(url, headers)(memberTag.getAllTag, undefined)).code === 200

  const changed = await start(settings)
  expect(changed.printed()).not.toMatch(/secret|demo1234/)
  expect(await isSignedIn(changed, headers)).toBe(false)
  await expect(signIn(changed)).rejects.toThrow('密码错误')
  const own = await signIn(changed, { secret: settings.DEMO_PASSWORD })
  await changed.stop()

  // A restart with the same password must not sign anybody out, unlike the start that changed it.
  const again = await start(settings)
  expect(await isSignedIn(again, own.headers)).toBe(true)
  await again.stop()
})

test('the app with reload on save hands out nothing but itself', async () => {
  // Runs from the folder above this one instead of the temporary one. The last path checks that
  // adding a query doesn't get round the refusal.
  const server = await start({ DATABASE: shop }, '../scripts/dev.ts', join(import.meta.dirname, '..'))
  const statusOf = async (path: string) => (await fetch(new URL(path, server.url))).status
  expect(await Promise.all(['/src/main.ts', '/package.json', '/package.json?import&raw'].map(statusOf))).toEqual([200, 403, 403])
  await server.stop()
})

test('a refusal is told where the server runs', async () => {
  const server = await start({ DATABASE: shop })
  await (await signIn(server))(memberTag.getItemData, 99)
  // Stopped before reading, so the line about the refusal has surely arrived.
  await server.stop()
  expect(server.printed()).toMatch(/\d\d:\d\d:\d\d 1@1 GET \S+ 400 记录不存在或已被删除\n/)
})
