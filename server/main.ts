import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { dirname } from 'node:path'
import { demoAccount, fillShop } from './demo/fill.ts'
import { accountByPassword } from './http/accounts.ts'
import { openDatabase, OtherLayout } from './kit/database.ts'
import { startServer } from './server.ts'

const { PORT = '8080', HOST = '127.0.0.1', DATABASE = 'data/shop.sqlite', DEMO_PASSWORD = 'demo1234', MEMBERS = '400' } = process.env

const db = openShop(DATABASE)
if (!db.sql.get`SELECT 1 FROM accounts`) fillShop(db, { password: DEMO_PASSWORD, members: Number(MEMBERS) })

try {
  const { url, close } = await startServer({ port: Number(PORT), host: HOST, database: db })
  const password = await accountByPassword(db, demoAccount, DEMO_PASSWORD) ? `password ${DEMO_PASSWORD}` : 'with the password that it was given'
  console.log(`${url}\nSign in as ${demoAccount}, ${password}.`)
  let closing: Promise<void> | undefined
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => (closing ??= close().then(() => process.exit())))
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  console.error(`Port ${PORT} is taken; choose another one with PORT=8081.`)
  process.exitCode = 1
}

/** A file that an earlier version made is set aside, not lost. */
function openShop(file: string) {
  if (file !== ':memory:') mkdirSync(dirname(file), { recursive: true })
  try {
    return openDatabase(file)
  } catch (error) {
    if (!(error instanceof OtherLayout)) throw error
    let aside = 1
    while (existsSync(`${file}.${aside}`)) aside++
    for (const part of ['', '-wal', '-shm']) if (existsSync(file + part)) renameSync(file + part, `${file}.${aside}${part}`)
    console.log(`${file} was made by another version and is now ${file}.${aside}.`)
    return openDatabase(file)
  }
}
