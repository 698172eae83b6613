import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { dirname } from 'node:path'
import { demoAccount, fillShop } from './demo/fill.ts'
import { accountByPassword } from './http/accounts.ts'
import { openDatabase, Unusable } from './kit/database.ts'
import { startServer } from './server.ts'

const { PORT = '8080', HOST = '127.0.0.1', DATABASE = 'data/shop.sqlite', DEMO_PASSWORD = 'demo1234', MEMBERS = '400', APP_ADDRESS } = process.env

/** What another setting mends. */
const reasons: Record<string, string> = {
  EADDRINUSE: `Port ${PORT} is taken; choose another one with PORT=8081.`,
  EACCES: `Port ${PORT} needs an administrator; choose another one with PORT=8081.`,
  ERR_SOCKET_BAD_PORT: `PORT=${PORT} is no port; choose a number such as 8081.`,
  EADDRNOTAVAIL: `HOST=${HOST} is no address of this machine.`,
  ENOTFOUND: `HOST=${HOST} is no address of this machine.`,
}

if (!/^\d+$/.test(MEMBERS)) stop(`MEMBERS=${MEMBERS} is no number.`)
const { db, url, close } = await startServer({ port: Number(PORT), host: HOST, open: openShop, log: console.log }).catch((error) => {
  if (error.code in reasons) stop(reasons[error.code]!)
  throw error
})

const password = await accountByPassword(db, demoAccount, DEMO_PASSWORD) ? `password ${DEMO_PASSWORD}` : 'with the password that it was given'
console.log(`${APP_ADDRESS ?? addresses()}\nSign in as ${demoAccount}, ${password}.`)

let closing: Promise<void> | undefined
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => (closing ??= close().then(() => process.exit())))

function openShop() {
  const db = openFile()
  if (!db.sql.get`SELECT 1 FROM accounts`) fillShop(db, { password: DEMO_PASSWORD, members: Number(MEMBERS) })
  return db
}

/** A file that can't be used is set aside, not lost. */
function openFile() {
  try {
    mkdirSync(dirname(DATABASE), { recursive: true })
    return openDatabase(DATABASE)
  } catch (error) {
    if (!(error instanceof Unusable)) stop(`DATABASE=${DATABASE} can't be opened: ${(error as Error).message}.`)
    let aside = 1
    while (existsSync(`${DATABASE}.${aside}`)) aside++
    for (const part of ['', '-wal', '-shm']) if (existsSync(DATABASE + part)) renameSync(DATABASE + part, `${DATABASE}.${aside}${part}`)
    console.log(`${DATABASE} ${error.message}. It is now ${DATABASE}.${aside}, and a new shop begins.`)
    return openDatabase(DATABASE)
  }
}

/** Where the server listens everywhere, each address of the machine. */
function addresses() {
  if (!['0.0.0.0', '::'].includes(HOST)) return url
  const own = Object.values(networkInterfaces()).flatMap((each) => each ?? []).filter(({ family }) => family === 'IPv4')
  return own.map(({ address }) => url.replace(/\/\/.*(?=:)/, `//${address}`)).join('\n')
}

function stop(reason: string): never {
  console.error(reason)
  process.exit(1)
}
