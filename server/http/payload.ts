import type { IncomingMessage } from 'node:http'
import { refuse } from '../kit/refuse.ts'
import type { Rule, Upload } from './serve.ts'

/** Staff send pictures and count thousands of goods; anybody else signs in. */
const largestOfStaff = 10 * 2 ** 20
const largestOfOthers = 2 ** 20
/** SQLite reads no JSON deeper than 1000, and no page sends more than a few levels. */
const deepest = 100

/** What the app called the operation with. */
export async function payloadOf(request: IncomingMessage, url: URL, { operation, open }: Rule) {
  if (operation.byId) return idOf(url)
  if (request.method === 'GET') return readQuery(url)
  const body = await readBody(request, url, open)
  return operation.names && Array.isArray(body) !== (operation.names === 'ids') ? refuse('请先选择要操作的记录') : body
}

function idOf(url: URL) {
  const id = Number(url.searchParams.get('id'))
  return Number.isSafeInteger(id) && id > 0 ? id : refuse('缺少编号')
}

function readQuery({ searchParams }: URL) {
  const query: Record<string, string | string[]> = Object.create(null)
  for (const key of new Set(searchParams.keys())) {
    if (key.endsWith('[]')) query[key.slice(0, -2)] = searchParams.getAll(key)
    else query[key] = searchParams.get(key)!
  }
  return query
}

async function readBody(request: IncomingMessage, url: URL, isOpen: boolean) {
  const type = request.headers['content-type'] ?? ''
  const isForm = type.startsWith('multipart/form-data')
  const largest = isOpen ? largestOfOthers : largestOfStaff
  const chunks: Buffer[] = []
  let length = 0
  // Whoever is cut off in the middle never learns why: up to a point, the rest is read and dropped.
  for await (const chunk of request as AsyncIterable<Buffer>) {
    length += chunk.length
    if (length <= largest) chunks.push(chunk)
    else if (length > 10 * largestOfStaff) request.destroy()
  }
  if (length > largest) refuse('提交的内容过大')
  const bytes = Buffer.concat(chunks)
  if (isForm) return readForm(bytes, type)
  if (!bytes.length) return {}
  const body = parseJson(bytes.toString())
  if (typeof body !== 'object' || isDeeper(body, deepest)) refuse('提交的内容不正确')
  const id = url.searchParams.get('id')
  return id && !Array.isArray(body) ? { ...body, id } : body
}

async function readForm(bytes: Buffer, type: string) {
  const form = await new Response(new Uint8Array(bytes), { headers: { 'Content-Type': type } }).formData().catch(() => refuse('提交的内容不正确'))
  const fields: Record<string, string | Upload> = Object.create(null)
  for (const [key, value] of form) {
    fields[key] = typeof value === 'string' ? value : { name: value.name, bytes: new Uint8Array(await value.arrayBuffer()) }
  }
  return fields
}

const isDeeper = (value: unknown, levels: number): boolean =>
  value !== null && typeof value === 'object' && (levels === 0 || Object.values(value).some((each) => isDeeper(each, levels - 1)))

/** Leaves out what would pass for an object's own way, such as `toString`. */
function parseJson(text: string) {
  try {
    return JSON.parse(text, (key, value) => key in Object.prototype ? undefined : value) ?? {}
  } catch {
    refuse('提交的内容不正确')
  }
}
