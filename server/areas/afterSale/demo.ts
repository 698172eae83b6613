/*
 * Gives the demo shop an after-sale form and a short log. open creates the form and points each
 * store's setting at it. history then writes the entries for one member, each with a filled form
 * of its own. It looks the form up among the records, so open has to come first.
 */
import type { FormField } from '#store/formfield.ts'
import { recordsOf } from '../../kit/records.ts'
import { saveSettings } from '../../kit/settings.ts'
import type { Demo } from '../demo.ts'

/** A field of a form that the store has made itself. */
export const question = (pff_field_attribute: FormField['pff_field_attribute'], pff_field_name: string, pff_field_label: string, pff_is_required: 0 | 1, pff_field_param: string[] = []) =>
  ({ pff_field_attribute, pff_field_name, pff_field_label, pff_is_required, pff_field_param, pff_field_placeholder: `请填写${pff_field_label}` })

const visit = {
  pff_form_name: '回访登记', pff_table_name: 'visit',
  field: [
    question('select', 'way', '回访方式', 1, ['电话', '微信', '到店']),
    question('checkbox', 'likes', '喜欢的口味', 0, ['清香', '焙火', '花香', '果香']),
    question('radio', 'content', '满意程度', 1, ['满意', '一般', '不满意']),
    question('textarea', 'words', '意见建议', 0),
  ],
}

/**
 * The keys of answers are the field names of visit, and chosen values come from its options. likes
 * and words may be empty, as they aren't required.
 */
const log = [
  { daysAgo: 79, ptr_title: '体验课回访', ptr_detail: '想约下一次的点心课，周末上午方便。', answers: { way: '微信', likes: ['焙火', '果香'], content: '满意', words: '茶具可以再多几套' } },
  { daysAgo: 29, ptr_title: '核桃酥受潮', ptr_detail: '已补寄一盒，改用锡纸袋包装。', answers: { way: '电话', likes: [], content: '一般', words: '' } },
]

export const afterSale: Demo = {
  open({ db, shared, stores }) {
    const form = shared('form', visit)
    for (const store of stores) saveSettings(db, store, { track_config_from: form })
  },

  history({ db, desk, at, known, shared }) {
    const member = known('10003')
    const form = recordsOf(db, 'form')[0]!.id
    for (const { daysAgo, answers, ...entry } of log) {
      desk.now = at(daysAgo, 16)
      // The filled form is made first, because the entry keeps its id. What remains in entry is
      // the title and the detail.
      shared('track', { ...entry, ptr_member_id: member, ptr_loop_image: [], prt_form_id: shared('filledForm', { form, member, other: 0, answers }) })
    }
  },
}
