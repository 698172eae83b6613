import { randomBytes } from 'node:crypto'
import type { ServerResponse } from 'node:http'
import type { Picture } from '#store/upload.ts'
import type { Database } from './database.ts'

const kinds = [
  { type: 'image/png', ending: 'png', starts: /^89504e470d0a1a0a/ },
  { type: 'image/jpeg', ending: 'jpg', starts: /^ffd8ff/ },
  { type: 'image/gif', ending: 'gif', starts: /^47494638(37|39)61/ },
  { type: 'image/webp', ending: 'webp', starts: /^52494646.{8}57454250/ },
]

/** The kind of a picture, told from its first bytes. */
export function pictureKind(bytes: Uint8Array) {
  const start = Buffer.from(bytes.subarray(0, 16)).toString('hex')
  return kinds.find(({ starts }) => starts.test(start))
}

export function addPicture({ sql }: Database, { type, ending }: { type: string; ending: string }, bytes: Uint8Array, name = randomBytes(12).toString('hex')): Picture {
  const path = `${name}.${ending}`
  const { lastInsertRowid } = sql.run`INSERT INTO pictures (path, type, bytes) VALUES (${path}, ${type}, ${bytes})`
  return { id: Number(lastInsertRowid), path }
}

export function picture({ sql }: Database, id: unknown) {
  const row = sql.get`SELECT id, path FROM pictures WHERE id = ${Number(id) || 0}`
  return row && { id: Number(row.id), path: String(row.path) }
}

/** Under this address a server sends its pictures. */
export const pictureFolder = '/api/files/'

export const pictureAddress = (path: string) => pictureFolder + path

/** A picture of the server's own, by its name. */
export function picturePath({ sql }: Database, path: string) {
  return sql.get`SELECT id, path FROM pictures WHERE path = ${path}` as unknown as Picture | undefined
}

/** Sends a stored picture; whatever a drawing holds, it can neither run nor load anything. */
export function sendPicture({ sql }: Database, response: ServerResponse, path: string) {
  const row = sql.get`SELECT type, bytes FROM pictures WHERE path = ${path}`
  if (!row) return void response.writeHead(404).end()
  response.writeHead(200, {
    'Content-Type': String(row.type),
    'Cache-Control': 'public, max-age=31536000, immutable',
    'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    'X-Content-Type-Options': 'nosniff',
  })
  response.end(row.bytes as Uint8Array)
}
