import type { Operation } from './operation.ts'

/** What a module calls something, and what its twin calls the same thing on the wire. Names that end in _ are beginnings of fields. */
export type Names = Record<string, string>

export interface Renaming {
  toWire: <Value>(value: Value) => Value
  fromWire: <Value>(value: Value) => Value
}

/** Lets an operation speak as its twin does: app and local server know one set of names, and only the wire has the other. */
/* @__NO_SIDE_EFFECTS__ */
export function speaking(names: Names) {
  const renaming: Renaming = {
    toWire: renamer(Object.entries(names)),
    fromWire: renamer(Object.entries(names).map(([ours, theirs]) => [theirs, ours])),
  }
  return <Payload, Data>(operation: Operation<Payload, Data>): Operation<Payload, Data> => Object.assign(
    (payload: Payload) => operation(renaming.toWire(payload)).then((reply) => ({ ...reply, data: renaming.fromWire(reply.data) })),
    { ...operation, renaming },
  )
}

function renamer(pairs: [string, string][]) {
  const others = new Map(pairs)
  const pattern = new RegExp(pairs.map(([name]) => name.endsWith('_') ? `^${name}` : name).join('|'), 'g')
  const rename = (value: any): any => {
    if (Array.isArray(value)) return value.map(rename)
    if (value === null || typeof value !== 'object') return value
    return Object.fromEntries(Object.entries(value).map(([key, each]) => [key.replace(pattern, (name) => others.get(name)!), rename(each)]))
  }
  return rename
}
