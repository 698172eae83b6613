type Fields = Record<string, any>

/** Fields that only make sense together. */
export type Groups = readonly (readonly string[])[]

/**
 * Gives the way to put what the user makes of a record onto the record as it is stored by then: field by field, and row by row in
 * its lists. Where another has changed the same, hers counts; in a group, a change of one field makes all of them hers.
 */
export function followChanges<Edited extends Fields>(read: Edited, groups?: Groups) {
  // What she tried to save before may be stored, though no answer came. Then it is a change, too, to put the old value back.
  const stages = [copyOf(read)]
  return (typed: Edited, stored: Edited) => {
    stages.push(copyOf(typed))
    return stages.slice(1).reduce((now, stage, index) => withChanges(stage, stages[index]!, now, groups), stored)
  }
}

export const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

function withChanges<Edited extends Fields>(hers: Edited, read: Fields, now: Fields, groups: Groups = []): Edited {
  return Object.fromEntries(Object.keys({ ...now, ...hers }).map((field) => {
    const group = groups.find((fields) => fields.includes(field))
    const isHers = group?.some((each) => !isSame(hers[each], read[each]))
    return [field, group ? (isHers ? hers : now)[field] : valueWithChanges(hers[field], read[field], now[field])]
  }).filter(([, value]) => value !== undefined)) as Edited
}

function valueWithChanges(hers: unknown, read: unknown, now: unknown) {
  // Several pictures are read as one text and saved as a list.
  if (isSame(hers, read)) return Array.isArray(hers) && typeof now === 'string' ? listOf(now) : now
  if (isSame(read, now)) return hers
  if (isFields(hers) && isFields(read) && isFields(now)) return withChanges(hers, read, now)
  const lists = [hers, read ?? [], now ?? []]
  if (lists.every(isRows)) return rowsWithChanges(lists[0]!, lists[1]!, lists[2]!)
  return Array.isArray(hers) ? itemsWithChanges(hers, listOf(read), listOf(now)) : hers
}

const listOf = (value: unknown): unknown[] => Array.isArray(value) ? value : String(value ?? '').split(',').filter(Boolean)

/** Tags or pictures in her order, with what another has added and without what another has taken out. */
function itemsWithChanges(hers: unknown[], read: unknown[], now: unknown[]) {
  const isIn = (items: unknown[]) => (item: unknown) => items.some((each) => isSame(each, item))
  return [...hers.filter((item) => isIn(now)(item) || !isIn(read)(item)), ...now.filter((item) => !isIn(read)(item) && !isIn(hers)(item))]
}

/** What she took out stays out, unless another has added it; what another took out comes back if she has changed it. */
function rowsWithChanges(hers: Fields[], read: Fields[], now: Fields[]) {
  const known = new Set([...hers, ...read].map(({ id }) => id).filter(isStored).map(String))
  const [own, before, stored] = [byName(hers, known), byName(read, known), byName(now, known)]
  const rows = [...stored].flatMap(([name, row]) => {
    const mine = own.get(name)
    if (!mine) return before.has(name) ? [] : row
    // Both may have added the same; or she did, and never heard that it was saved.
    return before.has(name) ? withChanges(mine, before.get(name)!, row) : { ...withChanges(mine, {}, row), id: row.id }
  })
  return [...rows, ...[...own].filter(([name, row]) => !stored.has(name) && !isSame(row, before.get(name))).map(([, row]) => row)]
}

/** Rows by their ids, and those that she doesn't know by id by what they refer to. The same may stand there twice. */
function byName(rows: Fields[], known: Set<string>) {
  const named = new Map<string, Fields>()
  for (const row of rows) {
    let name = known.has(String(row.id)) ? String(row.id) : subjectOf(row)
    while (named.has(name)) name += '+'
    named.set(name, row)
  }
  return named
}

/** New rows have no id yet, or one below 0. */
const isStored = (id: unknown) => Number.parseInt(String(id), 10) > 0

/** What a row refers to, such as goods and their specification; if nothing, what it says. */
function subjectOf(row: Fields) {
  const references = Object.entries(row).filter(([field, value]) => field.endsWith('_id') && isStored(value))
  return String(references) || JSON.stringify(row, (field, value) => field === 'id' ? undefined : value)
}

const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)
const isRows = (value: unknown): value is Fields[] => Array.isArray(value) && value.every(isFields)

/** Whether nothing was changed. The same may come as a number or a text, as a list or its text, as nothing or an empty text. */
export function isSame(one: unknown, other: unknown): boolean {
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return String(one ?? '') === String(other ?? '')
  return Object.keys({ ...one, ...other }).every((field) => isSame((one as Fields)[field], (other as Fields)[field]))
}
