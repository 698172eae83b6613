import { formatAmount } from '#shared/amount.ts'
import { after, NEVER } from '#shared/time.ts'
import { now } from '#base/clock.ts'
import { confirm } from '#blocks/confirm.ts'
import { ifGiven } from '#blocks/read.ts'
import { showMoney } from '#blocks/units.ts'
import { expiry } from '#blocks/validity.ts'
import { endedGifts, giftsIn } from '#components/gifts/gifts.ts'
import { getItem, type LevelExtras, type MemberLevel } from '#store/memberLevel.ts'

export const giftsOfLevel = ({ bindGiveCoupon: coupon, bindGiveGoodsCount: count, bindGiveGoodsTime: timing }: Partial<LevelExtras>) =>
  giftsIn({ coupon, count, timing })

/** A level as it is by now, else as the page knows it, and which of its gifts have ended; nothing for whoever has gone on meanwhile. */
export async function levelNow(known: MemberLevel) {
  const here = location.hash
  const { data } = await ifGiven(getItem(known.id))
  return location.hash === here ? { level: data?.item ?? known, ended: endedGifts(giftsOfLevel(data ?? {})) } : undefined
}

/** A level that is sold ends with the whole card: when that would be. */
const endOf = ({ mcl_time_type: kind, mcl_start_time: number, mcl_end_time: end }: MemberLevel) =>
  String(kind) === '3' ? after(now(), Number(number), Number(end)) : String(kind) === '2' ? Number(end) : NEVER

/** No checkout takes the price of a level: the cashier is told before she gives it away. Whoever moves up to it also gets its gifts, as far as they haven't ended, and loses the one that she has bought. */
export async function mayGive(known: MemberLevel, { rises = false, before }: { rises?: boolean; before?: MemberLevel } = {}) {
  const current = await levelNow(known)
  if (!current) return false
  const { level, ended } = current
  const isSold = level.mcl_type === 'pay'
  const price = isSold ? formatAmount(level.mcl_card_price) : 0
  const end = isSold ? endOf(level) : NEVER
  const notes = [
    before?.mcl_type === 'pay' && endOf(before) < NEVER && `原来购买的${before.mcl_level_name}随之结束，剩余的有效期不能恢复`,
    price && `售卡金额 ${showMoney(price)}，请另行收款`,
    rises && ended.length && `升级奖励中的${ended.join('、')}已过期，不再赠送`,
    end < NEVER && `整张会员卡到 ${expiry(end, 'YYYY-MM-DD')} 为止，之后卡内的储值等也不能使用`,
  ].filter(Boolean)
  return !notes.length || confirm({ title: level.mcl_level_name, message: notes.join('。') })
}
