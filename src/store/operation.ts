// The operations of the application server. Each is called like a function by the app and mounted by reference in the local server.

export interface Reply<Data = unknown> {
  code: number
  message: string
  data: Data
  /** The server had done it before: this is what it answered then. */
  repeated?: boolean
  /** Which one it did, see `Request`. */
  attempt?: number
  /** Whoever asked got no answer then. */
  earlier?: Earlier
}

/** What turned out to be done already when it was asked for again. */
export interface Earlier {
  /** What it was. */
  as: string
  /** Unix seconds. */
  at: number
  /** False when something else is asked for now. */
  isSame: boolean
}

export type Id = number | string
export type Fields = Record<string, unknown>
export type Page = { totalCount: number }
/** How the number of a row was changed that others may change, too. Without either it counts as it is. */
export interface Recount {
  /** So many more, or fewer, than there are now. */
  by?: number
  /** It was typed in place of this one. */
  from?: number
}
/** A row as the page shows it, with the names of the fields that were edited: the others may have changed elsewhere. */
export type Edited<Row> = Row & { edited: string[]; recount?: Recount }
/** What only a server that keeps numbers understands of it. */
export const editing = { extras: ['edited', 'recount'] }
export type Paged<Row> = {
  list: Row[]
  page: Page
  /** Why what was searched for isn't there, if that is known. */
  reason?: string
}

export interface Request {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  path: string
  query?: Fields
  body?: unknown
  extras?: Operation<never, never>['extras']
  /** Whether the request may be sent again when nobody knows if the first one arrived. */
  repeatable: boolean
  /** It changes nothing. */
  reads?: boolean
  /** However often the server gets a request with this number, it does it once. */
  number?: string
  /** How often the user has asked for it before: she may have changed something since. */
  attempt?: number
}

export interface Operation<Payload, Data> {
  (payload: Payload): Promise<Reply<Data>>
  readonly method: Request['method']
  readonly path: string
  /** Where a record that has an id is saved. */
  readonly updatePath?: string
  /** The payload is one id and travels in the address. */
  readonly byId?: boolean
  /** How the body names what is deleted: a list of ids, or one as its `id`. */
  readonly names?: 'ids' | 'id'
  /** Fields of the body, also within others, that only a server that keeps numbers knows: others don't get them. */
  readonly extras?: readonly string[]
  /** The wire has other names for the fields than app and server. */
  readonly renaming?: Renaming
}

export interface Translation {
  toWire: <Value>(value: Value) => Value
  fromWire: <Value>(value: Value) => Value
}

export interface Renaming {
  asked: Translation
  answered: Translation
}

/** Seconds for which a server knows the number of a request. A till that was put away for the holidays may ask again for what got no answer before. */
export const numberKept = 30 * 86_400

type Transport = (request: Request) => Promise<Reply<any>>

let transport: Transport = () => Promise.reject(new Error('no connection to the application server has been set up'))

export function useTransport(send: Transport) {
  transport = send
}

let sendNumbered: ((request: Request, send: Transport) => Promise<Reply<any>>) | undefined

/** Lets `send` number what is asked for within `run`, up to where that waits for the first time. */
export function numbered<Result>(send: typeof sendNumbered, run: () => Result) {
  sendNumbered = send
  try {
    return run()
  } finally {
    sendNumbered = undefined
  }
}

type Endpoint = Pick<Operation<never, never>, 'method' | 'path' | 'updatePath' | 'byId' | 'names' | 'extras'>
type Extended = Pick<Endpoint, 'extras'>

function operation<Payload, Data>(endpoint: Endpoint, request: (payload: Payload) => Omit<Request, 'method' | 'path'> & Partial<Request>): Operation<Payload, Data> {
  return Object.assign((payload: Payload) => {
    const { method, path, extras } = endpoint
    const made: Request = { method, path, extras, ...request(payload) }
    return sendNumbered && !made.reads ? sendNumbered(made, transport) : transport(made)
  }, endpoint)
}

/** Reads; the payload is the query. */
/* @__NO_SIDE_EFFECTS__ */
export function get<Payload = Fields | void, Data = any>(path: string, { repeatable = true } = {}) {
  return operation<Payload, Data>({ method: 'GET', path }, (query) => ({ query: query as Fields, repeatable, reads: true }))
}

