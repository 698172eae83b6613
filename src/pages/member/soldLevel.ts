import { formatAmount } from '#shared/amount.ts'
import { call } from '#blocks/call.ts'
import { confirm } from '#blocks/confirm.ts'
import { showMoney } from '#blocks/units.ts'
import { endedGifts, giftsIn } from '#components/gifts/gifts.ts'
import { getItem, type LevelExtras } from '#store/memberLevel.ts'
import type { Id } from '#store/operation.ts'

export const giftsOfLevel = ({ bindGiveCoupon: coupon, bindGiveGoodsCount: count, bindGiveGoodsTime: timing }: Partial<LevelExtras>) =>
  giftsIn({ coupon, count, timing })

/** No checkout takes the price of a level: the cashier is told before she gives it away. Whoever moves up to it also gets its gifts, as far as they haven't ended. */
export async function mayGive(id: Id | undefined, { rises = false } = {}) {
  const here = location.hash
  const read = await call(getItem(id!))
  // Whoever has gone on meanwhile is asked nothing more.
  if (!read?.data || location.hash !== here) return false
  const { item, ...gifts } = read.data
  const price = item.mcl_type === 'pay' ? formatAmount(item.mcl_card_price) : 0
  const ended = rises ? endedGifts(giftsOfLevel(gifts)) : []
  const notes = [price && `售卡金额 ${showMoney(price)}，请另行收款`, ended.length && `升级奖励中的${ended.join('、')}已过期，不再赠送`].filter(Boolean)
  return !notes.length || confirm({ title: item.mcl_level_name, message: notes.join('。') })
}
