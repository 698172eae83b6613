import type { MemberCard } from '#store/memberList.ts'
import { confirm } from './confirm.ts'
import { openMember } from './navigate.ts'

/** What members are found by. */
export const memberSearch = '可搜索:会员卡号/手机号/身份证号/真实姓名/昵称'

export function memberName(member: Partial<Pick<MemberCard, 'mem_memberName' | 'mem_memberRealName'>>) {
  return member.mem_memberName || member.mem_memberRealName || ''
}

/** Opens a member's own page from a list of members. */
export async function viewMember(member: MemberCard) {
  if (await confirm({ message: `查看【${memberName(member)}】的会员信息？` })) openMember(member.id)
}