/** Reads by POST. */
/* @__NO_SIDE_EFFECTS__ */
export function ask<Payload = Fields | void, Data = any>(path: string, { extras }: Extended = {}) {
  return operation<Payload, Data>({ method: 'POST', path, extras }, (body) => ({ body, repeatable: true, reads: true }))
}

/** Reads all records that the payload, the query, asks for. A server that has none may send nothing. */
/* @__NO_SIDE_EFFECTS__ */
export function getAll<Payload = Fields | void, Row = any>(path: string) {
  return withRows(get<Payload, Row[]>(path))
}

/** Reads them by POST. */
/* @__NO_SIDE_EFFECTS__ */
export function askAll<Payload = Fields | void, Row = any>(path: string) {
  return withRows(ask<Payload, Row[]>(path))
}

function withRows<Payload, Row>(operation: Operation<Payload, Row[]>): Operation<Payload, Row[]> {
  return Object.assign(
    (payload: Payload) => operation(payload).then((reply) => ({ ...reply, data: reply.data ?? [] })),
    operation,
  )
}

/** Reads the record with the given id. */
/* @__NO_SIDE_EFFECTS__ */
export function view<Data = any>(path: string) {
  return operation<Id, Data>({ method: 'GET', path, byId: true }, (id) => ({ path: `${path}?id=${wholeNumber(id)}`, repeatable: true, reads: true }))
}

/** Makes something new or moves money: never sent twice on its own. */
/* @__NO_SIDE_EFFECTS__ */
export function post<Payload = Fields | void, Data = any>(path: string, { extras }: Extended = {}) {
  return operation<Payload, Data>({ method: 'POST', path, extras }, (body) => ({ body, repeatable: false }))
}

/** Changes or deletes records named by their ids, by POST: doing it twice leaves the same records. What empties a draft, whatever lies in it by then, is a `post`. */
/* @__NO_SIDE_EFFECTS__ */
export function change<Payload = Fields, Data = any>(path: string, { extras }: Extended = {}) {
  return operation<Payload, Data>({ method: 'POST', path, extras }, (body) => ({ body, repeatable: true }))
}

/* @__NO_SIDE_EFFECTS__ */
export function put<Payload = Fields, Data = any>(path: string, { repeatable = true } = {}) {
  return operation<Payload, Data>({ method: 'PUT', path }, (body) => ({ body, repeatable }))
}

/** Deletes the record with the given id. */
/* @__NO_SIDE_EFFECTS__ */
export function remove<Data = any>(path: string) {
  return operation<Id, Data>({ method: 'DELETE', path, byId: true }, (id) => ({ path: `${path}?id=${wholeNumber(id)}`, repeatable: true }))
}

/** Deletes the record that the payload names, by POST. */
/* @__NO_SIDE_EFFECTS__ */
export function removeOne<Data = any>(path: string) {
  return operation<{ id: Id }, Data>({ method: 'POST', path, names: 'id' }, (body) => ({ body, repeatable: true }))
}

/** Deletes the records with the given ids, by POST. */
/* @__NO_SIDE_EFFECTS__ */
export function removeAll<Data = any>(path: string) {
  return operation<Id[], Data>({ method: 'POST', path, names: 'ids' }, (body) => ({ body, repeatable: true }))
}

/** Creates a record, or updates the one that the payload's id names. */
/* @__NO_SIDE_EFFECTS__ */
export function save<Payload = Fields, Data = any>(prefix: string, { create = 'create', update = 'update', extras }: Extended & { create?: string; update?: string } = {}) {
  return operation<Payload, Data>({ method: 'POST', path: prefix + create, updatePath: prefix + update, extras }, (body) => {
    const id = wholeNumber((body as { id?: unknown } | null)?.id)
    return id > 0
      ? { method: 'PUT', path: `${prefix}${update}?id=${id}`, body, repeatable: true }
      : { body, repeatable: false }
  })
}

/** Sends the payload's fields, or a form made by the caller, as a multipart form. */
/* @__NO_SIDE_EFFECTS__ */
export function form<Payload extends object = FormData, Data = any>(path: string) {
  return operation<Payload, Data>({ method: 'POST', path }, (payload) => ({ body: toForm(payload), repeatable: false }))
}

function toForm(payload: object) {
  if (payload instanceof FormData) return payload
  const data = new FormData()
  for (const [key, value] of Object.entries(payload)) data.append(key, value)
  return data
}

function wholeNumber(value: unknown) {
  return Number.parseInt(String(value), 10) || 0
}
