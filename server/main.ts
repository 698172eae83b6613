/*
 * Brings the shop up and prints where to reach it and how to sign in. `startServer` calls
 * `openShop` only once it listens, so a port already in use leads to `giveUp` before the shop's
 * file is touched. From then on the process runs until a signal closes server and database.
 */
import { networkInterfaces } from 'node:os'
import { demoAccount, fillShop } from './demo/fill.ts'
import { giveUp, host, members, password, port } from './environment.ts'
import { accountByPassword, givePassword } from './http/accounts.ts'
import { startServer } from './server.ts'
import { openShopFile } from './shopFile.ts'

const knownPassword = 'demo1234'
const { db, url, close } = await startServer({ port: Number(port), host, open: openShop, log: console.log }).catch(giveUp)

let closing: Promise<void> | undefined
// A second signal finds the promise of the first, so `close` runs once.
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => (closing ??= close().then(() => process.exit())))

const secret = !password && await accountByPassword(db, demoAccount, knownPassword) ? `password ${knownPassword}` : 'with the password that it was given'
console.log(`${process.env.APP_ADDRESS ?? addresses()}\nSign in as ${demoAccount}, ${secret}.`)

function openShop() {
  const db = openShopFile()
  // A shop without accounts counts as new; in any other, a configured password replaces the
  // account's at every start.
  if (!db.sql.get`SELECT 1 FROM accounts`) {
    console.log(`Filling a new shop with ${members} members …`)
    fillShop(db, { password: password || knownPassword, members: Number(members) })
  } else if (password) givePassword(db, demoAccount, password)
  return db
}

/** Where the server listens everywhere, each address of the machine. */
function addresses() {
  if (!['0.0.0.0', '::'].includes(host)) return url
  const own = Object.values(networkInterfaces()).flatMap((each) => each ?? []).filter(({ family }) => family === 'IPv4')
  return own.map(({ address }) => url.replace(/\/\/.*(?=:)/, `//${address}`)).join('\n')
}
