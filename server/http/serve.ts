import type { Operation, Renaming } from '#store/operation.ts'
import type { Database } from '../kit/database.ts'
import type { Ledger } from '../ledger/ledger.ts'
import type { Account } from './accounts.ts'

export interface Context {
  db: Database
  ledger: Ledger
  /** The store worked on. */
  store: number
  account: Account
  /** The till: each signs in for itself. */
  session: string
  /** Unix seconds, the same for everything that one request does. */
  now: number
}

export type PublicContext = Omit<Context, 'store' | 'account' | 'session' | 'ledger'> & { address: string }

export interface Rule {
  operation: Operation<any, any>
  open: boolean
  handle: (payload: any, context: any) => unknown
}

export const rules: Rule[] = []

/** Answers an operation. What the handler returns is the reply's data; everything it wrote is undone when it refuses or fails. */
export function serve<Payload, Data>(
  operation: Operation<Payload, Data>,
  handle: (payload: Payload, context: Context) => NoInfer<Data> | Answer | void,
) {
  const { renaming } = operation
  rules.push({ operation, handle: renaming ? (payload, context) => renamed(handle(renaming.asked.fromWire(payload), context), renaming) : handle, open: false })
}

function renamed(result: unknown, { answered: { toWire } }: Renaming) {
  return result instanceof Answer ? new Answer(result.code, result.message, toWire(result.data)) : toWire(result)
}

/** Answers an operation for anybody, signed in or not. It may take its time: it runs in no transaction. */
export function serveOpen<Payload, Data>(
  operation: Operation<Payload, Data>,
  handle: (payload: Payload, context: PublicContext) => NoInfer<Data> | Answer | Promise<NoInfer<Data> | Answer>,
) {
  rules.push({ operation, handle, open: true })
}

export class Answer {
  readonly code: number
  readonly message: string
  readonly data: unknown

  constructor(code: number, message: string, data: unknown = null) {
    this.code = code
    this.message = message
    this.data = data
  }
}

export function reply(code: number, message: string, data?: unknown) {
  return new Answer(code, message, data)
}

/** A file of a form. */
export interface Upload {
  name: string
  bytes: Uint8Array
}
