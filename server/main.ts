import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { dirname } from 'node:path'
import { demoAccount, fillShop } from './demo/fill.ts'
import { database, giveUp, host, members, password, port, stop } from './environment.ts'
import { accountByPassword } from './http/accounts.ts'
import { openDatabase, Unusable } from './kit/database.ts'
import { startServer } from './server.ts'

const { db, url, close } = await startServer({ port: Number(port), host, open: openShop, log: console.log }).catch(giveUp)

let closing: Promise<void> | undefined
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => (closing ??= close().then(() => process.exit())))

const secret = await accountByPassword(db, demoAccount, password) ? `password ${password}` : 'with the password that it was given'
console.log(`${process.env.APP_ADDRESS ?? addresses()}\nSign in as ${demoAccount}, ${secret}.`)

function openShop() {
  const db = openFile()
  if (!db.sql.get`SELECT 1 FROM accounts`) {
    console.log(`Filling a new shop with ${members} members …`)
    fillShop(db, { password, members: Number(members) })
  }
  return db
}

/** A file that can't be used is set aside, not lost. */
function openFile() {
  try {
    mkdirSync(dirname(database), { recursive: true })
    return openDatabase(database)
  } catch (error) {
    if (!(error instanceof Unusable)) stop(`DATABASE=${database} can't be opened: ${(error as Error).message}.`)
    let aside = 1
    while (existsSync(`${database}.${aside}`)) aside++
    for (const part of ['', '-wal', '-shm']) if (existsSync(database + part)) renameSync(database + part, `${database}.${aside}${part}`)
    console.log(`${database} ${error.message}. It is now ${database}.${aside}, and a new shop begins.`)
    return openDatabase(database)
  }
}

/** Where the server listens everywhere, each address of the machine. */
function addresses() {
  if (!['0.0.0.0', '::'].includes(host)) return url
  const own = Object.values(networkInterfaces()).flatMap((each) => each ?? []).filter(({ family }) => family === 'IPv4')
  return own.map(({ address }) => url.replace(/\/\/.*(?=:)/, `//${address}`)).join('\n')
}
