import type { Id } from '#store/operation.ts'

/**
 * What a form has to save: a new record whole, of any other its id and what was changed. The rest may have been changed
 * elsewhere meanwhile. The fields of a group only make sense together.
 */
export function changesOf<Record extends { id?: Id }>(record: Partial<Record>, original: Partial<Record>, groups: (keyof Record)[][] = []): Partial<Record> {
  if (!record.id) return record
  const isChanged = (field: keyof Record) => String(record[field] ?? '') !== String(original[field] ?? '')
  const fields = Object.keys(record) as (keyof Record)[]
  return Object.fromEntries(fields
    .filter((field) => field === 'id' || (groups.find((group) => group.includes(field)) ?? [field]).some(isChanged))
    .map((field) => [field, record[field]])) as Partial<Record>
}
