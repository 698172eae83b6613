import type { Database } from './database.ts'
import { drawing, mark, type Shape } from './drawings.ts'
import { addPicture } from './pictures.ts'
import { addRecord, type KindName, type Kinds } from './records.ts'

export type Writer = ReturnType<typeof writerTo>

/** Writes what the demonstration shop has, as of the time at its desk. */
export function writerTo(db: Database, desk: { now: number }) {
  const add = (picture: Uint8Array, name?: string) => Number(addPicture(db, { type: 'image/svg+xml', ending: 'svg' }, picture, name).id)
  const shared = <Kind extends KindName>(kind: Kind, data: Partial<Kinds[Kind]>) => addRecord(db, kind, data, { now: desk.now })
  return {
    db,
    desk,
    shared,
    /** A record of a single store. */
    ownTo: <Kind extends KindName>(store: number, kind: Kind, data: Partial<Kinds[Kind]>) => addRecord(db, kind, data, { store, now: desk.now }),
    picture: (shape: Shape, tile: string, colour: string, name?: string) => add(drawing(shape, tile, colour), name),
    /** A round mark with one character. */
    mark: (character: string, colour: string, name?: string) => add(mark(character, colour), name),
    /** Records that are written once and then known by their name. */
    named<Kind extends KindName>(kind: Kind, fields: (name: string) => Partial<Kinds[Kind]>) {
      const known = new Map<string, number>()
      return (name: string, extra: Partial<Kinds[Kind]> = {}) => {
        if (!known.has(name)) known.set(name, shared(kind, { ...fields(name), ...extra }))
        return known.get(name)!
      }
    },
  }
}
