import type { MemberCard } from '#store/memberList.ts'

/** Fields that only make sense together. */
const groups: (keyof MemberCard)[][] = [
  ['province', 'province_id', 'city', 'city_id', 'district', 'district_id', 'mem_memberDetailAddress'],
  ['mem_memberBirthdayType', 'mem_memberBirthdayYear', 'mem_memberBirthdayMonth', 'mem_memberBirthdayDay'],
]

/** What is to be saved of a member's form: only what was changed there, as the rest may have been changed elsewhere meanwhile. */
export function changesOf(record: Partial<MemberCard>, original: Partial<MemberCard>): Partial<MemberCard> {
  const isChanged = (field: keyof MemberCard) => String(record[field] ?? '') !== String(original[field] ?? '')
  const fields = Object.keys(record) as (keyof MemberCard)[]
  return Object.fromEntries(fields
    .filter((field) => (groups.find((group) => group.includes(field)) ?? [field]).some(isChanged))
    .map((field) => [field, record[field]]))
}
