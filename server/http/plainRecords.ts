import type { Id, Operation, Paged } from '#store/operation.ts'
import type { Database } from '../kit/database.ts'
import { amount, ids, list as listOf, records, text, whole, type PageQuery } from '../kit/input.ts'
import { pageOfRows, type Condition } from '../kit/lists.ts'
import { picture } from '../kit/pictures.ts'
import {
  addRecord, changeRecord, columnOf, findRecord, ofKind, readRecord, recordsOf, selectRecords, sortedBy, type Field, type Fields, type KindName, type Kinds, type Stored,
} from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { stateChanged } from '../kit/rows.ts'
import { conditionsOf, type Filters, type NamesIn } from './filters.ts'
import { serve, type Context } from './serve.ts'

/** How the records of a kind differ from others. */
export interface Plain<Kind extends KindName, More> {
  kind: Kind
  /** Each store has its own; otherwise the merchant's stores share them. */
  ownByStore?: boolean
  /** The field by which lists are sorted, smallest first; without one, or where it is equal, the newest come first. */
  order?: Field<Kind>
  /** What a new record has unless it says otherwise. A field that begins as a list holds lines, which keep their ids. */
  blank?: Partial<Kinds[Kind]>
  /** Fields that may not be empty, with the message that says so. */
  needs?: Partial<Record<Field<Kind>, string>>
  /** Fields that hold amounts, points, ratios or numbers. */
  numbers?: Field<Kind>[]
  /** Fields that hold a list of ids or texts. */
  lists?: Field<Kind>[]
  /** Fields with the id of a picture, or a list of them, and the field under which pages find the picture. */
  pictures?: Partial<Record<Field<Kind>, Field<Kind>>>
  /** Why a record can't be saved as it would be, if so. */
  wrong?: (record: Kinds[Kind], context: Context) => string | false | undefined
  /** Why a record can't be deleted, if so. */
  kept?: (record: Stored<Kind>, context: Context) => string | false
  /** What pages read beside the stored fields. */
  show?: (record: Stored<Kind>, context: Context) => More
}

/** What a rule does with the records of a kind. */
export function plainRecords<Kind extends KindName, More = unknown>(kind: Plain<Kind, More>) {
  const { kind: name, blank = {}, needs = {}, numbers = [], lists = [], pictures = {}, order } = kind
  const sorted = order ? sortedBy(order) : 'id DESC'

  const find = (id: unknown, { db, store }: Context) => findRecord(db, name, id, store) ?? refuse('记录不存在或已被删除')

  type Shown = Stored<Kind> & More

  function show(record: Stored<Kind>, context: Context): Shown {
    const images = Object.entries(pictures).map(([field, shown]) => [shown, pictureOf(context.db, (record as Fields)[field])])
    return { ...record, ...Object.fromEntries(images), ...kind.show?.(record, context) } as Shown
  }

  const read = (named: unknown, context: Context) => show(find(ids(named)[0], context), context)

  /** A page of those that a query asks for. */
  function page<Query extends PageQuery>(query: Query, filters: Filters<Query, Field<Kind>>, context: Context, ...further: Condition[]): Paged<Shown> {
    const conditions = [...ofKind(name, context.store), ...further, ...conditionsOf(query, filters, context, columnOf)]
    const { rows, page: found } = pageOfRows(context.db, { from: 'records', order: sorted }, conditions, query)
    return { list: rows.map((row) => show(readRecord<Kind>(row), context)), page: found }
  }

  /** All that a query asks for. */
  function all<Query>(query: Query, filters: Filters<Query, Field<Kind>>, context: Context, ...further: Condition[]) {
    return selectRecords(context.db, name, [...ofKind(name, context.store), ...further, ...conditionsOf(query, filters, context, columnOf)], sorted)
      .map((record) => show(record, context))
  }

  const derived = ['id', 'created_at', 'updated_at', ...Object.values(pictures)]
  const lines = Object.entries(blank).filter(([field, first]) => Array.isArray(first) && !lists.includes(field as Field<Kind>) && !(field in pictures)).map(([field]) => field)

  /** What changes with the fields that a page sends, each as its kind is stored. */
  function changesBy(sent: Fields, isNew: boolean) {
    const changes: Fields = isNew ? { ...blank } : {}
    for (const [field, value] of Object.entries(sent)) if (value !== undefined && !derived.includes(field)) changes[field] = value
    for (const [field, message] of Object.entries(needs)) if ((field in changes || isNew) && !text(changes[field])) refuse(String(message))
    for (const field of numbers) if (field in changes) amount(text(changes[field]).replace(/^\+/, ''))
    for (const field of lists) if (field in changes) changes[field] = listOf(changes[field]).map((each) => text(each))
    for (const field of lines) if (field in changes) changes[field] = numbered(records(changes[field]))
    return changes as Partial<Kinds[Kind]>
  }

  /** Stores what a page sends of a record: a new one without an id, else the fields that came. */
  function save(sent: Partial<Kinds[Kind]>, context: Context): Shown {
    const { db, store, now } = context
    const id = whole((sent as Fields).id)
    const stored = id ? find(id, context) : undefined
    const changes = changesBy(sent, !stored)
    const reason = kind.wrong?.({ ...stored, ...changes } as Kinds[Kind], context)
    if (reason) refuse(reason)
    if (stored) changeRecord(db, name, { ...changes, id: stored.id })
    return show(find(stored?.id ?? addRecord(db, name, changes, { store: kind.ownByStore ? store : 0, now }), context), context)
  }

  function remove(named: unknown, context: Context) {
    for (const id of ids(named)) {
      const record = find(id, context)
      const reason = kind.kept?.(record, context)
      if (reason) refuse(reason)
      context.db.sql.run`DELETE FROM records WHERE id = ${id} AND kind = ${name}`
    }
  }

  return { find, read, page, all, save, remove }
}

