import { shallowRef } from 'vue'
import { call } from '#blocks/call.ts'
import { getColumnDefs, type Column } from '#store/formfield.ts'
import type { Fields, Id, Reply } from '#store/operation.ts'

/** The form that people apply with, as the settings name it: its id, with which a list is asked for their answers, and those answers as lines of a row. */
export function useAnswers<Field extends string>(settings: Promise<Reply<Record<Field, Id> | null>>, field: Field) {
  const columns = shallowRef<Column[]>([])

  async function readForm() {
    const id = Number((await call(settings))?.data?.[field]) || 0
    if (id) call(getColumnDefs(id)).then((found) => (columns.value = found?.data ?? []))
    return id
  }

  return { form: readForm(), answersOf: (row: Fields) => columns.value.map(({ headerName, field }) => [`${headerName}：`, row[field]] as const) }
}
