/*
 * Keeps accounts and their sessions in the database, passwords as salted scrypt hashes and session
 * tokens as SHA-256 digests. `accountByPassword` checks a sign-in, `openSession` hands out a
 * token, and `accountByToken` finds the account again by hashing that token. Where a function
 * takes `session`, it means the digest from `tokenHash`, not the token itself.
 */
import { createHash, randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { credentialSignature } from '#shared/credentials.ts'
import type { Database } from '../kit/database.ts'

export interface Account {
  id: number
  username: string
  name: string
  stores: number[]
  extend: Record<string, unknown>
  picture: number
  member: number | null
}

/**
 * Thirty days. As this is added to `now`, callers must give the time in seconds, not milliseconds.
 */
const sessionSeconds = 30 * 86_400

/**
 * Gives `salt:hash` in hex. The salt goes into scrypt as its hex text, not as the bytes behind it,
 * and `isPassword` must do the same or no stored password would match.
 */
function hashPassword(password: string, salt = randomBytes(16).toString('hex')) {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}

async function isPassword(password: string, stored: string) {
  const [salt, hash] = stored.split(':') as [string, string]
  // The asynchronous scrypt leaves the event loop free for other requests while it works.
  const bytes = await promisify(scrypt)(password, salt, 32) as Buffer
  return same(bytes.toString('hex'), hash)
}

/**
 * `timingSafeEqual` throws when lengths differ; digests are 32 bytes each, whatever the texts.
 */
const digest = (text: string) => createHash('sha256').update(text).digest()

/** Compares in a time that tells nothing about either. */
const same = (a: string, b: string) => timingSafeEqual(digest(a), digest(b))

export function addAccount({ sql }: Database, account: { username: string; password: string; name: string; stores: number[]; picture?: number }) {
  const { username, password, name, stores, picture = 0 } = account
  return Number(sql.run`INSERT INTO accounts (username, password, name, stores, picture)
    VALUES (${username}, ${hashPassword(password)}, ${name}, ${JSON.stringify(stores)}, ${picture})`.lastInsertRowid)
}

/** Whoever else has signed in with the old one has to sign in again. */
export function changePassword({ sql }: Database, { account, session, password }: { account: number; session: string; password: string }) {
  sql.run`UPDATE accounts SET password = ${hashPassword(password)} WHERE id = ${account}`
  // The column holds digests, so a raw token given here would match no row and end the caller's
  // own session as well.
  sql.run`DELETE FROM sessions WHERE account = ${account} AND token <> ${session}`
}

/** Whoever has signed in with this password already stays signed in. */
export function givePassword(db: Database, username: string, password: string) {
  // The account must exist, as a missing row can't be taken apart.
  const { id, password: present } = db.sql.get`SELECT id, password FROM accounts WHERE username = ${username}` as { id: number; password: string }
  // Hashed with the stored salt, the same password gives the same text; with a fresh salt it would
  // look changed at each call.
  if (hashPassword(password, present.split(':')[0]) === present) return
  // The new password and the end of the old sessions take effect together or not at all.
  db.transaction(() => changePassword(db, { account: id, session: '', password }))
}

const nobody = hashPassword('')

/** Takes as long for a name that doesn't exist as for a wrong password. */
export async function accountByPassword({ sql }: Database, username: string, password: string) {
  const row = sql.get`SELECT * FROM accounts WHERE username = ${username}`
  const right = await isPassword(password, String(row?.password ?? nobody))
  return row && right ? readAccount(row) : undefined
}

export const rightSignature = (sign: string, username: string, password: string, appId: string) =>
  same(sign, credentialSignature(username, password, appId))

/** What a session is known by here; the token itself is never stored. */
export const tokenHash = (token: string) => digest(token).toString('hex')

export function openSession({ sql }: Database, account: number, now: number) {
  const token = randomBytes(32).toString('hex')
  const expires = now + sessionSeconds
  // Clears expired sessions of every account. Those that expire later stay until the next sign-in,
  // which is why `accountByToken` checks the time itself. At the second `expires` a session is
  // already over in both places.
  sql.run`DELETE FROM sessions WHERE expires <= ${now}`
  sql.run`INSERT INTO sessions (token, account, expires) VALUES (${tokenHash(token)}, ${account}, ${expires})`
  return { access_token: token, expires }
}

export function closeSession({ sql }: Database, session: string) {
  sql.run`DELETE FROM sessions WHERE token = ${session}`
}

export function accountByToken({ sql }: Database, token: string, now: number) {
  const row = sql.get`SELECT accounts.* FROM sessions JOIN accounts ON accounts.id = sessions.account
    WHERE token = ${tokenHash(token)} AND expires > ${now}`
  return row && readAccount(row)
}

function readAccount(row: Record<string, unknown>): Account {
  // Fields are picked by name, so the password hash of the row doesn't get into an `Account`.
  // `stores` and `extend` are JSON text in the table.
  const { id, username, name, stores, extend, picture, member } = row as Record<string, any>
  return { id, username, name, picture, member, stores: JSON.parse(stores), extend: JSON.parse(extend) }
}
