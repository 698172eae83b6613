/*
 * Reads and saves the print template a store has for each kind of bill. What a page sends is
 * checked and brought into one form before it is stored, so printing can rely on it.
 */
import { fieldsOf, templates } from '#shared/receipt.ts'
import * as cloudprinter from '#store/cloudprinter.ts'
import { templateOf } from '../../checkout/receipt.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'

const stored = plainRecords({ kind: 'printTemplate', ownByStore: true })

/** On a till, every copy is paper and a customer who waits. */
const mostCopies = 10

serve(cloudprinter.getTemplate, ({ templatModel }, context) => {
  const template = templateOf(context, text(templatModel))
  // Pages get the content as JSON text, though they send it as an object.
  return template ? { ...template, pct_content: JSON.stringify(template.pct_content) } : null
})

serve(cloudprinter.saveTemplate, ({ pct_model, pct_quantity, pct_page_width, pct_content }, context) => {
  const kind = text(pct_model)
  // Counts own keys only, so an inherited name such as `constructor` is refused.
  if (!Object.hasOwn(templates, kind)) refuse('没有这种单据的打印模板')
  const copies = whole(pct_quantity)
  if (copies < 1 || copies > mostCopies) refuse(`打印联数为1到${mostCopies}`)
  if (!pct_content || typeof pct_content !== 'object') refuse('提交的内容不正确')
  // Sort becomes a whole number written as text, and any status other than 1 becomes 0.
  const fields = Object.entries(fieldsOf(kind, pct_content)).map(([name, field]) => [name, {
    ...field, sort: String(whole(field.sort)), status: String(field.status) === '1' ? 1 : 0, value: text(field.value, 200, field.label),
  }])
  // The id of the present template makes this a change to it; without one the id is undefined.
  stored.save({
    id: templateOf(context, kind)?.id, pct_model: kind, pct_quantity: copies, pct_page_width: text(pct_page_width, 10), pct_content: Object.fromEntries(fields),
  }, context)
})
