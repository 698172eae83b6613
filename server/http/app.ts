/*
 * Answers requests for the built app from the `dist` folder. A path is turned into a file inside
 * that folder, then type and encoding are chosen and the bytes come from memory or disk. What was
 * read is kept per file and encoding until the file's time of change differs, so a new build shows
 * without a restart.
 */
import { readFile, stat } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { extname, join, normalize, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { mapScript } from '../kit/merchant.ts'

/**
 * The slash at the end matters: `fileOf` compares beginnings, and without it a neighbour such as
 * `dist-old` would pass as inside.
 */
const folder = fileURLToPath(new URL('../../dist/', import.meta.url))

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
}

/** Nothing runs in the app's page but its own program, and no other page holds it. A map service has parts of its program on hosts of its own. */
const policy = [
  `script-src 'self' 'wasm-unsafe-eval' ${mapScript && new URL(mapScript, 'https://map').protocol}`,
  `object-src 'none'`,
  `base-uri 'none'`,
  `frame-ancestors 'none'`,
].join('; ')

/**
 * Tested against the start of the content type. PNG, JPEG, WebP and WOFF2 are compressed already
 * and stay out.
 */
const compressible = /^(text|application\/(json|manifest|wasm)|image\/svg)/

const compress = {
  br: (bytes: Buffer) => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: (bytes: Buffer) => promisify(gzip)(bytes),
}

/**
 * Holds promises rather than bytes, so requests that come while a file is being read share that
 * one reading.
 */
const kept = new Map<string, { changed: number; bytes: Promise<Buffer> }>()

/** Sends a file of the built app. */
export async function serveApp(request: IncomingMessage, response: ServerResponse, pathname: string) {
  if (request.method !== 'GET' && request.method !== 'HEAD') return void response.writeHead(405).end()
  const file = fileOf(pathname)
  const found = file ? await stat(file).catch(() => undefined) : undefined
  if (!file || !found?.isFile()) {
    const text = pathname === '/' ? 'The app has not been built yet: npm start' : 'Not found'
    return void response.writeHead(404, { 'Content-Type': 'text/plain' }).end(text)
  }

  const type = types[extname(file)] ?? 'application/octet-stream'
  const accepted = String(request.headers['accept-encoding'] ?? '')
  // Brotli is preferred where the browser takes both.
  const encoding = compressible.test(type) ? (['br', 'gzip'] as const).find((name) => accepted.includes(name)) : undefined
  const bytes = await contents(file, found.mtimeMs, encoding)
  // The length is that of the encoded bytes. `Vary` goes along even with a plain answer, or a
  // cache could give one browser what was encoded for another. Files under `/assets/` are not
  // asked for again for a year, so changed content there needs a new name.
  response.writeHead(200, {
    'Content-Type': type,
    'Content-Length': bytes.length,
    'Cache-Control': pathname.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
    'X-Content-Type-Options': 'nosniff',
    ...(type.startsWith('text/html') && { 'Content-Security-Policy': policy }),
    ...(compressible.test(type) && { Vary: 'Accept-Encoding' }),
    ...(encoding && { 'Content-Encoding': encoding }),
  })
  response.end(request.method === 'HEAD' ? undefined : bytes)
}

function fileOf(pathname: string) {
  try {
    // Decoding comes before normalizing, so that `%2e%2e%2f` is resolved as `../` before the
    // folder is compared.
    const file = normalize(join(folder, decodeURIComponent(pathname === '/' ? 'index.html' : pathname)))
    return file.startsWith(folder) && !file.endsWith(sep) && !file.includes('\0') ? file : undefined
  } catch {
    // A malformed escape such as `%E0%` makes decoding throw; it ends as a 404 like any unknown
    // path.
    return undefined
  }
}

function contents(file: string, changed: number, encoding?: 'br' | 'gzip') {
  const key = `${encoding}:${file}`
  const entry = kept.get(key)
  if (entry?.changed === changed) return entry.bytes
  const bytes = readFile(file).then((plain) => encoding ? compress[encoding](plain) : plain)
  kept.set(key, { changed, bytes })
  // A failed reading is forgotten, so the next request tries again. The caller still gets the
  // error from the promise returned.
  bytes.catch(() => kept.delete(key))
  return bytes
}
