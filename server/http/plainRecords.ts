import type { Operation } from '#store/operation.ts'
import type { Database } from '../kit/database.ts'
import { amount, ids, list, records, text, whole } from '../kit/input.ts'
import { paged } from '../kit/lists.ts'
import { picture } from '../kit/pictures.ts'
import { addRecord, changeRecord, findRecord, recordsOf, type Fields, type Stored } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { serve, type Context } from './serve.ts'

/** A plain kind of records: what its operations are and how it differs from the others. */
export interface Kind {
  kind: string
  /** A page of the records. */
  list?: Operation<any, any>
  /** All that are switched on. */
  all?: Operation<any, any> | Operation<any, any>[]
  read?: Operation<any, any>
  save?: Operation<any, any>
  remove?: Operation<any, any> | Operation<any, any>[]
  /** Each store has its own; otherwise the merchant's stores share them. */
  ownByStore?: boolean
  /** The fields that a text is searched in. */
  search: string[]
  /** Filters of the lists, and the field that each compares. */
  filters?: Record<string, string>
  /** The field by which lists are sorted, smallest first. */
  order?: string
  /** The switch, with its values for on. */
  on?: [field: string, ...values: string[]]
  /** Whether one that is switched on can be chosen now. */
  runs?: (record: Stored, now: number) => boolean
  /** What a new record has unless it says otherwise. A field that begins as a list is one of records. */
  blank?: Fields
  /** Fields that may not be empty, with the message that says so. */
  needs?: Record<string, string>
  /** Fields that hold amounts, points, ratios or numbers. */
  numbers?: string[]
  /** Fields with the id of a picture, or a list of them, and the field under which pages find the picture. */
  pictures?: Record<string, string>
  /** The record's own fields, where a page sends them in another shape. */
  take?: (payload: Fields, context: Context) => Fields
  /** Why a record can't be saved as it would be, if so. */
  wrong?: (record: Fields, context: Context) => string | false | undefined
  /** What pages read beside the stored fields. */
  show?: (record: Stored, context: Context) => Fields
  /** What reading a single record gives, where that is more than the record. */
  shape?: (record: Fields) => unknown
  /** Why a record can't be deleted, if so. */
  kept?: (record: Stored, context: Context) => string | false
}

const searchKeys = ['text', 'name', 'groupName', 'packageName', 'ruleName', 'searchValue']

/** Answers the operations of a kind. */
export function servePlain(kind: Kind) {
  const { kind: name, search, filters = {}, order } = kind

  const show = (record: Stored, context: Context) => {
    const images = Object.entries(kind.pictures ?? {}).map(([field, shown]) => [shown, pictureOf(context.db, record[field])])
    return { ...record, ...Object.fromEntries(images), ...kind.show?.(record, context) }
  }

  const matching = (query: Fields, { db, store }: Context) => {
    const wanted = searchKeys.map((key) => text(query[key])).find(Boolean)?.toLowerCase()
    const set = Object.entries(filters).map(([key, field]) => [field, list(query[key]).map(String)] as const).filter(([, values]) => values.length)
    const rows = recordsOf(db, name, store).filter((record) =>
      (!wanted || search.some((field) => String(record[field] ?? '').toLowerCase().includes(wanted)))
      && set.every(([field, values]) => values.includes(String(record[field]))))
    return order ? rows.toSorted((a, b) => Number(a[order]) - Number(b[order])) : rows.toReversed()
  }

  if (kind.list) serve(kind.list, (query: Fields, context) => paged(matching(query, context), query, (record) => show(record, context)))

  for (const operation of [kind.all ?? []].flat()) {
    serve(operation, (query: Fields, context) => {
      const [field, ...values] = kind.on ?? []
      const rows = matching(query ?? {}, context)
      return rows.filter((record) => (!field || values.includes(String(record[field]))) && (kind.runs?.(record, context.now) ?? true))
        .map((record) => show(record, context))
    })
  }

  const find = (id: unknown, { db, store }: Context) => findRecord(db, name, id, store) ?? refuse('记录不存在或已被删除')

  if (kind.read) {
    serve(kind.read, (id, context) => {
      const record = show(find(ids(id)[0], context), context)
      return kind.shape?.(record) ?? record
    })
  }

  const derived = ['id', 'created_at', 'updated_at', ...Object.values(kind.pictures ?? {})]

  /** What a page sends of a record, as it will be stored. */
  function changesIn(payload: Fields, stored: Stored | undefined, context: Context) {
    const sent = Object.entries(kind.take?.(payload, context) ?? payload).filter(([field]) => !derived.includes(field))
    const changes: Fields = { ...(stored ? {} : kind.blank), ...Object.fromEntries(sent) }
    for (const [field, message] of Object.entries(kind.needs ?? {})) if ((field in changes || !stored) && !text(changes[field])) refuse(message)
    for (const field of kind.numbers ?? []) if (field in changes) amount(text(changes[field]).replace(/^\+/, ''))
    for (const [field, first] of Object.entries(kind.blank ?? {})) if (field in changes && Array.isArray(first)) changes[field] = records(changes[field])
    const reason = kind.wrong?.({ ...stored, ...changes }, context)
    return reason ? refuse(reason) : changes
  }

  if (kind.save) {
    serve(kind.save, (payload: Fields, context) => {
      const { db, store, now } = context
      const stored = whole(payload.id) ? find(payload.id, context) : undefined
      const changes = changesIn(payload, stored, context)
      if (stored) changeRecord(db, name, { ...changes, id: stored.id })
      const id = stored?.id ?? addRecord(db, name, changes, { store: kind.ownByStore ? store : 0, now })
      return show(findRecord(db, name, id)!, context)
    })
  }

  for (const operation of [kind.remove ?? []].flat()) {
    serve(operation, (payload: any, context) => {
      for (const id of ids(payload?.params ?? payload)) {
        const record = find(id, context)
        const reason = kind.kept?.(record, context)
        if (reason) refuse(reason)
        context.db.sql.run`DELETE FROM records WHERE id = ${id} AND kind = ${name}`
      }
    })
  }
}

function pictureOf(db: Database, value: unknown) {
  return Array.isArray(value) ? value.flatMap((id) => picture(db, id) ?? []) : picture(db, value) ?? null
}
