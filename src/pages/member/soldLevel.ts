import { formatAmount } from '#shared/amount.ts'
import { confirm } from '#blocks/confirm.ts'
import { showMoney } from '#blocks/units.ts'
import type { MemberLevel } from '#store/memberLevel.ts'

/** No checkout takes the price of a level: the cashier is told before she gives it away. */
export async function mayGive(level: MemberLevel | undefined) {
  const price = level?.mcl_type === 'pay' ? formatAmount(level.mcl_card_price) : 0
  return !price || confirm({ title: level!.mcl_level_name, message: `售卡金额 ${showMoney(price)}，请另行收款` })
}
