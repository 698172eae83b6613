import { shallowRef, type Ref } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import type { Id } from '#store/operation.ts'

interface Options<Row> {
  rows: Readonly<Ref<Row[]>>
  /** The field that says how many there are. Without it, nothing is found. */
  quantity?: keyof Row
  /** The field with the code of a row's goods, which not every server sends. */
  code?: keyof Row
}

/** Finds the row that goods were put into. The server doesn't say it: the row is new, or holds more than before. */
export function useRaised<Row extends { id?: Id }>({ rows, quantity, code: codeField }: Options<Row>) {
  /** How many there were of each row before something was put in that is not on the screen yet, and the code that it was read by. */
  let before: { pieces: Map<Id | undefined, number>; code?: string } | undefined
  /** Null when nobody can tell, as others have put in something, too. */
  const raised = shallowRef<Id | null>()
  /** The row that each code was put into last. */
  const known = new Map<string, Id>()

  const rowWith = (id?: Id | null) => rows.value.find((row) => row.id === id)
  /** The row that a code was put into. */
  const rowOf = (code: string) => rowWith(known.get(code)) ?? rows.value.find((row) => codeField && row[codeField] === code)

  return {
    rowOf,

    /** What was put in last, or the last row; nothing when nobody can tell. */
    get newest() {
      return raised.value === null ? undefined : rowWith(raised.value) ?? rows.value.at(-1)
    },

    /** Whether the row of what is put in next would not stand out from those that were put in just before. */
    isUnclear: (code?: string) => before !== undefined && (code === undefined ? before.code !== undefined : !rowOf(code)),

    /** Something is being put in. Gives what says that it was refused, be that after something else was put in. */
    begin(code?: string) {
      const own = quantity && { pieces: before?.pieces ?? new Map(rows.value.map((row) => [row.id, formatAmount(row[quantity])])), code }
      if (own) before = own
      return () => {
        if (own === before) delete before?.code
      }
    },

    /** The rows show all that was put in. */
    find() {
      if (!before) return
      const { pieces, code } = before
      before = undefined
      const isOther = (row: Row) => code !== undefined && codeField && row[codeField] !== undefined && row[codeField] !== code
      const grown = rows.value.filter((row) => !isOther(row) && (!pieces.has(row.id) || formatAmount(row[quantity!]) > pieces.get(row.id)!))
      const last = code === undefined ? undefined : rowOf(code)
      // Of goods that are only to be counted there are no more than before.
      const isLast = last && (grown.includes(last) || !grown.length)
      const row = isLast ? last : code === undefined || grown.length === 1 ? grown.at(-1) : undefined
      if (row && code !== undefined) known.set(code, row.id!)
      if (row || grown.length) raised.value = row?.id ?? null
    },

    /** The rows are another customer's. */
    forget() {
      before = undefined
    },
  }
}
