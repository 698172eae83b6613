import { isSame } from '#blocks/form/changes.ts'
import type { MemberCard } from '#store/memberList.ts'

/** Fields that only make sense together. */
export const groups = [
  ['province', 'province_id', 'city', 'city_id', 'district', 'district_id', 'mem_memberDetailAddress'],
  ['birthday', 'mem_memberBirthdayType', 'mem_memberBirthdayYear', 'mem_memberBirthdayMonth', 'mem_memberBirthdayDay'],
]

/** What is to be saved of a member's form: with the rest of her record would come the balance that she had when it was read. */
export function changesOfMember({ id, ...record }: Partial<MemberCard>, stored: Partial<MemberCard>): Partial<MemberCard> {
  const isChanged = (field: string) => field in record && !isSame(record[field as keyof typeof record], stored[field as keyof MemberCard])
  return { id, ...Object.fromEntries(Object.entries(record).filter(([field]) => (groups.find((group) => group.includes(field)) ?? [field]).some(isChanged))) }
}