type OneOrMore<Item> = Item | Item[]

/** The operations of a plain kind, as far as they do nothing of their own. */
interface Operations<Kind extends KindName, Query, Choice> {
  /** A page of the records. */
  list?: Operation<Query, Paged<Kinds[Kind]>>
  /** All that are switched on. */
  all?: OneOrMore<Operation<Choice, Partial<Kinds[Kind]>[]>>
  /** The switch, with its values for on. */
  on?: [field: Field<Kind>, ...values: string[]]
  read?: Operation<Id, Kinds[Kind]> | Operation<{ id: Id }, Kinds[Kind]>
  save?: Operation<Kinds[Kind], unknown>
  remove?: OneOrMore<Operation<any, unknown>>
}

/** Whatever the lists can be asked for needs its filter. */
type Filtered<Query, Column extends string> = [NamesIn<Query>] extends [never] ? { filters?: undefined } : { filters: Filters<Query, Column> }

export type PlainOperations<Kind extends KindName, More, Query, Choice> = Plain<Kind, More> & Operations<Kind, Query, Choice> & Filtered<Query | Choice, Field<Kind>>

/** Answers the operations of a kind, and gives what its other rules are made of. */
export function servePlain<Kind extends KindName, More = unknown, Query = void, Choice = void>(
  kind: PlainOperations<Kind, More, Query, Choice>,
) {
  const own = plainRecords(kind)
  const { list, all, on: [field, ...values] = [], read, save, remove } = kind
  const filters = (kind.filters ?? {}) as never

  if (list) serve(list, (query, context) => own.page(query as object, filters, context))
  for (const operation of [all ?? []].flat()) {
    serve(operation, (query, context) => own.all(query, filters, context).filter((record) => !field || values.includes(String(record[field]))))
  }
  if (read) serve(read as Operation<unknown, Kinds[Kind]>, own.read)
  if (save) serve(save, own.save)
  for (const operation of [remove ?? []].flat()) serve(operation, (payload, context) => own.remove(payload?.params ?? payload, context))
  return own
}

interface Single<Kind extends KindName, More> extends Plain<Kind, More> {
  /** All of its fields, as they are until somebody has saved it: no others are kept. */
  blank: Partial<Kinds[Kind]> & Omit<Kinds[Kind], 'id'>
  /** Unless it is read with more. Gives nothing until somebody has saved it. */
  read?: Operation<void, Kinds[Kind] | null>
  save: Operation<Kinds[Kind], unknown>
}

/** Answers for the one record that each store has of a kind, such as the settings of a subsystem. Gives the way to read it in other rules, and `saved`, which is what pages read. */
export function serveSingle<Kind extends KindName, More = unknown>(single: Single<Kind, More>) {
  const own = plainRecords({ ...single, ownByStore: true })
  const find = ({ db, store }: Pick<Context, 'db' | 'store'>) => recordsOf(db, single.kind, store)[0]
  const saved = (context: Context) => {
    const record = find(context)
    return record ? { ...single.blank, ...own.read(record.id, context) } as Kinds[Kind] : null
  }
  if (single.read) serve(single.read, (_, context) => saved(context))
  serve(single.save, (sent, context) => {
    const fields = Object.entries(sent).filter(([field]) => field in single.blank)
    if (!fields.length) refuse('提交的内容不正确')
    return own.save({ ...Object.fromEntries(fields), id: find(context)?.id } as Kinds[Kind], context)
  })
  return Object.assign((desk: Pick<Context, 'db' | 'store'>): Omit<Kinds[Kind], 'id'> => ({ ...single.blank, ...find(desk) }), { saved })
}

/** Moves a record to a state from one of those that lead there. Whoever comes second is refused. */
export function moveState<Kind extends KindName>(
  kind: Kind, id: unknown, field: Field<Kind>, { from, to }: { from: Id[] | undefined; to: Id }, { db, store }: Context,
): Stored<Kind> {
  const { changes } = db.sql.run`UPDATE records SET data = json_set(data, ${`$.${field}`}, json(${JSON.stringify(to)}))
    WHERE id = ${ids(id)[0]!} AND kind = ${kind} AND store IN (0, ${store})
    AND CAST(data ->> ${field} AS TEXT) IN (SELECT value FROM json_each(${JSON.stringify((from ?? []).map(String))}))`
  return changes ? findRecord(db, kind, ids(id)[0])! : refuse(stateChanged)
}

/** Lines keep the ids that they have, new ones get the next. */
function numbered(lines: Fields[]) {
  let last = lines.reduce((highest, { id }) => Math.max(highest, Number(id) || 0), 0)
  return lines.map((line) => ({ ...line, id: Number(line.id) || ++last }))
}

function pictureOf(db: Database, value: unknown) {
  return Array.isArray(value) ? value.flatMap((id) => picture(db, id) ?? []) : picture(db, value) ?? null
}
