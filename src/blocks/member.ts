/*
 * Turns a member record into the texts a list row shows, with memberName choosing the name for the
 * heading and for the check against repeating it.
 */
import { NEVER } from '#shared/time.ts'
import { now } from '#base/clock.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { RecordText } from './list/RecordLines.vue'
import { formatDate } from './time.ts'
import { expiry } from './validity.ts'

/** What members are found by. */
export const memberSearch = '可搜索:会员卡号/手机号/身份证号/真实姓名/昵称'

/**
 * Empty names are passed over like missing ones; with neither name the result is an empty string.
 */
export function memberName(member: Partial<Pick<MemberCard, 'mem_memberName' | 'mem_memberRealName'>>) {
  return member.mem_memberName || member.mem_memberRealName || ''
}

/** What a list says of a member. */
export function memberText(member: MemberCard): RecordText {
  // Only status 1 with an end before now() counts as over: 已过期 then takes the state's place and
  // the level name moves into more.
  const { mem_specifiedEndTime: end, mem_memberStatus: status } = member
  const isOver = Number(status) === 1 && Number(end) < now()
  return {
    heading: memberName(member),
    state: isOver ? ['已过期', 'negative'] : [member.memberLevel?.mcl_level_name],
    lines: [['', member.mem_memberCardNum], ['', member.mem_memberMobile]],
    more: [
      ['', member.mem_memberRealName === memberName(member) ? '' : member.mem_memberRealName], ['', isOver ? member.memberLevel?.mcl_level_name : ''],
      [Number(end) >= NEVER ? '' : '到期 ', expiry(end, 'YYYY-MM-DD HH:mm')], ['注册 ', formatDate(member.created_at)],
      ...(member.membertag ?? []).map(({ mtl_tag_name: tag }) => ['', tag && `#${tag}`] as const),
    ],
  }
}
