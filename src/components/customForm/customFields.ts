import { required } from '#blocks/form/rules.ts'
import type { FormField } from '#store/formfield.ts'

/** What was entered into a form that the store has made itself, by field name: a list of texts for check boxes, else a text. */
export type Answers = Record<string, any>

/** The stored answers, with an empty one for each field that has none. */
export function answersFor(fields: FormField[], stored: Answers = {}): Answers {
  const answers = { ...stored }
  for (const { pff_field_name: name, pff_field_attribute: kind } of fields) {
    if (kind !== 'checkbox') answers[name] ??= ''
    else if (!Array.isArray(answers[name])) answers[name] = []
  }
  return answers
}

/** What the field offers, and what is stored though the store no longer offers it. */
export function optionsOf({ pff_field_name: name, pff_field_param }: FormField, answers: Answers) {
  const stored: string[] = [answers[name] || []].flat()
  return [...new Set([...(pff_field_param ?? []), ...stored])].map((text) => ({ label: text, value: text }))
}

export function rulesOf({ pff_is_required: needed, pff_field_label: label }: FormField) {
  return Number(needed) === 1 ? [required(`${label}为必填项`)] : []
}

/** Why the answers can't be saved yet; nothing when they can. */
export function whatIsMissing(fields: FormField[], answers: Answers) {
  const reasons = fields.flatMap((field) => rulesOf(field).map((rule) => rule(answers[field.pff_field_name])))
  return reasons.find((reason) => reason !== true)
}
