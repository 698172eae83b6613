/*
 * Serves the reward labels, which say what certain staff earn by certain goods. A record holds the
 * staff as ids, while the client works with users: `getItem` turns ids into users, and `setData`
 * turns users back into ids once `boundStaff` has checked them.
 */
import * as reward from '#store/reward.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { records, text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { staff } from './staff.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    /** Who earns by it, by the ids of their records, and by which goods. */
    rewardLabel: reward.Label & { staff?: number[]; goods?: number[] }
  }
}

const labels = servePlain({
  kind: 'rewardLabel',
  list: reward.getData, remove: reward.delData,
  ownByStore: true,
  filters: { name: ['prl_label_name'] },
  blank: { prl_mode: '1', prl_label_price: '', prl_label_proportion: '' },
  needs: { prl_label_name: '请填写名称' },
  numbers: ['prl_label_price', 'prl_label_proportion'],
  // Only the field of the chosen mode is required: the amount for '1', the percentage for '2'.
  wrong: ({ prl_mode, prl_label_price, prl_label_proportion }) =>
    !['1', '2'].includes(text(prl_mode)) ? '请选择绩效方式'
    : text(prl_mode) === '1' ? !text(prl_label_price) && '请输入固定金额'
    : !text(prl_label_proportion) && '请输入抽成比例',
})

serve(reward.getItem, (id, context) => {
  const { staff: bound = [], goods: _, ...labelItem } = labels.read(id, context)
  // Going through the staff list drops a bound id that has no staff member any more.
  return { labelItem, userData: staff.all({}, {}, context).filter((each) => bound.includes(each.id)).map(boundUser) }
})

const boundUser = ({ id, pru_name, pru_telephone, position }: reward.Staff): reward.LabelUser => ({ prl_user_id: id, user: { pru_name, pru_telephone, position } })

serve(reward.setData, ({ id, rewardBindUser, prl_label_name, prl_mode, prl_label_price, prl_label_proportion }, context) => {
  const label = { id, prl_label_name, prl_mode, prl_label_price, prl_label_proportion }
  // If no users are sent, the `staff` key is left out altogether, which differs from sending an
  // empty list.
  labels.save({ ...label, ...rewardBindUser && { staff: boundStaff(rewardBindUser, context) } }, context)
})

function boundStaff(sent: unknown, context: Context) {
  // The set drops a user who was sent twice; a single unknown id refuses the whole save.
  const wanted = new Set(records<reward.LabelUser>(sent).map(({ prl_user_id }) => whole(prl_user_id)))
  const known = new Set(staff.all({}, {}, context).map(({ id }) => id))
  return [...wanted].every((id) => known.has(id)) ? [...wanted] : refuse('员工不存在或已被删除')
}
