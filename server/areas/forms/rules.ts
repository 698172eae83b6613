/*
 * Serves the forms of a shop, their columns for lists, and the answers given to them.
 * `saveAnswers` checks what was sent against the fields of the form and stores it as a record that
 * points to the form and the member. Readers start from that record's id, and a member's answers
 * go when the member is erased.
 */
import * as formfield from '#store/formfield.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { ids, list, text, whole } from '../../kit/input.ts'
import { addRecord, changeRecord, findRecord, recordsOf, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { whenErased } from '../members/members.ts'

// Forms that the shop makes up itself, and what was filled in. Both are plain records; the answers stand under the names of their fields.

declare module '../../kit/records.ts' {
  interface Kinds {
    form: { pff_form_name: string; pff_table_name: string; field: formfield.FormField[] }
    filledForm: { form: number; member: number; other: number; answers: Fields }
  }
}

/**
 * The id may come as a list, of which the first counts.
 */
const formWith = (db: Database, id: unknown) => findRecord(db, 'form', ids(id)[0]) ?? refuse('表单不存在')

serve(formfield.getFormFieldFormList, (_, { db, store }) =>
  recordsOf(db, 'form', store).map(({ id, pff_form_name }) => ({ id, pff_form_name: String(pff_form_name) })))

serve(formfield.getFormFieldList, ({ formId, templateId }, { db }) => {
  const form = formWith(db, formId)
  const filled = findRecord(db, 'filledForm', whole(templateId))
  // Answers are handed over only if they belong to this form; else the page gets the form without
  // data, as for a new entry.
  return { formField: form, formData: filled?.form === form.id ? { ...filled.answers, id: filled.id } : undefined }
})

export const columnsOf = (db: Database, form: unknown): formfield.Column[] =>
  formWith(db, form).field.map(({ pff_field_label, pff_field_name }) => ({ headerName: pff_field_label, field: pff_field_name }))

serve(formfield.getColumnDefs, (id, { db }) => columnsOf(db, id))
serve(formfield.getTemplateList, ({ formId }, { db }) => ({ columnDefs: columnsOf(db, formId) }))

/** The answers of a filled form as lists show them. */
export function answersIn(db: Database, id: unknown): Record<string, string> {
  const answers: Fields = findRecord(db, 'filledForm', id)?.answers ?? {}
  // Several ticked options become one text, so "a" and "b" show as "a、b"; a single answer stays as
  // it is. Without a record there are no entries.
  return Object.fromEntries(Object.entries(answers).map(([field, answer]) => [field, list(answer).join('、')]))
}

/** Keeps what was filled in, anew or in place of what its id names. */
export function saveAnswers({ memberId, otherId, name, fieldTemplateData }: formfield.FilledForm, { db, store, now }: Context) {
  // The page names the form by its table name, not by id, and it is sought within the current
  // store.
  const [form] = recordsOf(db, 'form', store, { pff_table_name: text(name, 100) })
  if (!form) refuse('表单不存在')
  // Goes through the fields of the form, not through what was sent, so names that the form does
  // not know are dropped.
  const answers = Object.fromEntries(form.field.map(({ pff_field_name: field, pff_field_attribute, pff_field_label, pff_is_required }) => {
    const given = (fieldTemplateData as Fields | undefined)?.[field]
    const answer = pff_field_attribute === 'checkbox' ? list(given).map((option) => text(option)) : text(given)
    // Works for both kinds of answer, as an empty text and an empty list both have the length 0.
    if (Number(pff_is_required) === 1 && !answer.length) refuse(`${pff_field_label}为必填项`)
    return [field, answer]
  }))
  const id = whole(fieldTemplateData?.id)
  // Refuses an id that finds nothing as well as one that belongs to another form, before the
  // record is overwritten.
  if (id && findRecord(db, 'filledForm', id)?.form !== form.id) refuse('记录不存在或已被删除')
  const filled = { form: form.id, member: whole(memberId), other: whole(otherId), answers }
  if (id) changeRecord(db, 'filledForm', { ...filled, id })
  // The page gets the id back, so that saving again changes this record and adds no second one.
  return { ...answers, id: id || addRecord(db, 'filledForm', filled, { now }) }
}

// Both operations share one function, because the id within the data, not the operation, decides
// between adding and changing.
serve(formfield.createForm, saveAnswers)
serve(formfield.updateForm, saveAnswers)

// Relies on `member` being stored as a number at the top of the record, as `saveAnswers` does.
whenErased((member, { sql }) => void sql.run`DELETE FROM records WHERE kind = 'filledForm' AND data ->> 'member' = ${member}`)
