import { expect, test } from 'vitest'
import type { MemberCard } from '#store/memberList.ts'
import { useContact } from './salon.ts'

const card = (mem_memberName: string, mem_memberMobile: string) => ({ mem_memberName, mem_memberMobile }) as MemberCard
const [first, second] = [card('沈清禾', '19900000001'), card('周敏', '19900000002')]

test('nobody is called by the name or phone of a wrong card, and what was typed stays', () => {
  const contact = useContact()
  const record = contact({ prd_people_name: '', prd_people_mobile: '' }, first)
  expect(record).toEqual({ prd_people_name: '沈清禾', prd_people_mobile: '19900000001' })
  expect(contact(record, second)).toEqual({ prd_people_name: '周敏', prd_people_mobile: '19900000002' })
  expect(contact({ prd_people_name: '周敏的女儿', prd_people_mobile: '19900000002' }, first)).toEqual({ prd_people_name: '周敏的女儿', prd_people_mobile: '19900000001' })
})
