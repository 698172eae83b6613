/*
 * Gives the choices of state for issued coupons and the text that lists show of each one, built on
 * the general text for issued coupons.
 */
import type { RecordText } from '#blocks/list.ts'
import { memberName } from '#blocks/member.ts'
import { formatTime } from '#blocks/time.ts'
import { issuedText } from '#components/gifts/gifts.ts'
import type { IssuedCoupon } from '#store/qvCoupon.ts'

export const codeStates = [{ value: 2, label: '未使用' }, { value: 3, label: '已使用' }, { value: 4, label: '已过期' }]

/** What the lists say of a code and of who has it. */
export function codeText(held: IssuedCoupon): RecordText {
  const { member, cmd_type_name, created_at } = held
  // Both lists default to empty, since they are spread below and undefined would throw there.
  const { lines = [], more = [], ...text } = issuedText(held)
  return {
    ...text,
    lines: [['', member && memberName(member)], ...lines],
    more: [['', cmd_type_name], ['卡号 ', member?.mem_memberCardNum], ['手机号 ', member?.mem_memberMobile], ['派发 ', member ? '' : formatTime(created_at)], ...more],
  }
}
