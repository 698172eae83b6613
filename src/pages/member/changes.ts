import { changesOf } from '#blocks/form.ts'
import type { MemberCard } from '#store/memberList.ts'

/** Fields that only make sense together. */
export const groups = [
  ['province', 'province_id', 'city', 'city_id', 'district', 'district_id', 'mem_memberDetailAddress'],
  ['birthday', 'mem_memberBirthdayType', 'mem_memberBirthdayYear', 'mem_memberBirthdayMonth', 'mem_memberBirthdayDay'],
]

/** What is to be saved of a member's form. */
export const changesOfMember = (record: Partial<MemberCard>, original: Partial<MemberCard>) => changesOf(record, original, groups)
