/*
 * Serves the editing of member levels and ties them to gifts, validity and the members who hold
 * them. A level stores the ids of its gifts; they are turned into records when it is shown and
 * back into ids when it is saved. Checks run on saving, and deletion is held back while a level is
 * still needed.
 */
import * as memberInfo from '#store/memberInfo.ts'
import * as memberLevel from '#store/memberLevel.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { recordsOf } from '../../kit/records.ts'
import { declareGiver, giftIds, giftRecords, keptForRule, type GiftIds } from '../cards/gifts.ts'
import { validityFault } from '../cards/validity.ts'
import { usedByMembers } from '../members/members.ts'
import { validityOf } from './levels.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    memberLevel: memberLevel.MemberLevel & GiftIds & { serviceRuleData?: memberLevel.LevelFee[] }
  }
}

const levels = servePlain({
  kind: 'memberLevel',
  list: memberLevel.getData, all: [memberLevel.getAllData, memberInfo.getLevelAll], remove: memberLevel.delData,
  filters: { text: ['mcl_level_name'] },
  order: 'mcl_sort',
  pictures: { mcl_cover_image: 'coverImage' },
  blank: { mcl_type: 'default', mcl_sort: 0, mcl_grow_rate: 0, mcl_card_price: 0, mcl_gift_point: 0, mcl_gift_money: 0, serviceRuleData: [] },
  needs: { mcl_level_name: '级别名称是必填' },
  numbers: ['mcl_grow_rate', 'mcl_card_price', 'mcl_gift_point', 'mcl_gift_money'],
  // '0' and '+3' pass as a sort number, '-1', '1.5' and an empty text don't. The validity is
  // checked for sold levels alone, since the others don't end.
  wrong: (level) => !/^\+?\d+$/.test(text(level.mcl_sort)) ? '请输入非负整数！' : level.mcl_type === 'pay' && validityFault(...validityOf(level)),
  show: (level, { db }) => giftRecords(db, level),
  // A text returned here is the reason why the level stays. The default level is kept even if
  // nobody holds it, as new members need one.
  kept: ({ id, mcl_default }, { db }) =>
    String(mcl_default) === '1' ? '默认级别不能删除'
    : keptForRule(db, id) || usedByMembers(db, '级别', 'level = ?', id),
})

declareGiver('memberLevel', ({ mcl_level_name }) => mcl_level_name)

serve(memberLevel.getItem, (id, context) => {
  const { coupon, count, timing, serviceRuleData = [], ...item } = levels.read(id, context)
  // The page knows the gifts as bindGive fields, and saving maps the same three pairs back. A
  // change to one side needs the same change on the other.
  return { item, bindGiveCoupon: coupon, bindGiveGoodsCount: count, bindGiveGoodsTime: timing, serviceRuleData }
})

// The first level is the one of new members. The editor sends every new one as such.
serve(memberLevel.setData, ({ bindGiveCoupon, bindGiveGoodsCount, bindGiveGoodsTime, delIds: _, mcl_default: __, ...level }, context) => levels.save({
  ...level,
  mcl_default: whole(level.id) ? undefined : recordsOf(context.db, 'memberLevel').length ? 2 : 1,
  ...giftIds({ coupon: bindGiveCoupon, count: bindGiveGoodsCount, timing: bindGiveGoodsTime }),
}, context))
