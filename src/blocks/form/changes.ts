/**
 * What was changed in a form: the rest may have been changed elsewhere meanwhile, and is not to be saved. The fields of a
 * group only make sense together.
 */
export function changesOf<Record extends object>(record: Partial<Record>, original: Partial<Record>, groups: (keyof Record)[][] = []): Partial<Record> {
  const isChanged = (field: keyof Record) => String(record[field] ?? '') !== String(original[field] ?? '')
  const fields = Object.keys(record) as (keyof Record)[]
  return Object.fromEntries(fields
    .filter((field) => (groups.find((group) => group.includes(field)) ?? [field]).some(isChanged))
    .map((field) => [field, record[field]])) as Partial<Record>
}
