import type { Operation, Renaming, Translation } from './operation.ts'

/** What a module calls something, and what its twin calls the same thing on the wire. Names that end in _ are beginnings of fields. */
export type Names = Record<string, string>

/** Lets an operation speak as its twin does: app and local server know one set of names, and only the wire has the other. What is `asked` may have names of its own. */
/* @__NO_SIDE_EFFECTS__ */
export function speaking(names: Names, asked = names) {
  const renaming: Renaming = { asked: translation(asked), answered: translation(names) }
  return <Payload, Data>(operation: Operation<Payload, Data>): Operation<Payload, Data> => Object.assign(
    (payload: Payload) => operation(renaming.asked.toWire(payload)).then((reply) => ({ ...reply, data: renaming.answered.fromWire(reply.data) })),
    { ...operation, renaming },
  )
}

function translation(names: Names): Translation {
  const pairs = Object.entries(names)
  return { toWire: renamer(pairs), fromWire: renamer(pairs.map(([ours, theirs]) => [theirs, ours])) }
}

function renamer(pairs: [string, string][]) {
  if (!pairs.length) return <Value>(value: Value) => value
  const others = new Map(pairs)
  const pattern = new RegExp(pairs.map(([name]) => name.endsWith('_') ? `^${name}` : name).join('|'), 'g')
  const rename = (value: any): any => {
    if (Array.isArray(value)) return value.map(rename)
    if (value === null || typeof value !== 'object') return value
    return Object.fromEntries(Object.entries(value).map(([key, each]) => [key.replace(pattern, (name) => others.get(name)!), rename(each)]))
  }
  return rename
}
