import type { Id, Reply } from '#store/operation.ts'
import type { Question } from '../confirm.ts'
import type { Texts } from '../call.ts'

/** A field that is on or off. A row says which, and unfolded lets one switch it. */
export interface Switch<Row> {
  field: keyof Row & string
  /** Gets the row's id and the field's other value. */
  save: (change: any) => Promise<Reply>
  /** How on and off are stored. */
  values?: readonly [on: Id, off: Id]
  texts?: readonly [on: string, off: string]
  /** The rows that can be switched, if not all. */
  only?: (row: Row) => boolean
  /** Where it takes the row out of the list, or has consequences elsewhere. */
  ask?: (row: Row) => Question | undefined
  done?: Texts['done']
}

/** The number that says where a row stands. */
export interface Order<Row> {
  field: keyof Row & string
  /** Gets the row's id and the number as it was typed. */
  save: (change: any, row: Row) => Promise<Reply>
}
