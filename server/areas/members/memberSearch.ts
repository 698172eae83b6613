import type { Database } from '../../kit/database.ts'
import { text } from '../../kit/input.ts'
import { allOf, lower, type Condition } from '../../kit/lists.ts'

// Part of a Chinese name is often a single character, and customers tell the last four digits of their phone: names and
// numbers are indexed by all their pieces of up to four.

const longest = 4

/** A mark for each list of members: pieces are indexed with it, so that the members of one list are found by themselves. */
const marks = new Map([[1, 'n'], [2, 'r'], [-1, 'i']])

/** Written so that the index takes every character for part of a word. */
const piecesOf = (letters: string[], length: number, mark = '') =>
  Array.from({ length: Math.max(letters.length - length + 1, 0) }, (_, start) => mark + Buffer.from(letters.slice(start, start + length).join('')).toString('hex'))

/** Lets a member be found by each part of her names and numbers. */
export function indexMember({ sql }: Database, id: number) {
  const { listed, ...texts } = sql.get`SELECT listed, card, phone, identity, name, real_name FROM members WHERE id = ${id}`!
  const pieces = Object.values(texts).flatMap((each) => {
    const letters = [...String(each ?? '').toLowerCase()]
    return [1, 2, 3, longest].flatMap((length) => piecesOf(letters, length, marks.get(Number(listed))))
  })
  sql.run`DELETE FROM member_pieces WHERE rowid = ${id}`
  sql.run`INSERT INTO member_pieces (rowid, pieces) VALUES (${id}, ${[...new Set(pieces)].join(' ')})`
}

export const searchedMembers = 'member_pieces JOIN members ON members.id = member_pieces.rowid'

/** The conditions for finding a text, on one of the lists or on all. The first needs the index alone. */
export function searchFor(sought: unknown, list?: number): Condition[] {
  const wanted = text(sought, 50)
  const letters = [...wanted.toLowerCase()]
  if (!letters.length) return []
  const searched = list === undefined ? [...marks.values()] : [marks.get(list) ?? 'none']
  // Many numbers begin alike; they differ at the end.
  const pieces = searched.map((mark) => `(${piecesOf(letters.slice(-longest - 2), Math.min(letters.length, longest), mark).join(' ')})`)
  return [
    ['member_pieces MATCH ?', pieces.join(' OR ')],
    letters.length > longest && ['instr(lower(concat_ws(char(10), card, phone, identity, real_name, name)), ?)', lower(wanted)],
  ]
}

/** Whether the member that a column names is found by a text. */
export function isFound(column: string, sought: unknown): Condition {
  const conditions = searchFor(sought)
  const [found, ...values] = allOf(conditions)
  return conditions.length > 0 && [`${column} IN (SELECT members.id FROM ${searchedMembers} WHERE ${found})`, ...values]
}
